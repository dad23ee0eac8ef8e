/*
 * Makes one small shop look years old by copying its rows inside the database, then brings the
 * figures derived from them up to date. `growShop` is the way in: `multiply` writes the copies
 * with one `insert … select` per call, then company and teams grow, and last the listings and
 * daily counts are refreshed. Rows of different tables stay joined because copy n changes an id
 * the same way wherever it occurs, by a six-digit suffix or by `older`; a key and its references
 * must therefore be treated alike.
 */
import {
  and,
  count,
  eq,
  getTableColumns,
  inArray,
  ne,
  sql,
  type AnyColumn,
  type SQL,
  type Table,
} from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import { PgTimestamp, type PgColumn } from 'drizzle-orm/pg-core'
import type { Db } from './db/connection'
import {
  account,
  allocation,
  allocationComment,
  billCustomer,
  chatMember,
  customer,
  entry,
  follow,
  lowerStore,
  orderItem,
  parcel,
  post,
  priceApplication,
  product,
  productCategory,
  regionUser,
  revenueRecord,
  salesBill,
  salesBillLine,
  share,
  shop,
  shopOrder,
  sku,
  staffMember,
  stockMove,
  team,
  teamComment,
  teamLike,
  teamPost,
  visit,
} from './db/schema'
import { refreshListings } from './domain/products/listings'
import { countUp } from './domain/figures'

/** Copies records `times` times; each copy has ids of its own and is four minutes older. */
async function multiply<T extends Table>(
  db: Db,
  table: T,
  where: SQL | undefined,
  ids: (keyof T['_']['columns'])[],
  times: number,
  others: Record<string, SQL> = {},
) {
  // Postgres refuses values for generated columns, so they are left out here; one list then yields
  // both the names and the select, which keeps the two in the same order.
  const columns = Object.entries(getTableColumns(table) as Record<string, AnyColumn>).filter(
    ([, column]) => !column.generated && !column.generatedIdentity,
  )
  // An expression in `others` wins over the suffix, and that over the shift in time. The suffix
  // turns id `ab` with n = 7 into `ab000007`; `lpad` cuts longer numbers, so n = 1000000 would end
  // in `100000` again and `times` must stay below that.
  const copied = columns.map(([name, column]) => {
    if (others[name]) return others[name]
    if (ids.includes(name)) return sql`${column} || lpad(n::text, 6, '0')`
    return column instanceof PgTimestamp ? sql`${column} - n * interval '4 minutes'` : column
  })
  const names = columns.map(([name]) => sql.identifier(toSnakeCase(name)))
  // The series runs from 1 to `times`, so 3 leaves the original and three copies, and 0 adds
  // nothing.
  await db.execute(sql`insert into ${table} (${sql.join(names, sql`, `)})
    select ${sql.join(copied, sql`, `)} from ${table}, generate_series(1, ${times}::int) n
    where ${where}`)
}

/** The id of a record four minutes older, for lists that stand in the order of their ids. */
const older = (column: PgColumn) => sql`(${column}::bigint - n * (240000::bigint << 22))::text`

/** The staff, the stores and the customers of a company. */
async function growCompany(db: Db, companyId: string, times: number) {
  // Accounts, staff and stores take the same count, so a suffix given to a `userId` has its
  // account with the same suffix.
  const people = Math.min(1000, times)
  const below = and(eq(account.companyId, companyId), ne(account.id, companyId))
  await multiply(db, account, below, ['id', 'phone'], people)
  await multiply(db, staffMember, eq(staffMember.companyId, companyId), ['userId'], people)
  await multiply(db, lowerStore, eq(lowerStore.companyId, companyId), ['userId'], people)
  const asking = eq(priceApplication.companyId, companyId)
  await multiply(db, priceApplication, asking, ['id', 'userId'], times)
}

