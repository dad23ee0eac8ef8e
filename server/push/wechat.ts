import { and, eq, lt, or } from 'drizzle-orm'
import { ago, day, minute, now, timeText } from '../clock'
import type { Db } from '../db/connection'
import { wechatIdentity, wechatNotice } from '../db/schema'
import { afterCommit } from '../db/transaction'
import { onErase } from '../domain/accounts/leaving'
import { newId } from '../ids'
import { logError } from '../log'
import { orderTemplate, wechatAccount } from '../providers'
import { sharedTokens } from '../providers/sharedTokens'
import { settings } from '../settings'

onErase('wechat messages', { owns: [wechatNotice] })

type Row = typeof wechatNotice.$inferSelect

/** WeChat sends a message once under its id, however often it is asked, for ten minutes. */
const patience = 9 * minute

/** An order reaches those who follow the operator's account, whatever phone and browser they have. */
export async function tellInWechat(
  db: Db,
  userId: string,
  notice: { title: string; text: string; orderId: string; open: string },
) {
  const account = orderTemplate() && wechatAccount()
  if (!account) return
  const isTheirs = and(eq(wechatIdentity.userId, userId), eq(wechatIdentity.appId, account.appId))
  const [known] = await db.select().from(wechatIdentity).where(isTheirs).limit(1)
  if (!known) return
  const row = { id: newId(), userId, openId: known.openId, ...notice, time: now(), lostTime: null }
  await db.insert(wechatNotice).values(row)
  // Nobody waits for WeChat.
  await afterCommit(db, async (database) => void trySend(database, row))
}

const trySend = (database: Db, row: Row) =>
  send(database, row).catch((error) => logError('a message in WeChat', error))

/** Answers whether WeChat has taken or refused it; else it waits for the next try. */
async function send(database: Db, row: Row) {
  const { id, openId, title, text, orderId, open, time, lostTime } = row
  const [account, template] = [wechatAccount(), orderTemplate()]
  if (!account || !template) return false
  const facts = { title, text, number: orderId, time: timeText(time).slice(0, 16) }
  const message = { id, openId, url: settings.publicUrl + open, facts }
  const start = now()
  const { state, trouble } = await account.send(sharedTokens(database), template, message)
  if (trouble) logError('a message in WeChat', trouble)
  const isThis = eq(wechatNotice.id, id)
  if (state === 'unknown' && !lostTime)
    await database.update(wechatNotice).set({ lostTime: start }).where(isThis)
  if (state === 'unknown' || state === 'unsent') return false
  await database.delete(wechatNotice).where(isThis)
  return true
}

/**
 * The messages that WeChat hasn't answered for, once more: for a day those that never reached it, and the
 * others as long as it knows them again.
 */
export async function sendAgainInWechat(database: Db) {
  const { time, lostTime } = wechatNotice
  await database.delete(wechatNotice).where(or(lt(time, ago(day)), lt(lostTime, ago(patience))))
  const left = await database
    .select()
    .from(wechatNotice)
    .where(lt(time, ago(minute)))
    .orderBy(time)
    .limit(200)
  while (left.length) {
    const done = await Promise.all(left.splice(0, 20).map((row) => trySend(database, row)))
    // WeChat is still away, and the others needn't knock.
    if (!done.some(Boolean)) break
  }
}
