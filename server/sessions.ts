import { createHash, randomBytes } from 'node:crypto'
import { and, eq, inArray, lt, sql } from 'drizzle-orm'
import { replyCodes } from '@contract/reply'
import { now } from './clock'
import type { Caller } from './context'
import type { Db } from './db/connection'
import { given, prepared } from './db/prepared'
import { account, session } from './db/schema'
import { Refusal } from './refusal'

const lifetime = 90 * 24 * 3600_000
const dayInMs = 24 * 3600_000
export const sessionChannel = 'sessions'
/** Open connections of a session that has ended must close: they would go on hearing the account. */
const announceChange = (db: Db, userId: string) =>
  db.execute(sql`select pg_notify(${sessionChannel}, ${userId})`)
const digest = (token: string) => createHash('sha256').update(token).digest('hex')

export const nobody: Caller = {
  userId: '',
  shopId: '',
  shopType: '0',
  sysLevel: '',
  companyId: '',
  tokenHash: '',
}

/** Signs an account in on one device; its session on any other device ends by this. */
export async function openSession(db: Db, userId: string, device: string): Promise<string> {
  const token = randomBytes(24).toString('base64url')
  const time = now()
  await db
    .update(session)
    .set({ state: 'replaced' })
    .where(and(eq(session.userId, userId), eq(session.state, 'active')))
  await db.insert(session).values({
    tokenHash: digest(token),
    userId,
    device,
    createTime: time,
    seenTime: time,
  })
  await announceChange(db, userId)
  return token
}

export async function endSession(db: Db, caller: Caller) {
  await db.update(session).set({ state: 'ended' }).where(eq(session.tokenHash, caller.tokenHash))
  await announceChange(db, caller.userId)
}

/** After a change of password everybody who is signed in must sign in again. */
export async function endSessionsOf(db: Db, userId: string) {
  await db
    .update(session)
    .set({ state: 'ended' })
    .where(and(eq(session.userId, userId), eq(session.state, 'active')))
  await announceChange(db, userId)
}

const sessionWith = prepared((db) =>
  db
    .select({
      state: session.state,
      seenTime: session.seenTime,
      userId: account.id,
      shopType: account.shopType,
      sysLevel: account.sysLevel,
      companyId: account.companyId,
    })
    .from(session)
    .innerJoin(account, eq(account.id, session.userId))
    .where(eq(session.tokenHash, given('tokenHash'))),
)

/** Whom a token names. Refuses an unknown, ended, expired or replaced one. */
export async function callerOf(db: Db, token: string): Promise<Caller> {
  const tokenHash = digest(token)
  const [row] = await sessionWith(db, { tokenHash })
  if (row?.state === 'replaced')
    throw new Refusal('当前账号已在另一台设备登录', replyCodes.signedInElsewhere)
  if (row?.state !== 'active' || +now() - +row.seenTime > lifetime)
    throw new Refusal('登录已过期，请重新登录', replyCodes.signedOut)
  if (+now() - +row.seenTime > dayInMs)
    await db.update(session).set({ seenTime: now() }).where(eq(session.tokenHash, tokenHash))
  const { userId, shopType, sysLevel, companyId } = row
  const shopId = sysLevel === '88' && companyId ? companyId : userId
  return { userId, shopId, shopType, sysLevel, companyId, tokenHash }
}

export async function forgetOldSessions(db: Db) {
  const old = new Date(+now() - lifetime)
  await db
    .delete(session)
    .where(and(inArray(session.state, ['replaced', 'ended']), lt(session.createTime, old)))
}