/** The members of a seller's teams, what they share there and what they seek or offer. */
async function growTeams(db: Db, ownerId: string, memberId: string, times: number) {
  const people = Math.min(500, times)
  const teams = db.select({ id: team.id }).from(team).where(eq(team.ownerId, ownerId))
  const member = and(inArray(chatMember.chatId, teams), eq(chatMember.userId, memberId))
  await multiply(db, chatMember, member, ['userId'], people)

  // Awaited before anything shared is copied, so the id lists name the originals alone and the
  // copies aren't multiplied again.
  const shared = await db.select().from(teamPost).where(inArray(teamPost.teamId, teams))
  const ids = shared.map(({ id }) => id)
  const postIds = shared.map(({ postId }) => postId)
  // Each was taken over by one of the members.
  const taken = {
    ...{ id: older(post.id), sourceProductId: older(post.sourceProductId), received: sql`false` },
    ownerId: sql`${memberId} || lpad((n % ${people}::int + 1)::text, 6, '0')`,
    draftId: sql`null`,
  }
  // Copy n moves both ids back by the same step, so it points to copy n of the shared post, made
  // next. With 500 people, n = 499 gives the owner's suffix 000500 and n = 500 begins again at
  // 000001.
  await multiply(db, post, inArray(post.sourceProductId, postIds), [], times, taken)
  await multiply(db, post, inArray(post.id, postIds), [], times, {
    ...{ id: older(post.id), draftId: sql`null` },
  })
  const ofPost = (column: PgColumn) => ({ teamPostId: older(column) })
  const likes = inArray(teamLike.teamPostId, ids)
  await multiply(db, teamLike, likes, [], times, ofPost(teamLike.teamPostId))
  const said = inArray(teamComment.teamPostId, ids)
  await multiply(db, teamComment, said, ['id'], times, ofPost(teamComment.teamPostId))
  // `id` and `postId` move together: likes and comments find the copied team post, and that finds
  // its copied post.
  await multiply(db, teamPost, inArray(teamPost.id, ids), [], times, {
    ...{ id: older(teamPost.id), postId: older(teamPost.postId) },
  })

  const wanted = db
    .select({ id: allocation.id })
    .from(allocation)
    .where(inArray(allocation.teamId, teams))
  await multiply(db, allocationComment, inArray(allocationComment.orderId, wanted), [], times, {
    id: older(allocationComment.id),
    orderId: older(allocationComment.orderId),
    threadId: older(allocationComment.threadId),
  })
  const inTeams = inArray(allocation.teamId, teams)
  await multiply(db, allocation, inTeams, [], times, { id: older(allocation.id) })
}

/**
 * Makes a shop as big as after years: its products, the orders that somebody made there, and the
 * people who follow and visit it are there many times over.
 */
