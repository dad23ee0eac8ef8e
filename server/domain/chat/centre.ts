import { and, desc, eq, inArray } from 'drizzle-orm'
import type { MessageCentreHead, SystemMessage } from '@contract/families/userInfoApi'
import { noticeKinds } from '@contract/rules/notices'
import { keysOf } from '@contract/rules/steps'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { notice } from '../../db/schema'
import { found } from '../../refusal'
import { unreadOf } from './inbox'

type Notice = typeof notice.$inferSelect

/** Named one by one, so that an index finds the few of them among a hundred thousand orders. */
const newsKinds = keysOf(noticeKinds).filter((kind) => kind !== 'order')
const ofOrders = (yes: boolean) =>
  yes ? eq(notice.kind, 'order') : inArray(notice.kind, newsKinds)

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
  const [unread, latestOrder, latestNews] = await Promise.all([
    unreadOf(db, caller),
    newestOf(db, caller.userId, true),
    newestOf(db, caller.userId, false),
  ])
  const list: MessageCentreHead[] = [
    { name: '订单消息', ...latestOrder, num: unread.orders },
    { name: '系统消息', ...latestNews, num: unread.news },
    { name: '群发消息', time: 0, text: '', num: unread.mass },
  ]
  return { list, groupNum: unread.groups }
}

const shown = (row: Notice): SystemMessage => ({
  id: row.id,
  category: noticeKinds[row.kind],
  isRead: row.read ? 1 : 0,
  title: row.title,
  createTime: +row.createTime,
  userId: row.aboutId,
  orderId: row.orderId,
  buyName: row.buyerName,
  message: row.message,
  image: row.image,
})

/** A page of notices; those of orders are read once they were listed. */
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
