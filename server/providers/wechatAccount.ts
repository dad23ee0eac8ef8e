import { createHash, randomBytes } from 'node:crypto'
import { WrongSetting } from '../environment'
import { now } from '../clock'
import { settings } from '../settings'
import { settingsOf, Unreached } from './service'
import { askWechat, WechatRefusal } from './wechat'
import { grantOf, signInBy, type WechatSignIn } from './wechatSignIn'

/** WeChat's access tokens, which hold for two hours; all processes use the same. */
export interface SharedTokens {
  /** The one in use; near its end, or where there is none, a new one. */
  get(name: string, fetchNew: () => Promise<Token>): Promise<string>
  /** This one is no longer good, whatever its end says. */
  drop(name: string, value: string): Promise<unknown>
}
interface Token {
  value: string
  seconds: number
}

/** The fields that a page hands to WeChat's script. */
interface PageSignature {
  appId: string
  timestamp: number
  nonceStr: string
  signature: string
}

const facts = ['title', 'text', 'time', 'number'] as const
type Fact = (typeof facts)[number]

/** A form of messages that WeChat has admitted, and which of its fields says what. */
interface WechatTemplate {
  id: string
  fields: { name: string; fact: Fact }[]
}

interface WechatMessage {
  /** A message is sent once under this id, also when it is asked for again. */
  id: string
  openId: string
  /** The page that a tap opens. */
  url: string
  facts: Record<Fact, string>
}

/** The operator's own account (服务号), in WeChat's own browser. */
interface WechatAccount extends WechatSignIn {
  /** The same for the `openId` alone, which nobody is asked to admit. */
  quietAddress(back: string, state: string): string
  openIdOf(code: string): Promise<string | undefined>
  /** Nothing where the page isn't ours. `url` is the address that WeChat holds for the page's. */
  signPage(tokens: SharedTokens, url: string): Promise<PageSignature | undefined>
  send(tokens: SharedTokens, template: WechatTemplate, message: WechatMessage): Promise<Sent>
}

/**
 * `unsent`: it never reached WeChat, or can go out once a setting is mended; `unknown`: it may have arrived
 * before the answer was lost. `trouble` is for the log.
 */
interface Sent {
  state: 'sent' | 'refused' | 'unsent' | 'unknown'
  trouble?: string
}

/** The text that is signed for a page, as it is. */
export const pageText = (ticket: string, nonce: string, timestamp: number, url: string) =>
  `jsapi_ticket=${ticket}&noncestr=${nonce}&timestamp=${timestamp}&url=${url.split('#')[0]}`

const isOurs = (url: string) =>
  URL.canParse(url) && new URL(url).origin === new URL(settings.publicUrl).origin

/** Before their end WeChat can take tokens back. */
const staleCodes = [40001, 40014, 42001]
const notFollowing = 43004
/** WeChat is busy or has had enough of us for now, or a setting is wrong: no fault of the message. */
const passing = [...staleCodes, -1, 40013, 40037, 40125, 40164, 45009, 45011, 48001]
/** A connection is given up after ten seconds: whatever takes longer may have arrived. */
const patience = 15

/** Longer words, empty ones and those of several lines are refused. */
function fitting(field: string, text: string) {
  const line = text.replaceAll(/\s+/g, ' ').trim()
  return (field.startsWith('thing') ? [...line].slice(0, 20).join('').trim() : line) || '-'
}

const accountSettings = ['WECHAT_APP_ID', 'WECHAT_APP_SECRET'] as const

/** The operator's account at WeChat, where its settings are there. */
export function connectWechatAccount(): WechatAccount | undefined {
  const given = settingsOf('微信服务号 (WeChat)', accountSettings)
  if (!given) return undefined
  const app = { id: given.WECHAT_APP_ID, secret: given.WECHAT_APP_SECRET }
  const page = 'oauth2/authorize'

  async function newToken() {
    const fields = { grant_type: 'client_credential', appid: app.id, secret: app.secret }
    const said = await askWechat<{ access_token: string; expires_in: number }>(
      '/cgi-bin/stable_token',
      {},
      fields,
    )
    return { value: said.access_token, seconds: said.expires_in }
  }

  async function withToken<T>(tokens: SharedTokens, work: (token: string) => Promise<T>) {
    const name = `${app.id} token`
    const token = await tokens.get(name, newToken)
    return work(token).catch(async (error) => {
      if (!(error instanceof WechatRefusal && staleCodes.includes(error.code))) throw error
      await tokens.drop(name, token)
      return work(await tokens.get(name, newToken))
    })
  }

  const ticketOf = (tokens: SharedTokens) =>
    tokens.get(`${app.id} ticket`, () =>
      withToken(tokens, async (token) => {
        const fields = { access_token: token, type: 'jsapi' }
        const said = await askWechat<{ ticket: string; expires_in: number }>(
          '/cgi-bin/ticket/getticket',
          fields,
        )
        return { value: said.ticket, seconds: said.expires_in }
      }),
    )

  return {
    ...signInBy(app, page, 'snsapi_userinfo'),
    quietAddress: signInBy(app, page, 'snsapi_base').askAddress,
    openIdOf: async (code) => (await grantOf(app, code))?.openid,

    async signPage(tokens, url) {
      if (!isOurs(url)) return undefined
      const ticket = await ticketOf(tokens)
      const nonceStr = randomBytes(8).toString('hex')
      const timestamp = Math.floor(+now() / 1000)
      const text = pageText(ticket, nonceStr, timestamp, url)
      const signature = createHash('sha1').update(text).digest('hex')
      return { appId: app.id, timestamp, nonceStr, signature }
    },

    async send(tokens, { id, fields }, { id: messageId, openId, url, facts: told }) {
      const data = fields.map(({ name, fact }) => [name, { value: fitting(name, told[fact]) }])
      const message = {
        touser: openId,
        template_id: id,
        url,
        client_msg_id: messageId,
        data: Object.fromEntries(data),
      }
      const path = '/cgi-bin/message/template/send'
      let isLost = false
      const sendBy = (token: string) =>
        askWechat(path, { access_token: token }, message, patience).catch((error) => {
          isLost = !(error instanceof WechatRefusal || error instanceof Unreached)
          throw error
        })
      try {
        await withToken(tokens, sendBy)
        return { state: 'sent' }
      } catch (error) {
        const { message: trouble } = error as Error
        if (isLost) return { state: 'unknown', trouble }
        const isFinal = error instanceof WechatRefusal && !passing.includes(error.code)
        if (!isFinal) return { state: 'unsent', trouble }
        return error.code === notFollowing ? { state: 'refused' } : { state: 'refused', trouble }
      }
    },
  }
}

/** A template as a setting names it: "ID:thing1=title,thing2=text,time3=time". */
export function wechatTemplate(setting: string): WechatTemplate | undefined {
  const given = settingsOf('微信服务号 (WeChat)', [setting], accountSettings)
  if (!given) return undefined
  const [, id = '', list = ''] = /^([\w-]+):(.+)$/.exec(given[setting]!.trim()) ?? []
  const fields = list.split(',').flatMap((part) => {
    const [name = '', said] = part.trim().split('=')
    const fact = facts.find((known) => known === said)
    return /^\w+$/.test(name) && fact ? [{ name, fact }] : []
  })
  if (id && fields.length === list.split(',').length) return { id, fields }
  throw new WrongSetting(
    `${setting} 应为模板ID和各字段的内容，例如 ID:thing1=title,thing2=text；可用内容：${facts.join(', ')}。`,
    `${setting} must be a template's id and what each field says, like ID:thing1=title,thing2=text. There are ${facts.join(', ')}.`,
  )
}
