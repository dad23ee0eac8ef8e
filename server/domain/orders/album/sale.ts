/*
 * Prices the sizes that somebody wants and makes an unpaid album order of them. `offeredPosts`
 * settles the seller, the prices and whether there is enough, and the list it returns is what the
 * rest works on: `goodsCents`, `freightOf` and `totalsOf` for the amounts, `soldByColour` for
 * display, and `makeSale` for the order itself. The stock check in `offeredPosts` changes nothing;
 * stock is taken only in `makeSale`. Amounts are cents until `yuan` makes text of them.
 */
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { now } from '../../../clock'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { insertRows, into } from '../../../db/prepared'
import { orderItem, orderParcel, shopOrder } from '../../../db/schema'
import { newId } from '../../../ids'
import { found, refuse } from '../../../refusal'
import { coverOf, nameOf, postsFor, type SeenPost } from '../../album/posts'
import { paidOf } from '../../album/seen'
import { beyondStock, linesOfSize, skusOfPosts, type Sku } from '../../album/spec'
import { countUp } from '../../figures'
import { noteOrder } from '../../people/customers'
import { freightFromOwner } from '../freight'
import { type Order, type Parcel } from '../order'
import { takeStock } from '../stock'
import { noteWords } from './search'

/** Sizes and packs of posts. */
export interface WantedPost {
  postId: string
  skuId: string
  num: number
}

export interface SoldPost {
  seen: SeenPost
  sku: Sku
  /**
   * Counts sizes or packs, not pieces: 2 of a pack of 5 are 10 pieces.
   */
  num: number
  /** Of one piece. */
  price: number
}

/** The posts that somebody wants, at today's prices for them; refuses posts of several albums. */
export async function offeredPosts(db: Db, viewer: Caller, wanted: WantedPost[]) {
  // A post wanted in several sizes is read only once.
  const ids = [...new Set(wanted.map(({ postId }) => postId))]
  const [posts, skus] = [await postsFor(db, viewer, ids), await skusOfPosts(db, ids)]
  const sold = wanted.map(({ postId, skuId, num }): SoldPost => {
    // One post that can't be found for this viewer refuses the whole request, not just its line.
    const seen = found(posts.get(postId), '有商品已下架，请重新选择')
    const sku = found(
      skus.find(({ id }) => id === skuId),
      `${nameOf(seen.post)} 的规格已变化，请重新选择`,
    )
    // Only a missing price is refused below; a price of 0 passes, as `??` lets it through.
    const price = paidOf(linesOfSize(seen, sku))
    return {
      seen,
      sku,
      num,
      price: price ?? refuse(`${nameOf(seen.post)} 价格未对您开放，暂不能购买`),
    }
  })
  if (new Set(sold.map(({ seen }) => seen.post.ownerId)).size > 1) refuse('不可一次下单多家店铺')
  // Nothing wanted means no first line, so an empty request ends here.
  const sellerId = sold[0]?.seen.post.ownerId ?? refuse('请选择要购买的商品')
  const beyond = await beyondStock(db, sellerId)
  // A seller who sells beyond stock is never short. Otherwise the first line that asks for too
  // much is the one named in the refusal.
  const short = sold.find(({ sku, num }) => !beyond && num > sku.stock)
  if (short) refuse(shortOf(short, short.sku.stock))
  return { sellerId, beyond, sold }
}

/**
 * Stock can be below 0 where more was sold than there was; the buyer is then told 0.
 */
const shortOf = ({ seen, sku }: SoldPost, left: number) =>
  `${nameOf(seen.post)} ${sku.color} ${sku.size} 库存不足，仅剩${Math.max(0, left)}件`

/**
 * The price is that of one piece, so 2 packs of 5 at 990 come to 990 * 2 * 5 = 9900.
 */
export const goodsCents = (sold: SoldPost[]) =>
  sum(sold, (one) => one.price * one.num * one.sku.sizeTotal)

/** 0 before the province is known. */
export async function freightOf(
  db: Db,
  sellerId: string,
  sold: SoldPost[],
  provinceId: string | undefined,
) {
  const goods = sold.map(({ seen, sku, num }) => ({
    num,
    pieces: sku.sizeTotal,
    weight: seen.post.weight,
  }))
  return (await freightFromOwner(db, sellerId, provinceId, goods)) ?? 0
}

