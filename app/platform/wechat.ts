import { toast } from '@/shell/feedback'
import { openOverlay } from './overlay'
import { standIn } from '@/standIns/standIns'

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
  const identity =
    standIn('wechat') &&
    (await openOverlay<WechatIdentity>(() => import('@/standIns/WechatSignInWindow.vue')))
  return identity || void toast('登录失败请重试')
}

/** The stand-in for WeChat's own servers answers the identity of a name with its one-time code. */
export async function identityOf(nickName: string): Promise<WechatIdentity | undefined> {
  const reply = await fetch('/outside/wechat/identity', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ nickName }),
  }).catch(() => undefined)
  if (reply?.ok) return reply.json()
  toast('微信授权失败，请重试')
  return undefined
}
