import { config } from '@/shell/config'
import { toast } from '@/shell/feedback'
import { device } from './device'
import { leaveFor } from './leave'
import { hasWindow, openOverlay } from './overlay'
import { storage } from './storage'

export interface WechatIdentity {
  unionid: string
  openId: string
  nickName: string
  avatarUrl: string
  /** Given out once by WeChat; our server has it confirmed before it believes the ids. */
  code: string
}

/** WeChat asks in its own browser, and on a computer by a code to scan; other phone browsers it lets down. */
const isComputer = device.system === 'web' && !/Mobi/.test(navigator.userAgent)
const asksItself = device.inWechat ? config.wechat.account : isComputer && config.wechat.site

export const canAskWechat = () => asksItself || hasWindow('wechatSignIn')

/** Somewhere, if not in this browser, people can prove who they are there. */
export const isWechatThere = () =>
  config.wechat.account || config.wechat.site || hasWindow('wechatSignIn')

/** WeChat asks on pages of its own. The screen that was left for them says so here, and then goes on. */
type Aim = 'signIn' | 'payee'
export const isBackFromWechat = (aim: Aim) => storage.get('leftForWechat') === aim

/** Asks the user for a WeChat identity. Nothing: the user left, or WeChat isn't there, and was told. */
export async function signInWithWechat(aim: Aim): Promise<WechatIdentity | undefined> {
  if (asksItself) return isBackFromWechat(aim) ? whoIsBack() : leaveForWechat(aim)
  if (config.wechat.account && !device.inWechat) return void toast('请在微信中打开后再试')
  const identity = await openOverlay<WechatIdentity>('wechatSignIn')
  return identity || void toast('登录失败请重试')
}

async function leaveForWechat(aim: Aim): Promise<undefined> {
  const to = location.pathname + location.search
  await leaveFor(`/outside/wechat/enter?${new URLSearchParams({ to })}`, 'leftForWechat', aim)
}

async function whoIsBack(): Promise<WechatIdentity | undefined> {
  storage.remove('leftForWechat')
  const reply = await fetch('/outside/wechat/identity', { method: 'POST' }).catch(() => undefined)
  // The user went back before WeChat had asked.
  if (reply?.status === 204) return undefined
  return reply?.ok ? reply.json() : void toast('登录失败请重试')
}
