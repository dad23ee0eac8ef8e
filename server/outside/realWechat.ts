import { randomBytes } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import type { Connection } from '../db/connection'
import { grantWechat, visitorOf } from '../domain/accounts/wechat'
import { logError } from '../log'
import { wechatAccount, wechatSite } from '../providers'
import { sharedTokens } from '../providers/sharedTokens'
import { settings } from '../settings'
import { ownScreen } from './page'

const path = '/outside/wechat'
/** The browser comes back from another site, which a strict cookie doesn't survive. */
const cookie = { path, maxAge: 600, httpOnly: true, sameSite: 'Lax', secure: true } as const

/** In WeChat's own browser one of our apps asks who it is, on a computer the other. */
const appFor = (c: Context) =>
  /MicroMessenger/i.test(c.req.header('user-agent') ?? '') ? wechatAccount() : wechatSite()

/** Signing in with WeChat: people are led there, and come back with a code that says who they are. */
export const realWechat = ({ db }: Connection) =>
  new Hono()
    .get('/enter', (c) => {
      const to = ownScreen(c.req.query('to'))
      const app = appFor(c)
      if (!app) return c.redirect(to)
      const state = randomBytes(16).toString('hex')
      setCookie(c, 'wechatAsked', `${state} ${to}`, cookie)
      return c.redirect(app.askAddress(`${settings.publicUrl}${path}/return`, state))
    })
    .get('/return', async (c) => {
      const [asked, to] = (getCookie(c, 'wechatAsked') ?? '').split(' ')
      const { code, state } = c.req.query()
      // Somebody else's link would sign people in as somebody else.
      if (!asked || state !== asked) return c.redirect('/')
      deleteCookie(c, 'wechatAsked', cookie)
      const person = code
        ? await appFor(c)
            ?.personOf(code)
            .catch((error) => void logError('signing in with WeChat', error))
        : undefined
      setCookie(c, 'wechatVisitor', person ? await grantWechat(db, person) : 'nobody', cookie)
      return c.redirect(to!)
    })
    /** Tells the app once who came back. Nothing: nobody has been there. */
    .post('/identity', async (c) => {
      const code = getCookie(c, 'wechatVisitor')
      if (!code) return c.body(null, 204)
      deleteCookie(c, 'wechatVisitor', cookie)
      const visitor = await visitorOf(db, code)
      if (!visitor) return c.json({}, 403)
      const { openId, unionId: unionid, nickName, avatarUrl } = visitor
      return c.json({ openId, unionid, nickName, avatarUrl, code })
    })
    /** WeChat's own browser lets a page do more where our account vouches for its address. */
    .get('/signature', async (c) => {
      const signature = await wechatAccount()?.signPage(sharedTokens(db), c.req.query('url') ?? '')
      c.header('Cache-Control', 'no-store')
      return signature ? c.json(signature) : c.json({}, 403)
    })
