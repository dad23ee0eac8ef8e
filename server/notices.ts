import { sql, type SQL } from 'drizzle-orm'
import type { NoticeKind } from '@contract/rules/notices'
import { now } from './clock'
import type { Db } from './db/connection'
import { given, insertRows, into, preparedSql } from './db/prepared'
import { notice } from './db/schema'
import { onErase } from './domain/accounts/leaving'
import { announce } from './frames'
import { newId } from './ids'
import { sendPush } from './push/push'
import { tellInWechat } from './push/wechat'

type About = Partial<
  Pick<typeof notice.$inferInsert, 'message' | 'aboutId' | 'orderId' | 'buyerName' | 'image'>
> & {
  /** The screen that a tap on the banner opens, where that isn't the order. */
  open?: string
}

/**
 * The one way to write a notice, to somebody or to many at once. Phones show it once the transaction has been
 * committed, also those where the app is closed, and a tap on it opens what it speaks of.
 */
export async function notify(
  db: Db,
  to: string | string[],
  kind: NoticeKind,
  title: string,
  { open: own, ...about }: About = {},
) {
  const people = [to].flat()
  const [createTime, written] = [now(), { ...about, kind, title }]
  const rows = people.map((userId) => ({ ...written, id: newId(), userId, createTime }))
  await insertRows(db, into(notice, rows))
  const content = about.message ?? ''
  // An order finds the screen of whoever comes: its buyer, seller or partner.
  const usual = about.orderId
    ? `/pages/shopMall/order/orderinfo?id=${about.orderId}&forwarded=1`
    : '/pages/chat/messageSystem'
  const open = own ?? usual
  const frame = { jsonType: 'push', title, payload: { jumpType: 1, content, open } }
  for (const userId of people) await announce(db, userId, frame)
  await sendPush(db, people, { title, text: content, open })
  if (kind !== 'order') return
  const text = { title, text: content, orderId: about.orderId ?? '', open }
  for (const userId of people) await tellInWechat(db, userId, text)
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
