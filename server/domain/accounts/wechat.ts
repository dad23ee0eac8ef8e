import { randomBytes } from 'node:crypto'
import { and, eq, gt, lt } from 'drizzle-orm'
import { ago, minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { account, wechatGrant, wechatIdentity } from '../../db/schema'
import { refuse } from '../../refusal'
import { onErase } from './leaving'

const lifetime = 10 * minute

interface WechatIds {
  openId: string
  unionId: string
}
type Visitor = WechatIds & { appId?: string; nickName?: string; avatarUrl?: string }
type Grant = typeof wechatGrant.$inferSelect

/** WeChat's word for who somebody is, against a code that counts once. */
export async function grantWechat(db: Db, { appId = '', unionId, ...visitor }: Visitor) {
  const code = randomBytes(18).toString('base64url')
  await db.delete(wechatGrant).where(lt(wechatGrant.createTime, ago(lifetime)))
  // Apps that aren't bound together at WeChat know no common id.
  const known = unionId || `${appId}:${visitor.openId}`
  await db
    .insert(wechatGrant)
    .values({ code, appId, unionId: known, ...visitor, createTime: now() })
  return code
}

const isFresh = (code: string) =>
  and(eq(wechatGrant.code, code), gt(wechatGrant.createTime, ago(lifetime)))

/** The person behind a code that hasn't been used yet. */
export async function visitorOf(db: Db, code: string) {
  const [row] = await db.select().from(wechatGrant).where(isFresh(code))
  return row
}

const granted = (code: string, { openId, unionId }: WechatIds) =>
  and(isFresh(code), eq(wechatGrant.openId, openId), eq(wechatGrant.unionId, unionId))

/** The ids that a phone sends count only with the code that WeChat gave for them. */
export async function confirmWechat(db: Db, code: string, ids: WechatIds) {
  const [row] = await db.select().from(wechatGrant).where(granted(code, ids))
  return row ?? refuse('微信授权已失效，请重新登录')
}

export async function useWechatGrant(db: Db, code: string, ids: WechatIds) {
  const used = await db.delete(wechatGrant).where(granted(code, ids)).returning()
  if (!used.length) refuse('微信授权已失效，请重新登录')
}

/** The id that all apps share; "" where WeChat told none. */
export const sharedIdOf = ({ appId, openId, unionId }: Grant) =>
  unionId === `${appId}:${openId}` ? '' : unionId

/** One person has one account, whichever app they came through. */
export async function accountOfWechat(db: Db, grant: Grant) {
  const unionId = sharedIdOf(grant)
  const [user] = unionId ? await db.select().from(account).where(eq(account.unionId, unionId)) : []
  if (user) return user
  const [known] = await db
    .select({ account })
    .from(wechatIdentity)
    .innerJoin(account, eq(account.id, wechatIdentity.userId))
    .where(and(eq(wechatIdentity.appId, grant.appId), eq(wechatIdentity.openId, grant.openId)))
  return known?.account
}

/** The app through which somebody came can reach them from now on. */
export async function noteWechat(db: Db, userId: string, grant: Grant) {
  const { appId, openId } = grant
  if (!appId) return
  // Told for the first time, once the apps are bound together.
  const unionId = sharedIdOf(grant)
  const isUnknown = and(eq(account.id, userId), eq(account.unionId, ''))
  if (unionId) await db.update(account).set({ unionId }).where(isUnknown)
  await db
    .insert(wechatIdentity)
    .values({ appId, openId, userId })
    .onConflictDoUpdate({
      target: [wechatIdentity.appId, wechatIdentity.openId],
      set: { userId },
    })
}

/** Whether an account belongs to another WeChat than this one. */
export async function hasOtherWechat(
  db: Db,
  { id, unionId }: { id: string; unionId: string },
  grant: Grant,
) {
  const shared = sharedIdOf(grant)
  if (unionId && shared) return unionId !== shared
  const rows = await db
    .select()
    .from(wechatIdentity)
    .where(and(eq(wechatIdentity.userId, id), eq(wechatIdentity.appId, grant.appId)))
  return rows.length > 0 && !rows.some(({ openId }) => openId === grant.openId)
}

onErase('wechat', { owns: [wechatIdentity] })
