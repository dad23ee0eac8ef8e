import { createHash, randomBytes } from 'node:crypto'
import { eq } from 'drizzle-orm'
import { Hono, type Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import type { Connection } from '../db/connection'
import { shop } from '../db/schema'
import { grantWechat } from '../domain/accounts/wechat'
import { longestOfStranger, textOf, type Incoming } from '../http/form'
import { callerOf } from '../sessions'

const bodyOf = (c: Context<Incoming>): Promise<Record<string, unknown>> =>
  textOf(c.env.incoming, longestOfStranger)
    .then((text) => JSON.parse(text))
    .catch(() => ({}))

/** Stands for the mini program in which sellers stream. */
export const wechatLive = (connection: Connection) =>
  new Hono<Incoming>().post('/live', async (c) => {
    const { isLive } = await bodyOf(c)
    const { userId } = await callerOf(connection.db, c.req.header('token') ?? '')
    if (!userId || typeof isLive !== 'boolean') return c.json({}, 400)
    await connection.db.update(shop).set({ isLive }).where(eq(shop.userId, userId))
    return c.json({ isLive })
  })

/**
 * Stands for WeChat's sign-in. Who somebody is there hangs on a secret that their browser keeps besides
 * the name, or a name alone would open its account to anybody.
 */
export const wechat = (connection: Connection) =>
  new Hono<Incoming>().post('/identity', async (c) => {
    const { nickName } = await bodyOf(c)
    if (typeof nickName !== 'string' || !nickName.trim()) return c.json({}, 400)
    const secret = getCookie(c, 'wechat') ?? randomBytes(24).toString('base64url')
    setCookie(c, 'wechat', secret, {
      path: '/outside/wechat',
      maxAge: 400 * 24 * 3600,
      httpOnly: true,
      sameSite: 'Strict',
    })
    const derived = (kind: string) =>
      createHash('sha256').update(`${kind} ${secret} ${nickName.trim()}`).digest('base64url')
    const [openId, unionId] = [derived('open'), derived('union')]
    const code = await grantWechat(connection.db, { openId, unionId })
    return c.json({ openId, unionid: unionId, code, nickName: nickName.trim(), avatarUrl: '' })
  })
