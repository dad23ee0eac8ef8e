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
} from '@contract/rules/price'
import { priceTypes, readPriceType, type PriceType } from '@contract/rules/priceTypes'
import { audiences, shelfStates } from '@contract/rules/shelf'
import { spaceKinds } from '@contract/rules/space'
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
import { refuse } from '../../refusal'
import { employerOf } from '../people/belonging'
import { dealingsWith, type Dealings } from '../people/dealings'
import { daysAgo } from '../figures'

/** A product counts as new on the day of its coming and the seven after it. */
export const newSince = () => momentOf(daysAgo(7))

/** The row in a shop's list, and the product whose texts, prices and stock it shows. */
export const listedProduct = aliasedTable(product, 'listed')
export const contentProduct = aliasedTable(product, 'content')
export const isContent = eq(
  contentProduct.id,
  sql`coalesce(nullif(${listedProduct.sourceProductId}, ''), ${listedProduct.id})`,
)

/** Whose products the front of an account shows, as `accountOf` says it by `frontId`. */
export const seller = sql`case
  when ${employerOf()} is not null then ${employerOf()}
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

/** Stands in lists: neither off the shelf nor in spaces alone. */
export const isInLists = (row: { state: AnyPgColumn }) => gt(row.state, shelfStates.off)

export const isOnShelf = (row: typeof listedProduct | typeof contentProduct) =>
  and(isNull(row.deletedTime), isInLists(row))

/** The code stands in the query's text, because only then the index of its kind serves. */
export const hasPriceType = (column: AnyPgColumn, type: PriceType) =>
  sql`${column} = ${sql.raw(`'${priceTypes[type]}'`)}`

/**
 * True where a viewer may enter a space: the one answer for itself, its goods and whatever was shared of
 * them. Asks for `userId` and `shopId` of the caller.
 */
export const mayEnter = (spaceId: AnyPgColumn | Placeholder) => sql`exists (
  select 1 from ${space} left join ${spaceGuest}
    on ${spaceGuest.spaceId} = ${space.id} and ${spaceGuest.userId} = ${given('userId')}
  where ${space.id} = ${spaceId} and (${space.ownerId} = ${given('shopId')}
    or ${spaceGuest.black} is not true
      and (${space.jurisdiction} = '0' or ${space.jurisdiction} = '2' and ${spaceGuest.passed})))`

/** Asks the question of a space, which may be a new one, of somebody who hasn't answered it. */
export async function askAtDoor(db: Db, { userId }: Caller, spaceId: string) {
  const isGuest = and(eq(spaceGuest.spaceId, space.id), eq(spaceGuest.userId, userId))
  const [door] = await db
    .select({ space, guest: spaceGuest })
    .from(space)
    .leftJoin(spaceGuest, isGuest)
    .where(and(eq(space.id, spaceId), eq(space.jurisdiction, spaceKinds.guarded)))
  if (!door || door.guest?.black || door.guest?.passed) return
  const { name, question, ownerId } = door.space
  refuse(`请先回答相册“${name}”的问题：${question}`, { asksQuestion: ownerId })
}

/**
 * True where a viewer may see a product of these owners. Asks for `userId` and `shopId` of the caller.
 * Strangers see what is public; whom it is kept from gains nothing by signing out.
 */
export const mayBeSeen = (
  row: Record<'jurisdiction' | 'people', AnyPgColumn>,
  ...owners: AnyPgColumn[]
) => {
  const named = sql`${row.people} ? ${given('userId')}`
  return or(
    eq(row.jurisdiction, audiences.everybody),
    ...owners.map((owner) => eq(owner, given('shopId'))),
    and(eq(row.jurisdiction, audiences.some), named),
    and(eq(row.jurisdiction, audiences.others), sql`${given('userId')} <> '' and not ${named}`),
  )
}

/** The caller's shop has taken a product over: as a partner, or as a copy. */
export const isTaken = (id: AnyPgColumn) => {
  const taken = aliasedTable(product, 'taken')
  const by = (source: typeof taken.sourceProductId | typeof taken.copiedProductId) =>
    sql`exists (select 1 from ${product} ${taken} where ${and(
      eq(source, id),
      // In the query's text, because only then the index of such rows serves.
      sql`${source} <> '' and ${taken.state} <> ''`,
      eq(taken.ownerId, given('shopId')),
      eq(taken.spaceId, ''),
      isNull(taken.deletedTime),
    )})`
  return sql`(${by(taken.sourceProductId)} or ${by(taken.copiedProductId)})`
}

type Product = typeof product.$inferSelect

/** Prices as a viewer sees them. A hidden one never leaves the server. */
export function pricesSeen(
  prices: MallPrices,
  goods: {
    listed: Pick<Product, 'ownerId' | 'hide'>
    content: Pick<Product, 'ownerId' | 'hide' | 'priceType'>
  },
  caller: Caller,
  { insider, tenths, expertPercent, rates }: Dealings,
) {
  const [lister, supplier] = [goods.listed.ownerId, goods.content.ownerId]
  const isOwners = [lister, supplier].includes(caller.shopId)
  const hides = lister === supplier ? goods.listed.hide : goods.content.hide
  const hidden = hides && !isOwners && !insider
  const type = readPriceType(goods.content.priceType)
  const seen = (cents: number | null | undefined) => (hidden ? '' : yuan(cents || undefined))
  const lower = isOwners ? undefined : lowerPrice(prices, type, tenths)
  const selling = sellingPrice(prices, type)
  /** An expert gets a part of what the shop above gets: all that is paid, or a partner's commission. */
  function earned() {
    const partners = commission(prices, type, rates)
    if (caller.kind !== 'expert') return partners
    if (lister !== caller.frontId) return 0
    const paid = selling ?? 0
    return expertReward(paid, expertPercent, lister === supplier ? paid : partners)
  }
  function commissionSeen() {
    if (hidden) return ''
    return caller.kind === 'buyer' ? '0' : yuan(earned())
  }
  return {
    isHide: hidden ? '1' : '0',
    tagPrice: seen(prices.tagPrice),
    marketPrice: seen(prices.marketPrice || prices.tagPrice),
    price: seen(selling),
    distributionPrice: seen(selling),
    lowerPrice: seen(lower),
    /** One piece costs this viewer so much; undefined: it isn't for sale to them. */
    paid: hidden ? undefined : (lower ?? selling),
    /** The viewer would earn this on one piece; who only buys earns nothing. */
    commission: commissionSeen(),
  }
}

/**
 * Pieces of a product that went into orders and didn't come back, as a shop may know them: all to its
 * supplier, from whichever side of the shop, and to anybody else those that were sold in their own shop.
 */
export const piecesOrdered = (shopId: AnyPgColumn | Placeholder, which = sql``) =>
  sql<number>`(select coalesce(-sum(${stockMove.delta}), 0)::int from ${stockMove}
    where ${eq(stockMove.productId, contentProduct.id)} and ${stockMove.orderId} <> ''
      and (${contentProduct.ownerId} = ${shopId} or exists (select from ${shopOrder}
        where ${eq(shopOrder.id, stockMove.orderId)} and ${shopOrder.sellerId} = ${shopId})) ${which})`

/** Pieces ordered, without those that somebody still has to pay for. */
export const piecesSold = (shopId: AnyPgColumn | Placeholder) =>
  piecesOrdered(
    shopId,
    sql`and not exists (select from ${shopOrder} where ${eq(shopOrder.id, stockMove.orderId)}
      and ${isOneOf(shopOrder.status, statesIn(orderStages, 'unpaid'))})`,
  )

const rowsOf = prepared((db, shape: 'plain' | 'counted') => {
  const counted = (number: SQL<number>) => (shape === 'counted' ? number : sql<number>`0`)
  return db
    .select({
      listed: {
        id: listedProduct.id,
        ownerId: listedProduct.ownerId,
        state: listedProduct.state,
        hide: listedProduct.hide,
        createTime: listedProduct.createTime,
      },
      content: {
        id: contentProduct.id,
        ownerId: contentProduct.ownerId,
        sourceUserId: contentProduct.sourceUserId,
        name: contentProduct.name,
        code: contentProduct.code,
        content: contentProduct.content,
        images: contentProduct.images,
        video: contentProduct.video,
        hide: contentProduct.hide,
        priceType: contentProduct.priceType,
        tagPrice: contentProduct.tagPrice,
        marketPrice: contentProduct.marketPrice,
        price: contentProduct.price,
        partnerPrice: contentProduct.partnerPrice,
      },
      head: account.head,
      name: account.name,
      liked: favourite.targetId,
      taken: sql<boolean>`${isTaken(contentProduct.id)}`,
      stock: counted(sql`(select coalesce(sum(${sku.stock}), 0)::int from ${sku}
        where ${eq(sku.productId, contentProduct.id)})`),
      sold: counted(piecesSold(given('shopId'))),
    })
    .from(listedProduct)
    .innerJoin(contentProduct, isContent)
    .leftJoin(account, eq(account.id, contentProduct.sourceUserId))
    .leftJoin(
      favourite,
      and(eq(favourite.userId, given('userId')), eq(favourite.targetId, listedProduct.id)),
    )
    .where(sql`${listedProduct.id} = any(${given('ids')})`)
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
