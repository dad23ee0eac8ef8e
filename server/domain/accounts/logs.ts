import { and, eq, isNull } from 'drizzle-orm'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { askedLog } from '../../db/schema'
import { found } from '../../refusal'
import { accountByPhone } from './accounts'
import { onErase } from './leaving'

const awaited = (userId: string) => and(eq(askedLog.userId, userId), isNull(askedLog.receivedTime))

/** The next time they open the album's centre, their app sends the log of that day. */
export async function askForLog(db: Db, phone: string) {
  const { id: userId, name } = found(await accountByPhone(db, phone), '没有使用该手机号的账号')
  const asked = { askedTime: now(), receivedTime: null, log: '' }
  await db
    .insert(askedLog)
    .values({ userId, ...asked })
    .onConflictDoUpdate({ target: askedLog.userId, set: asked })
  return name
}

export const isLogAwaited = async (db: Db, userId: string) =>
  (await db.select({ userId: askedLog.userId }).from(askedLog).where(awaited(userId))).length > 0

/** One that nobody has asked for isn't kept. */
export const keepLog = (db: Db, userId: string, log: string) =>
  db.update(askedLog).set({ log, receivedTime: now() }).where(awaited(userId))

onErase('logs', { owns: [askedLog] })
