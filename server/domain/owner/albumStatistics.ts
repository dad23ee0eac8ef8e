import { and, between, desc, eq, exists, gte, isNull, lte, or, sql } from 'drizzle-orm'
import type { AlbumClient, AlbumSalesDay, ShelvedPost } from '@contract/families/shopDataApi'
import { alias } from 'drizzle-orm/pg-core'
import { albumStates, type AlbumState } from '@contract/rules/albumOrder'
import { yuan } from '@contract/rules/money'
import { daysSince, momentOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, customer, post, shopOrder } from '../../db/schema'
import { coverOf } from '../album/posts'
import { figuresByDay, type Figures } from '../figures'

interface Wish extends PageWish {
  startTime: string
  endTime: string
}

const earlier = alias(shopOrder, 'earlier')

const sold = ['albumOrders', 'albumPieces', 'albumIncome'] as const
const shown = ({
  albumOrders,
  albumPieces,
  albumIncome,
}: Pick<Figures, (typeof sold)[number]>) => ({
  orderNum: albumOrders,
  goodsNum: albumPieces,
  price: yuan(albumIncome),
})

/** The sales of an album, day by day and in all of the period. */
export async function albumSales(
  db: Db,
  userId: string,
  { startTime, endTime, limit = 10, offset = 1 }: Wish,
) {
  const period = { from: startTime.slice(0, 10), to: endTime.slice(0, 10), limit, offset }
  const { days, all } = await figuresByDay(db, userId, [...sold], period)
  const list: AlbumSalesDay[] = days.map(({ day: date, ...figures }) => {
    return { date, ...shown(figures) }
  })
  return { ...shown(all), list }
}

/** The customers of an album in a period, the last one first. */
export async function albumClients(
  db: Db,
  userId: string,
  { startTime, endTime, limit = 10, offset = 1 }: Wish,
): Promise<AlbumClient[]> {
  const [from, to] = [momentOf(startTime), momentOf(endTime)]
  const rows = await db
    .select({ customer, order: shopOrder, name: account.name, head: account.head })
    .from(customer)
    .innerJoin(shopOrder, eq(shopOrder.id, customer.orderId))
    .innerJoin(account, eq(account.id, customer.buyerId))
    .where(
      and(
        eq(customer.shopId, userId),
        eq(customer.side, 'album'),
        gte(customer.time, from),
        or(
          lte(customer.time, to),
          // A customer who has come again since was there all the same.
          exists(
            db
              .select({ id: earlier.id })
              .from(earlier)
              .where(
                and(
                  eq(earlier.buyerId, customer.buyerId),
                  eq(earlier.sellerId, customer.shopId),
                  // In the text, for the sake of small indexes.
                  sql`${earlier.side} = 'album'`,
                  between(earlier.createTime, from, to),
                ),
              ),
          ),
        ),
      ),
    )
    .orderBy(desc(customer.time), desc(customer.buyerId))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ customer: { buyerId, time, paidOrders, paid }, order, name, head }) => ({
    userId: buyerId,
    name,
    head,
    lastDate: timeText(time),
    fromLastDate: daysSince(time),
    allOrderNum: paidOrders,
    allPrice: yuan(paid),
    price: yuan(order.total),
    state: albumStates[order.status as AlbumState],
  }))
}

/** Posts that came on the shelf in a period, or went off it, the last one first. */
export async function shelvedPosts(
  db: Db,
  userId: string,
  on: boolean,
  { startTime, endTime, limit = 10, offset = 1 }: Wish,
) {
  const time = sql`coalesce(${post.shelfTime}, ${post.createTime})`
  const moved = (onto: boolean) =>
    and(
      eq(post.ownerId, userId),
      isNull(post.deletedTime),
      // In the text, because only then their own indexes serve.
      onto ? sql`${post.state} in ('1', '2')` : sql`${post.state} = '0'`,
      sql`${time} between ${momentOf(startTime).toISOString()} and ${momentOf(endTime).toISOString()}`,
    )
  const rows = await db
    .select()
    .from(post)
    .where(moved(on))
    .orderBy(desc(time), desc(post.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const list = rows.map((row): ShelvedPost => {
    const { id, name, content, shelfTime, createTime } = row
    return {
      id,
      image: coverOf(row),
      productName: name || content,
      upTime: timeText(shelfTime ?? createTime),
    }
  })
  const [up, lower] = await Promise.all([true, false].map((onto) => db.$count(post, moved(onto))))
  return { up: up!, lower: lower!, list }
}
