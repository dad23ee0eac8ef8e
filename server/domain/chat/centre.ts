import { and, desc, eq, inArray } from 'drizzle-orm'
import type { MessageCentreHead, SystemMessage } from '@contract/families/userInfoApi'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { notice } from '../../db/schema'
import { found } from '../../refusal'
import { unreadOf } from './inbox'

type Notice = typeof notice.$inferSelect

/** As screens tell them apart; the others are plain text. */
const categories: Record<string, string> = {
  partnerApplied: '12',
  partnerAdmitted: '13',
  partnerRefused: '14',
  agentApplied: '15',
}

/** Named, so that an index finds the few news among a hundred thousand orders. */
const news = ['news', ...Object.keys(categories)]
const ofOrders = (yes: boolean) => (yes ? eq(notice.kind, 'order') : inArray(notice.kind, news))

async function newestOf(db: Db, userId: string, orders: boolean) {
  const [row] = await db
    .select()
    .from(notice)
    .where(and(eq(notice.userId, userId), ofOrders(orders)))
    .orderBy(desc(notice.createTime), desc(notice.id))
    .limit(1)
  return { time: row ? +row.createTime : 0, text: row?.title ?? '' }
}

/** The heads of the message centre, in the order that its screen knows. */
export async function headsOf(db: Db, caller: Caller) {
  const [unread, order, news] = await Promise.all([
    unreadOf(db, caller),
    newestOf(db, caller.userId, true),
    newestOf(db, caller.userId, false),
  ])
  const list: MessageCentreHead[] = [
    { name: '订单消息', ...order, num: unread.orders },
    { name: '系统消息', ...news, num: unread.news },
    { name: '群发消息', time: 0, text: '', num: unread.mass },
  ]
  return { list, groupNum: unread.groups }
}

const shown = (row: Notice): SystemMessage => ({
  id: row.id,
  category: categories[row.kind] ?? '',
  isRead: row.read ? 1 : 0,
  title: row.title,
  createTime: +row.createTime,
  userId: row.aboutId,
  orderId: row.orderId,
  buyName: row.buyerName,
  message: row.message,
  image: row.image,
})

/** A page of notices. Those of orders are read once they were listed. */
export async function noticesOf(
  db: Db,
  { userId }: Caller,
  orders: boolean,
  { limit = 10, offset = 1 }: PageWish,
) {
  const rows = await db
    .select()
    .from(notice)
    .where(and(eq(notice.userId, userId), ofOrders(orders)))
    .orderBy(desc(notice.createTime), desc(notice.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const unread = rows.filter(({ read }) => !read).map(({ id }) => id)
  if (orders && unread.length)
    await db.update(notice).set({ read: true }).where(inArray(notice.id, unread))
  return rows.map(shown)
}

export async function readNotice(db: Db, { userId }: Caller, id: string) {
  const [row] = await db
    .update(notice)
    .set({ read: true })
    .where(and(eq(notice.id, id), eq(notice.userId, userId)))
    .returning()
  return shown(found(row))
}
