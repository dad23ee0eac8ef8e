import { createHash, randomBytes } from 'node:crypto'
import { eq } from 'drizzle-orm'
import { Hono } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import type { Connection } from '../db/connection'
import { shop } from '../db/schema'
import { grantWechat } from '../domain/accounts/wechat'
import { callerOf } from '../sessions'

/** Stands for the mini program in which sellers stream. */
export const wechatLive = (connection: Connection) =>
  new Hono().post('/live', async (c) => {
    const { isLive } = await c.req.json().catch(() => ({}))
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
  new Hono().post('/identity', async (c) => {
    const { nickName } = await c.req.json().catch(() => ({}))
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