interface Sale {
  sold: SoldPost[]
  /** Without an id: a customer who has no account. */
  buyer: { id: string; name: string; head: string }
  seller: { id: string; name: string; head: string }
  /** Sells what isn't there yet. */
  beyond: boolean
  freight: number
  /**
   * Spread over the derived fields at the end, so whatever stands here wins. `total` is reckoned
   * before that from the goods and `freight`; whoever overrides an amount here has to give the
   * matching total too.
   */
  order: Partial<Order>
  parcel?: Partial<Parcel>
}

/** Makes an unpaid order of posts, and takes their stock in the same transaction. */
export async function makeSale(db: Db, { sold, buyer, seller, beyond, freight, ...more }: Sale) {
  // The ids are made up front because the items name both the order and the parcel before any row
  // is written.
  const [orderId, parcelId, createTime] = [newId(), newId(), now()]
  const side = 'album' as const
  const goods = goodsCents(sold)
  // Name, image, code, colour and weight are copied from the post, so the order keeps them when
  // the post is changed later.
  const items = sold.map(({ seen, sku, num, price }) => ({
    id: newId(),
    orderId,
    parcelId,
    skuId: sku.id,
    num,
    pieces: sku.sizeTotal,
    price,
    productId: seen.post.id,
    sourceProductId: seen.post.id,
    regularPrice: price,
    image: coverOf(seen.post),
    name: nameOf(seen.post),
    code: seen.post.code,
    color: sku.color,
    size: sku.size,
    weight: seen.post.weight,
  }))
  // Comes before the rows are written, so a refusal leaves no order behind. No transaction is
  // opened here: `db` has to be one already, or stock could be taken without an order.
  await takeStock(db, items, orderId, buyer.id, beyond)
  const order = {
    id: orderId,
    side,
    createTime,
    changeTime: createTime,
    goods,
    freight,
    total: goods + freight,
    buyerId: buyer.id,
    buyerName: buyer.name,
    buyerHead: buyer.head,
    sellerId: seller.id,
    sellerName: seller.name,
    sellerHead: seller.head,
    ...more.order,
  }
  // The order has this one parcel, which therefore carries all of its goods and freight.
  const parcel = {
    id: parcelId,
    orderId,
    side,
    createTime,
    goods,
    freight,
    supplierId: seller.id,
    supplierName: seller.name,
    ...more.parcel,
  }
  await insertRows(
    db,
    into(shopOrder, [order]),
    into(orderParcel, [parcel]),
    into(orderItem, items),
  )
  // Reads the order and its items back from the tables, so it has to follow the insert.
  await noteWords(db, orderId)
  await countUp(db, [{ shopId: seller.id, albumOrders: 1 }])
  // A customer without an account has an empty id and isn't noted among the seller's customers.
  if (buyer.id) await noteOrder(db, { side, shopIds: [seller.id], buyerId: buyer.id, orderId })
  return orderId
}

/** Sold sizes under their colours, in the order in which they were chosen. */
export function soldByColour(sold: SoldPost[]) {
  const colours = new Map<string, SoldPost[]>()
  for (const one of sold) {
    const key = JSON.stringify([one.seen.post.id, one.sku.color])
    // The group keeps its place in the Map when a size is added, so a colour stays where it was
    // first chosen.
    colours.set(key, [...(colours.get(key) ?? []), one])
  }
  return [...colours.values()].map((sizes) => {
    // A group is created with its first size and is never empty. That size gives the price shown
    // for the colour; where sizes differ, each has its own in `list`.
    const [{ seen, ...first }] = sizes as [SoldPost]
    return {
      productId: seen.post.id,
      mainImage: coverOf(seen.post),
      productName: nameOf(seen.post),
      productCode: seen.post.code,
      color: first.sku.color,
      price: yuan(first.price),
      num: sum(sizes, ({ num }) => num),
      list: sizes.map(({ sku, num, price }) => ({
        color: sku.color,
        size: sku.size,
        sizeType: sku.sizeType,
        onePrice: yuan(price),
        sizeTotal: sku.sizeTotal,
        num,
      })),
    }
  })
}

/**
 * Goods of 19800 and a freight of 1000 give '198', '10' and '208'. The sum is made in cents,
 * before anything becomes text.
 */
export const totalsOf = (sold: SoldPost[], freight: number) => ({
  goodsNum: sum(sold, ({ num }) => num),
  goodsAmount: yuan(goodsCents(sold)),
  freight: yuan(freight),
  orderTotalAmount: yuan(goodsCents(sold) + freight),
})
