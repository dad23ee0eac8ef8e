import { sql, type SQL } from 'drizzle-orm'
import type { NoticeKind } from '@contract/rules/notices'
import { now } from './clock'
import type { Db } from './db/connection'
import { given, preparedSql } from './db/prepared'
import { notice } from './db/schema'
import { onErase } from './domain/accounts/leaving'
import { announce } from './frames'
import { newId } from './ids'
import { sendPush } from './push/push'
import { tellInWechat } from './push/wechat'

type About = Partial<
  Pick<typeof notice.$inferInsert, 'message' | 'aboutId' | 'orderId' | 'buyerName' | 'image'>
>

/**
 * The one way to write a notice. Phones show it once the transaction has been committed, also those
 * where the app is closed, and a tap on it opens what it speaks of.
 */
export async function notify(
  db: Db,
  userId: string,
  kind: NoticeKind,
  title: string,
  about: About = {},
) {
  await db.insert(notice).values({ ...about, id: newId(), userId, kind, title, createTime: now() })
  const content = about.message ?? ''
  // An order finds the screen of whoever comes: its buyer, seller or partner.
  const open = about.orderId
    ? `/pages/shopMall/order/orderinfo?id=${about.orderId}&forwarded=1`
    : '/pages/chat/messageSystem'
  await announce(db, userId, { jsonType: 'push', title, payload: { jumpType: 1, content, open } })
  await sendPush(db, userId, { title, text: content, open })
  if (kind === 'order')
    await tellInWechat(db, userId, { title, text: content, orderId: about.orderId ?? '', open })
}

/** An order that isn't paid yet is no news, but a list that stands open shows it. */
export const showOrder = (db: Db, userId: string) => announce(db, userId, { jsonType: 'orderMade' })

/** Through a small index, and no further than anybody wants to know: some never look at thousands. */
const counted = (kinds: SQL) => sql`(select count(*)::int from (
  select from ${notice}
  where ${notice.userId} = ${given('userId')} and ${kinds} and not ${notice.read} limit 999) _)`
const unread = preparedSql<{ orders: number; news: number }>(sql`
  select ${counted(sql`${notice.kind} = 'order'`)} orders,
    ${counted(sql`${notice.kind} < 'order'`)} + ${counted(sql`${notice.kind} > 'order'`)} news`)

/** Counts the notices that somebody hasn't read: those of orders, and all others. */
export const unreadNotices = async (db: Db, userId: string) => (await unread(db, { userId }))[0]!

onErase('notices', { owns: [notice] })
