import { and, count, eq } from 'drizzle-orm'
import { now } from './clock'
import type { Db } from './db/connection'
import { notice } from './db/schema'
import { onErase } from './domain/accounts/leaving'
import { announce } from './frames'
import { newId } from './ids'

/** An order's notices have a list of their own; the others stand in the list of the system's. */
export type NoticeKind = 'order' | 'news' | 'partnerApplied' | 'partnerAdmitted' | 'partnerRefused'

type About = Partial<
  Pick<typeof notice.$inferInsert, 'message' | 'aboutId' | 'orderId' | 'buyerName' | 'image'>
>

/**
 * The one way to write a notice. Open apps show it once the transaction has been committed, and a
 * tap on it opens the message centre.
 */
export async function notify(
  db: Db,
  userId: string,
  kind: NoticeKind,
  title: string,
  about: About = {},
) {
  await db.insert(notice).values({ ...about, id: newId(), userId, kind, title, createTime: now() })
  const payload = { jumpType: 1, content: about.message ?? '' }
  await announce(db, userId, { jsonType: 'push', title, payload })
}

export async function unreadNotices(db: Db, userId: string, kind: NoticeKind) {
  const [row] = await db
    .select({ num: count() })
    .from(notice)
    .where(and(eq(notice.userId, userId), eq(notice.kind, kind), eq(notice.read, false)))
  return row!.num
}

onErase('notices', { owns: [notice] })
