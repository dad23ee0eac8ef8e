import { toast } from '@/shell/feedback'
import { openOverlay } from './overlay'

export interface WechatIdentity {
  unionid: string
  openId: string
  nickName: string
  avatarUrl: string
  /** Given out once by WeChat; our server has it confirmed before it believes the ids. */
  code: string
}

/** Asks the user for a WeChat identity. Nothing: the user left, or WeChat isn't there, and was told. */
export async function signInWithWechat(): Promise<WechatIdentity | undefined> {
  const identity = await openOverlay<WechatIdentity>('wechatSignIn')
  return identity || void toast('登录失败请重试')
}
