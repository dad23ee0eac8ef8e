import { and, eq, lt } from 'drizzle-orm'
import { ago, minute, now, timeText } from '../clock'
import type { Db } from '../db/connection'
import { wechatIdentity, wechatNotice } from '../db/schema'
import { afterCommit } from '../db/transaction'
import { onErase } from '../domain/accounts/leaving'
import { newId } from '../ids'
import { logError } from '../log'
import { orderTemplate, wechatAccount } from '../providers'
import { sharedTokens } from '../providers/sharedTokens'
import { WechatRefusal } from '../providers/wechat'
import { settings } from '../settings'

onErase('wechat messages', { owns: [wechatNotice] })

type Row = typeof wechatNotice.$inferSelect

/** WeChat sends a message once under its id, however often it is asked, for so long. */
const patience = 10 * minute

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
  const row = { id: newId(), userId, openId: known.openId, ...notice, time: now() }
  await db.insert(wechatNotice).values(row)
  // Nobody waits for WeChat.
  await afterCommit(db, async (database) => void trySend(database, row))
}

/** One that gets no answer holds up no other. */
const trySend = (database: Db, row: Row) =>
  send(database, row).catch((error) => logError('a message in WeChat', error))

async function send(database: Db, { id, openId, title, text, orderId, open, time }: Row) {
  const [account, template] = [wechatAccount(), orderTemplate()]
  if (!account || !template) return
  const facts = { title, text, number: orderId, time: timeText(time).slice(0, 16) }
  const message = { id, openId, url: settings.publicUrl + open, facts }
  await account.send(sharedTokens(database), template, message).catch((error) => {
    // Without an answer it is asked again, under the same id.
    if (!(error instanceof WechatRefusal)) throw error
    logError('a message in WeChat', error.message)
  })
  await database.delete(wechatNotice).where(eq(wechatNotice.id, id))
}

/** The messages that got no answer, once more. */
export async function sendAgainInWechat(database: Db) {
  await database.delete(wechatNotice).where(lt(wechatNotice.time, ago(patience)))
  const left = await database
    .select()
    .from(wechatNotice)
    .where(lt(wechatNotice.time, ago(minute)))
    .limit(200)
  while (left.length) await Promise.all(left.splice(0, 50).map((row) => trySend(database, row)))
}