export async function growShop(
  db: Db,
  {
    shopId,
    buyerId,
    categoryId,
    times,
  }: Record<'shopId' | 'buyerId' | 'categoryId', string> & { times: number },
) {
  // Only built here; it runs when awaited near the end and then finds the copies as well, whereas
  // `rows` is read now and holds the originals.
  const own = db.select({ id: product.id }).from(product).where(eq(product.ownerId, shopId))
  const rows = await db.select().from(product).where(eq(product.ownerId, shopId))
  const idsOf = (inSpaces: boolean) =>
    rows.flatMap(({ id, spaceId }) => (inSpaces === (spaceId !== '') ? id : []))
  const products = idsOf(false)
  await multiply(db, sku, inArray(sku.productId, products), ['id', 'productId'], times)
  // Put in the category before the category rows are copied, so the copies stand there too.
  // Drizzle throws on an empty `values`, so the shop needs at least one product without a space.
  await db.insert(productCategory).values(products.map((productId) => ({ productId, categoryId })))
  await multiply(
    db,
    stockMove,
    inArray(stockMove.productId, products),
    ['id', 'skuId', 'productId'],
    times,
  )
  await multiply(
    db,
    productCategory,
    inArray(productCategory.productId, products),
    ['productId'],
    times,
  )
  await multiply(db, product, inArray(product.id, products), ['id'], times)
  const placed = inArray(product.id, idsOf(true))
  await multiply(db, product, placed, ['id', 'sourceProductId'], times)

  const done = and(eq(shopOrder.sellerId, shopId), eq(shopOrder.status, 'done'))
  const made = await db.select({ id: shopOrder.id }).from(shopOrder).where(done)
  const orders = made.map(({ id }) => id)
  const ofOrders = (column: PgColumn) => inArray(column, orders)
  const copies = times * 5
  // A `parcelId` that is null stays null, since null joined to text gives null in SQL.
  await multiply(db, orderItem, ofOrders(orderItem.orderId), ['id', 'orderId', 'parcelId'], copies)
  await multiply(db, parcel, ofOrders(parcel.orderId), ['id', 'orderId'], copies)
  await multiply(db, share, ofOrders(share.ofId), ['id', 'ofId', 'parcelId'], copies)
  await multiply(db, entry, ofOrders(entry.ofId), ['id', 'transferId', 'ofId'], copies)
  await multiply(db, shopOrder, ofOrders(shopOrder.id), ['id'], copies)
  // Counts the copies alone: two finished orders with `times` 1000 make 2 * 5000 = 10000.
  const ended = orders.length * copies
  await countUp(db, [
    { shopId, endedSales: ended },
    { shopId: buyerId, endedPurchases: ended },
  ])

  const bills = db.select({ id: salesBill.id }).from(salesBill).where(eq(salesBill.shopId, shopId))
  await multiply(db, salesBillLine, inArray(salesBillLine.billId, bills), ['billId'], times)
  await multiply(db, salesBill, eq(salesBill.shopId, shopId), ['id', 'code'], times)
  await multiply(db, revenueRecord, eq(revenueRecord.shopId, shopId), ['id', 'code'], times)
  await multiply(db, billCustomer, eq(billCustomer.shopId, shopId), ['id'], times)

  const dayOf = (time: SQL) => sql`to_char((${time}) at time zone 'Asia/Shanghai', 'YYYY-MM-DD')`
  // The day has to follow the shifted time: a visit at 00:02 in Shanghai is, as copy 1, at 23:58
  // of the day before.
  const day = dayOf(sql`${visit.time} - n * interval '4 minutes'`)
  await multiply(db, visit, eq(visit.shopId, shopId), ['visitorId'], copies, { day })
  await multiply(db, customer, eq(customer.shopId, shopId), ['buyerId'], copies)
  await multiply(db, follow, eq(follow.followedId, shopId), ['followerId'], copies)
  // Nobody follows a hundred thousand.
  const followed = Math.min(2000, copies)
  await multiply(db, follow, eq(follow.followerId, shopId), ['followedId'], followed)
  await multiply(db, shop, eq(shop.userId, buyerId), ['userId'], copies)
  // Visitors, customers, followers and team members copied from the buyer's rows end in the same
  // suffixes, and find their accounts here.
  await multiply(db, account, eq(account.id, buyerId), ['id', 'phone'], copies)

  const companies = db
    .select({ id: regionUser.companyId })
    .from(regionUser)
    .innerJoin(account, eq(account.phone, regionUser.phone))
    .where(and(eq(account.id, shopId), eq(regionUser.kind, 'administrator')))
  const dealers = and(inArray(regionUser.companyId, companies), eq(regionUser.kind, 'store'))
  await multiply(db, regionUser, dealers, ['id'], times)
  await growCompany(db, shopId, times)
  await growTeams(db, shopId, buyerId, times)

  // Without it the next questions are planned for the small shop.
  await db.execute('analyze')
  const grown = await own
  // All at once would take longer than a question may.
  for (let from = 0; from < grown.length; from += 5000)
    await refreshListings(db, grown.slice(from, from + 5000))
  // Groups by the first selected column, the day in Shanghai; the cast only quiets the types, as
  // the query reads whichever table it is given.
  const counted = (table: typeof visit | typeof follow | typeof customer, time: SQL, where: SQL) =>
    db
      .select({ day: sql<string>`${dayOf(time)}`, num: count() })
      .from(table as typeof visit)
      .where(where)
      .groupBy(sql`1`)
  const visits = await counted(visit, sql`${visit.time}`, eq(visit.shopId, shopId))
  const fans = await counted(follow, sql`${follow.createTime}`, eq(follow.followedId, shopId))
  const buyers = await counted(
    customer,
    sql`${customer.time}`,
    and(eq(customer.shopId, shopId), eq(customer.side, 'mall'))!,
  )
  await countUp(
    db,
    buyers.map(({ day, num }) => ({ shopId, day, customers: num })),
  )
  await countUp(
    db,
    visits.map(({ day, num }) => ({ shopId, day, mallVisits: num, mallVisitors: num })),
  )
  await countUp(
    db,
    fans.map(({ day, num }) => ({ shopId, day, fans: num, buyingFans: num })),
  )
  // Postgres runs no `vacuum` inside a transaction, so `db` must be a plain connection, and a
  // failure halfway leaves the copies made until then.
  await db.execute('vacuum analyze')
}
