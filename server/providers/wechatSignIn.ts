import { settingsOf } from './service'
import { askWechat, wechatHost } from './wechat'

interface WechatPerson {
  /** Of our app that asked; an `openId` counts for that one alone. */
  appId: string
  openId: string
  /** The same for all apps that are bound together; "" where this one isn't. */
  unionId: string
  nickName: string
  avatarUrl: string
}

/** Signing in through one of our apps. */
export interface WechatSignIn {
  appId: string
  /** Where a browser goes to ask. It comes back to `back` with a code and this state, if it does. */
  askAddress(back: string, state: string): string
  /**
   * The person who came back with a code, which counts once. Nothing: a page that WeChat shows
   * without anybody.
   */
  personOf(code: string): Promise<WechatPerson | undefined>
}

/** One of our apps at WeChat. */
interface WechatApp {
  id: string
  secret: string
}

interface Grant {
  access_token: string
  openid: string
  unionid?: string
  is_snapshotuser?: number
}

export async function grantOf({ id: appid, secret }: WechatApp, code: string) {
  const fields = { appid, secret, code, grant_type: 'authorization_code' }
  const grant = await askWechat<Grant>('/sns/oauth2/access_token', fields)
  // Invented ids, for a page that asks before anybody has tapped.
  return grant.is_snapshotuser ? undefined : grant
}

async function personOf(app: WechatApp, code: string): Promise<WechatPerson | undefined> {
  const grant = await grantOf(app, code)
  if (!grant) return undefined
  const { access_token, openid } = grant
  const person = await askWechat<{ nickname: string; headimgurl?: string; unionid?: string }>(
    '/sns/userinfo',
    { access_token, openid, lang: 'zh_CN' },
  )
  return {
    appId: app.id,
    openId: openid,
    unionId: person.unionid ?? grant.unionid ?? '',
    nickName: person.nickname,
    avatarUrl: (person.headimgurl ?? '').replace(/^http:/, 'https:'),
  }
}

/** WeChat wants the fields of the address in this order, and its end too. */
export const signInBy = (app: WechatApp, path: string, scope: string): WechatSignIn => ({
  appId: app.id,
  askAddress(back, state) {
    const fields = { appid: app.id, redirect_uri: back, response_type: 'code', scope, state }
    return `${wechatHost('open')}/connect/${path}?${new URLSearchParams(fields)}#wechat_redirect`
  },
  personOf: (code) => personOf(app, code),
})

/** Signing in on a computer by a code to scan (网站应用), where its settings are there. */
export function connectWechatSite() {
  const given = settingsOf('微信网站应用 (WeChat)', ['WECHAT_SITE_ID', 'WECHAT_SITE_SECRET'])
  if (!given) return undefined
  const app = { id: given.WECHAT_SITE_ID, secret: given.WECHAT_SITE_SECRET }
  return signInBy(app, 'qrconnect', 'snsapi_login')
}
