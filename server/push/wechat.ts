import { and, eq, lt } from 'drizzle-orm'
import { ago, minute, now, timeText } from '../clock'
import type { Db } from '../db/connection'
import { wechatIdentity, wechatNotice } from '../db/schema'
import { afterCommit } from '../db/transaction'
import { onErase } from '../domain/accounts/leaving'
import { newId } from '../ids'
import { logError } from '../log'
import { orderTemplate, wechatAccount } from '../providers'
import { loansOf } from '../providers/lent'
import { WechatRefusal } from '../providers/wechat'
import { settings } from '../settings'

onErase('wechat messages', { owns: [wechatNotice] })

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
  const { openId } = known
  await db.insert(wechatNotice).values({ id: newId(), userId, openId, ...notice, time: now() })
  // Nobody waits for WeChat; what fails goes with the minute's job.
  await afterCommit(db, async (database) => {
    sendToWechat(database).catch((error) => logError('messages in WeChat', error))
  })
}

export async function sendToWechat(database: Db) {
  const [account, template] = [wechatAccount(), orderTemplate()]
  if (!account || !template) return
  await database.delete(wechatNotice).where(lt(wechatNotice.time, ago(patience)))
  const waiting = await database.select().from(wechatNotice).orderBy(wechatNotice.time).limit(500)
  for (const { id, openId, title, text, orderId: number, open, time } of waiting) {
    const facts = { title, text, number, time: timeText(time).slice(0, 16) }
    const message = { id, openId, url: settings.publicUrl + open, facts }
    await account.send(loansOf(database), template, message).catch((error) => {
      // Without an answer it is asked again, under the same id.
      if (!(error instanceof WechatRefusal)) throw error
      logError('a message in WeChat', error.message)
    })
    await database.delete(wechatNotice).where(eq(wechatNotice.id, id))
  }
}
