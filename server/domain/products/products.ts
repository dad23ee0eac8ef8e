import { aliasedTable, and, eq, gt, isNull, or, sql, type Placeholder, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { MallProduct } from '@contract/families/shoppingMall/records'
import { yuan } from '@contract/rules/money'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import {
  commission,
  expertReward,
  lowerPrice,
  sellingPrice,
  type MallPrices,
  type PriceType,
} from '@contract/rules/price'
import { momentOf, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import {
  account,
  favourite,
  product,
  shopOrder,
  sku,
  space,
  spaceGuest,
  stockMove,
} from '../../db/schema'
import { dealingsWith, type Dealings } from '../people/dealings'
import { daysAgo } from '../figures'

/** A product counts as new on the day of its coming and the seven after it. */
export const newSince = () => momentOf(daysAgo(7))

/** The row in a shop's list, and the product whose texts, prices and stock it shows. */
export const listed = aliasedTable(product, 'listed')
export const content = aliasedTable(product, 'content')
export const isContent = eq(
  content.id,
  sql`coalesce(nullif(${listed.sourceProductId}, ''), ${listed.id})`,
)

/** Whose products the front of an account shows, as `accountOf` says it by `frontId`. */
export const seller = sql`case
  when ${account.sysLevel} = '88' then coalesce(nullif(${account.companyId}, ''), ${account.id})
  when ${account.isExpert} then coalesce(nullif(${account.jumpShopId}, ''), ${account.id})
  else ${account.id} end`

export const sellerOf = (shopId: string | Placeholder) =>
  sql`(select ${seller} from ${account} where ${account.id} = ${shopId})`

const sellerWith = prepared((db) =>
  db
    .select({ id: sql<string>`${seller}` })
    .from(account)
    .where(eq(account.id, given('shopId'))),
)
export const shopShownBy = async (db: Db, shopId: string) =>
  (await sellerWith(db, { shopId }))[0]?.id ?? ''

export const isOnShelf = (row: typeof listed | typeof content) =>
  and(isNull(row.deletedTime), gt(row.state, '0'))

/**
 * Whether a viewer may enter a space: the one answer for itself, its goods and whatever was shared of
 * them. Asks for `userId` and `shopId` of the caller.
 */
export const mayEnter = (spaceId: AnyPgColumn | Placeholder) => sql`exists (
  select 1 from ${space} left join ${spaceGuest}
    on ${spaceGuest.spaceId} = ${space.id} and ${spaceGuest.userId} = ${given('userId')}
  where ${space.id} = ${spaceId} and (${space.ownerId} = ${given('shopId')}
    or ${spaceGuest.black} is not true
      and (${space.jurisdiction} = '0' or ${space.jurisdiction} = '2' and ${spaceGuest.passed})))`

/**
 * Whether a viewer may see a product of these owners. Asks for `userId` and `shopId` of the caller.
 */
export const mayBeSeen = (
  row: Record<'jurisdiction' | 'people', AnyPgColumn>,
  ...owners: AnyPgColumn[]
) => {
  const named = sql`${row.people} ? ${given('userId')}`
  return or(
    eq(row.jurisdiction, '0'),
    ...owners.map((owner) => eq(owner, given('shopId'))),
    and(eq(row.jurisdiction, '2'), named),
    and(eq(row.jurisdiction, '3'), sql`not ${named}`),
  )
}

/** Whether the caller's shop has taken a product over: as a partner, or as a copy. */
export const isTaken = (id: AnyPgColumn) => {
  const taken = aliasedTable(product, 'taken')
  const by = (source: typeof taken.sourceProductId | typeof taken.copiedProductId) =>
    sql`exists (select 1 from ${product} "taken" where ${and(
      eq(source, id),
      // It stands in the text, because only then its own index serves.
      sql`${source} <> ''`,
      eq(taken.ownerId, given('shopId')),
      eq(taken.spaceId, ''),
      isNull(taken.deletedTime),
    )})`
  return sql`(${by(taken.sourceProductId)} or ${by(taken.copiedProductId)})`
}

type Product = typeof product.$inferSelect

/** What a viewer sees of prices. A hidden one never leaves the server. */
export function pricesSeen(
  prices: MallPrices,
  {
    listed,
    content,
  }: {
    listed: Pick<Product, 'ownerId' | 'hide'>
    content: Pick<Product, 'ownerId' | 'hide' | 'priceType'>
  },
  caller: Caller,
  { insider, tenths, expertPercent }: Dealings,
) {
  const own = caller.shopId === listed.ownerId || caller.shopId === content.ownerId
  const hides = listed.ownerId === content.ownerId ? listed.hide : content.hide
  const hidden = hides && !own && !insider
  const type = Number(content.priceType) as PriceType
  const seen = (cents: number | null | undefined) => (hidden ? '' : yuan(cents || undefined))
  const lower = own ? undefined : lowerPrice(prices, type, tenths)
  /** Experts have a part of what their shop has, a partner's of the commission. */
  const earned = () => {
    const partners = commission(prices, type)
    if (caller.kind !== 'expert') return partners
    if (listed.ownerId !== caller.frontId) return 0
    const paid = sellingPrice(prices, type) ?? 0
    return expertReward(paid, expertPercent, listed.ownerId === content.ownerId ? paid : partners)
  }
  const selling = sellingPrice(prices, type)
  return {
    isHide: hidden ? '1' : '0',
    tagPrice: seen(prices.tagPrice),
    marketPrice: seen(prices.marketPrice || prices.tagPrice),
    price: seen(selling),
    distributionPrice: seen(selling),
    lowerPrice: seen(lower),
    /** What one piece costs this viewer; undefined: it isn't for sale to them. */
    paid: hidden ? undefined : (lower ?? selling),
    /** What the viewer would earn on one piece; who only buys earns nothing. */
    commission: hidden ? '' : caller.kind === 'buyer' ? '0' : yuan(earned()),
  }
}

/** Pieces of a product that went into orders and didn't come back, from whichever side of the shop. */
export const piecesOrdered = (productId: AnyPgColumn, which = sql``) =>
  sql<number>`(select coalesce(-sum(${stockMove.delta}), 0)::int from ${stockMove}
    where ${eq(stockMove.productId, productId)} and ${stockMove.orderId} <> '' ${which})`

/** Those of them that nobody still has to pay for. */
export const piecesSold = (productId: AnyPgColumn) =>
  piecesOrdered(
    productId,
    sql`and not exists (select from ${shopOrder} where ${eq(shopOrder.id, stockMove.orderId)}
      and ${isOneOf(shopOrder.status, statesIn(orderStages, 'unpaid'))})`,
  )

const rowsOf = prepared((db, shape: 'plain' | 'counted') => {
  const counted = (number: SQL<number>) => (shape === 'counted' ? number : sql<number>`0`)
  return db
    .select({
      listed: {
        id: listed.id,
        ownerId: listed.ownerId,
        state: listed.state,
        hide: listed.hide,
        createTime: listed.createTime,
      },
      content: {
        id: content.id,
        ownerId: content.ownerId,
        sourceUserId: content.sourceUserId,
        name: content.name,
        code: content.code,
        content: content.content,
        images: content.images,
        video: content.video,
        hide: content.hide,
        priceType: content.priceType,
        tagPrice: content.tagPrice,
        marketPrice: content.marketPrice,
        price: content.price,
        partnerPrice: content.partnerPrice,
      },
      head: account.head,
      name: account.name,
      liked: favourite.targetId,
      taken: sql<boolean>`${isTaken(content.id)}`,
      stock: counted(sql`(select coalesce(sum(${sku.stock}), 0)::int from ${sku}
        where ${eq(sku.productId, content.id)})`),
      sold: counted(piecesSold(content.id)),
    })
    .from(listed)
    .innerJoin(content, isContent)
    .leftJoin(account, eq(account.id, content.sourceUserId))
    .leftJoin(
      favourite,
      and(eq(favourite.userId, given('userId')), eq(favourite.targetId, listed.id)),
    )
    .where(sql`${listed.id} = any(${given('ids')})`)
})

/** Products as rows of a list, in the order of their ids. */
export async function productRows(
  db: Db,
  caller: Caller,
  ids: string[],
  counted = false,
): Promise<MallProduct[]> {
  if (ids.length === 0) return []
  const rows = await rowsOf(db, { ...caller, ids }, counted ? 'counted' : 'plain')
  const dealings = await dealingsWith(
    db,
    caller,
    rows.map((row) => row.content.ownerId),
  )
  const place = new Map(ids.map((id, index) => [id, index]))
  return rows
    .toSorted((a, b) => place.get(a.listed.id)! - place.get(b.listed.id)!)
    .map((row) => {
      const { listed, content } = row
      const { paid, ...prices } = pricesSeen(content, row, caller, dealings(content.ownerId))
      return {
        shopProductId: listed.id,
        productName: content.name,
        productCode: content.code,
        content: content.content,
        mainImage: content.images[0] ?? '',
        images: content.images,
        albumType: content.video ? '1' : '0',
        state: listed.state,
        priceType: content.priceType,
        ...prices,
        isLike: row.liked ? '1' : '0',
        isSync: row.taken ? '1' : '',
        head: row.head ?? '',
        name: row.name ?? '',
        shopName: row.name ?? '',
        sourceUserId: content.sourceUserId,
        stock: row.stock,
        salesNum: row.sold,
        createTime: timeText(listed.createTime),
      }
    })
}
