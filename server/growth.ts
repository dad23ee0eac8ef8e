import {
  and,
  count,
  eq,
  getTableColumns,
  inArray,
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
  billCustomer,
  customer,
  entry,
  follow,
  orderItem,
  parcel,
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
  stockMove,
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
  const columns = Object.entries(getTableColumns(table) as Record<string, AnyColumn>).filter(
    ([, column]) => !column.generated && !column.generatedIdentity,
  )
  const copied = columns.map(([name, column]) => {
    if (others[name]) return others[name]
    if (ids.includes(name)) return sql`${column} || lpad(n::text, 6, '0')`
    return column instanceof PgTimestamp ? sql`${column} - n * interval '4 minutes'` : column
  })
  const names = columns.map(([name]) => sql.identifier(toSnakeCase(name)))
  await db.execute(sql`insert into ${table} (${sql.join(names, sql`, `)})
    select ${sql.join(copied, sql`, `)} from ${table}, generate_series(1, ${times}::int) n
    where ${where}`)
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
  const own = db.select({ id: product.id }).from(product).where(eq(product.ownerId, shopId))
  const rows = await db.select().from(product).where(eq(product.ownerId, shopId))
  const idsOf = (inSpaces: boolean) =>
    rows.flatMap(({ id, spaceId }) => (inSpaces === (spaceId !== '') ? id : []))
  const products = idsOf(false)
  await multiply(db, sku, inArray(sku.productId, products), ['id', 'productId'], times)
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
  await multiply(db, orderItem, ofOrders(orderItem.orderId), ['id', 'orderId', 'parcelId'], copies)
  await multiply(db, parcel, ofOrders(parcel.orderId), ['id', 'orderId'], copies)
  await multiply(db, share, ofOrders(share.ofId), ['id', 'ofId', 'parcelId'], copies)
  await multiply(db, entry, ofOrders(entry.ofId), ['id', 'transferId', 'ofId'], copies)
  await multiply(db, shopOrder, ofOrders(shopOrder.id), ['id'], copies)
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
  const day = dayOf(sql`${visit.time} - n * interval '4 minutes'`)
  await multiply(db, visit, eq(visit.shopId, shopId), ['visitorId'], copies, { day })
  await multiply(db, customer, eq(customer.shopId, shopId), ['buyerId'], copies)
  await multiply(db, follow, eq(follow.followedId, shopId), ['followerId'], copies)
  // Nobody follows a hundred thousand.
  const followed = Math.min(2000, copies)
  await multiply(db, follow, eq(follow.followerId, shopId), ['followedId'], followed)
  await multiply(db, shop, eq(shop.userId, buyerId), ['userId'], copies)
  await multiply(db, account, eq(account.id, buyerId), ['id', 'phone'], copies)

  const companies = db
    .select({ id: regionUser.companyId })
    .from(regionUser)
    .innerJoin(account, eq(account.phone, regionUser.phone))
    .where(and(eq(account.id, shopId), eq(regionUser.kind, 'administrator')))
  const dealers = and(inArray(regionUser.companyId, companies), eq(regionUser.kind, 'store'))
  await multiply(db, regionUser, dealers, ['id'], times)

  const grown = await own
  // All at once would take longer than a question may.
  for (let from = 0; from < grown.length; from += 5000)
    await refreshListings(db, grown.slice(from, from + 5000))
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
  await db.execute('vacuum analyze')
}
