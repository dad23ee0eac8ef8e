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
import { PgTimestamp } from 'drizzle-orm/pg-core'
import type { Db } from './db/connection'
import {
  account,
  balanceRecord,
  follow,
  mallItem,
  mallOrder,
  mallPackage,
  moneyOnWay,
  product,
  productCategory,
  shop,
  sku,
  stockMove,
  visit,
} from './db/schema'
import { refreshListings } from './domain/products/listings'
import { countUp } from './domain/storefront/figures'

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
  const products = (await own).map(({ id }) => id)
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

  const made = await db
    .select({ id: mallOrder.id })
    .from(mallOrder)
    .where(and(eq(mallOrder.sellerId, shopId), eq(mallOrder.status, '5')))
  const orders = made.map(({ id }) => id)
  await multiply(
    db,
    mallItem,
    inArray(mallItem.orderId, orders),
    ['id', 'orderId', 'packageId'],
    times * 5,
  )
  await multiply(
    db,
    mallPackage,
    inArray(mallPackage.orderId, orders),
    ['id', 'orderId'],
    times * 5,
  )
  await multiply(db, moneyOnWay, inArray(moneyOnWay.orderId, orders), ['id', 'orderId'], times * 5)
  await multiply(
    db,
    balanceRecord,
    inArray(balanceRecord.orderId, orders),
    ['id', 'orderId'],
    times * 5,
  )
  await multiply(db, mallOrder, inArray(mallOrder.id, orders), ['id'], times * 5)

  const dayOf = (time: SQL) => sql`to_char((${time}) at time zone 'Asia/Shanghai', 'YYYY-MM-DD')`
  const day = dayOf(sql`${visit.time} - n * interval '4 minutes'`)
  await multiply(db, visit, eq(visit.shopId, shopId), ['visitorId'], times * 5, { day })
  await multiply(db, follow, eq(follow.followedId, shopId), ['followerId'], times * 5)
  // Nobody follows a hundred thousand.
  const followed = Math.min(2000, times * 5)
  await multiply(db, follow, eq(follow.followerId, shopId), ['followedId'], followed)
  await multiply(db, shop, eq(shop.userId, buyerId), ['userId'], times * 5)
  await multiply(db, account, eq(account.id, buyerId), ['id', 'phone'], times * 5)

  await refreshListings(db, await own)
  const counted = (table: typeof visit | typeof follow, time: SQL, where: SQL) =>
    db
      .select({ day: sql<string>`${dayOf(time)}`, num: count() })
      .from(table as typeof visit)
      .where(where)
      .groupBy(sql`1`)
  const visits = await counted(visit, sql`${visit.time}`, eq(visit.shopId, shopId))
  const fans = await counted(follow, sql`${follow.createTime}`, eq(follow.followedId, shopId))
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
