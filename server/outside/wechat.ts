import { createHash } from 'node:crypto'
import { Hono } from 'hono'
import type { Connection } from '../db/connection'
import { grantWechat } from '../domain/wechat'

const derived = (kind: string, secret: string) =>
  createHash('sha256').update(`${kind} ${secret}`).digest('base64url').slice(0, 28)

/**
 * Stands for WeChat's sign-in. Who somebody is there hangs on a secret that their browser keeps, so
 * that a name alone opens nobody's account.
 */
export const wechat = (connection: Connection) =>
  new Hono().post('/login', async (c) => {
    const { secret } = await c.req.json().catch(() => ({}))
    if (typeof secret !== 'string' || secret.length < 20) return c.json({}, 400)
    const identity = { openId: derived('open', secret), unionId: derived('union', secret) }
    return c.json({ ...identity, code: await grantWechat(connection.db, identity) })
  })
