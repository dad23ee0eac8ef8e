import { createHash, randomBytes } from 'node:crypto'
import { and, eq, inArray, lt } from 'drizzle-orm'
import { replyCodes } from '@contract/reply'
import { accountOf } from '@contract/rules/account'
import { ago, day, hour, now } from './clock'
import type { Caller, Context } from './context'
import type { Connection, Db } from './db/connection'
import { notifyAll } from './db/notify'
import { given, prepared } from './db/prepared'
import { account, session } from './db/schema'
import { Refusal } from './refusal'

const lifetime = 90 * day
const channel = 'sessions'
export const digest = (token: string) => createHash('sha256').update(token).digest('hex')

export const nobody: Caller = { ...accountOf({ userId: '' }), tokenHash: '' }

/** Callers as they were a moment ago, by token: all requests of one screen together ask once. */
const known = new Map<string, { caller: Caller; time: number }>()
/** The last change of a user's sessions; until that is old, each request asks anew. */
const changes = new Map<string, number>()
const trustedFor = 5000
/** Not the clock: one that is set back would make an ended session hold for as long. */
const uptime = () => performance.now()
const isRecent = (time = -Infinity) => uptime() - time < trustedFor

/** Tells all server processes that somebody's sessions ended or mean something else from now on. */
export async function announceChange(db: Db, userId: string) {
  changes.set(userId, uptime())
  await notifyAll(db, channel, userId)
}

export const onSessionChange = (connection: Connection, hear: (userId: string) => unknown) =>
  connection.listen(channel, (userId) => {
    changes.set(userId, uptime())
    return hear(userId)
  })

/** A phone, and the address from which it asks. */
export type Place = Pick<Context, 'device' | 'from'>

/** Signs an account in on one device; its session on any other device ends by this. */
export async function openSession(db: Db, userId: string, { device, from }: Place) {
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
    address: from,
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

/** The columns that say who somebody is. */
export const accountCodes = {
  shopType: account.shopType,
  sysLevel: account.sysLevel,
  companyId: account.companyId,
  jumpShopId: account.jumpShopId,
  isExpert: account.isExpert,
}

const sessionWith = prepared((db) =>
  db
    .select({
      state: session.state,
      seenTime: session.seenTime,
      address: session.address,
      userId: account.id,
      ...accountCodes,
    })
    .from(session)
    .innerJoin(account, eq(account.id, session.userId))
    .where(eq(session.tokenHash, given('tokenHash'))),
)

/** The account that a token names. Refuses an unknown, ended, expired or replaced one. */
export const callerOf = (db: Db, token: string, from = '') => callerIn(db, digest(token), from)

/** The same by the digest of the token, which by itself gives nobody a right. */
export async function callerIn(db: Db, tokenHash: string, from = ''): Promise<Caller> {
  const before = known.get(tokenHash)
  if (before && isRecent(before.time) && !isRecent(changes.get(before.caller.userId)))
    return before.caller
  const time = uptime()
  const [row] = await sessionWith(db, { tokenHash })
  if (row?.state === 'replaced')
    throw new Refusal('当前账号已在另一台设备登录', replyCodes.signedInElsewhere)
  if (row?.state !== 'active' || +now() - +row.seenTime > lifetime)
    throw new Refusal('登录已过期，请重新登录', replyCodes.signedOut)
  const moved = from && from !== row.address
  if (+now() - +row.seenTime > (moved ? hour : day)) {
    const seen = { seenTime: now(), address: from || row.address }
    await db.update(session).set(seen).where(eq(session.tokenHash, tokenHash))
  }
  const caller = { ...accountOf(row), tokenHash }
  if (!isRecent(changes.get(row.userId))) known.set(tokenHash, { caller, time })
  return caller
}

/** Tells an address where somebody has been signed in lately. */
export async function isUsedFrom(db: Db, userId: string, address: string) {
  const there = and(eq(session.userId, userId), eq(session.address, address))
  return (await db.$count(session, there)) > 0
}

export async function forgetOldSessions(db: Db) {
  for (const [token, { time }] of known) if (!isRecent(time)) known.delete(token)
  for (const [userId, time] of changes) if (!isRecent(time)) changes.delete(userId)
  const old = ago(lifetime)
  await db
    .delete(session)
    .where(and(inArray(session.state, ['replaced', 'ended']), lt(session.createTime, old)))
}
