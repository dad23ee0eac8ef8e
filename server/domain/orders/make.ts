import { and, eq, inArray, sql } from 'drizzle-orm'
import { commission, sellingPrice } from '@contract/rules/price'
import { readPriceType } from '@contract/rules/priceTypes'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { allWords } from '../../db/lists'
import { given, insertRows, into, prepared } from '../../db/prepared'
import { account, cartLine, orderItem, orderParcel, shop, shopOrder } from '../../db/schema'
import { newId } from '../../ids'
import { showOrder } from '../../notices'
import { found, refuse } from '../../refusal'
import { usualAddress } from '../addresses/addresses'
import { noteOrder } from '../people/customers'
import { listingWords } from '../products/listings'
import { productsFor, type SeenProduct } from '../products/detail'
import { freightTo } from './freight'
import { shopsOf, sumsOf } from './order'
import { isExpertOf, isStaffOfSeller } from './through'
import { payTrouble } from './payable'
import { receiverOf } from './prepare'
import { refuseHoarding, takeStock, unpaidOf } from './stock'

export interface Wanted {
  productId: string
  skuId: string
  num: number
  /** Where lines were brought, or sold, by different people. */
  expertId?: string
  staffId?: string
}

interface Through {
  staffId?: string
  expertId?: string
}

/** Prices of one piece for this buyer; in its own shop a partner pays the partner's price. */
function pricesOf(
  { listed, content, dealings }: SeenProduct,
  variant: SeenProduct['variants'][number],
  buyerShop: string,
) {
  const regular = variant.paid ?? refuse(`${content.name} 暂不可购买`)
  const distributed = listed.ownerId !== content.ownerId
  const forItself = distributed && listed.ownerId === buyerShop
  const type = readPriceType(content.priceType)
  const forAll = sellingPrice(variant, type) ?? regular
  // The supplier keeps the partner's price, also of a lower price that only this buyer has.
  const partnerPrice = Math.min(regular, forAll - commission(variant, type, dealings.rates))
  return forItself
    ? { regular, price: partnerPrice, rebate: 0 }
    : { regular, price: regular, rebate: distributed ? regular - partnerPrice : 0 }
}

/**
 * The buyer's own unpaid order of just these goods, where too few are left for another: who steps
 * back from the checkout and buys again isn't stopped by what the first try has taken.
 */
async function heldOrder(db: Db, caller: Caller, wanted: Wanted[]) {
  const [line, ...more] = wanted as [Wanted]
  if (more.length) return undefined
  const [held] = await db
    .select({ id: shopOrder.id })
    .from(shopOrder)
    .innerJoin(orderItem, eq(orderItem.orderId, shopOrder.id))
    .where(
      and(
        unpaidOf(caller.userId),
        eq(orderItem.productId, line.productId),
        eq(orderItem.skuId, line.skuId),
        eq(orderItem.num, line.num),
        eq(db.$count(orderItem, eq(orderItem.orderId, shopOrder.id)), 1),
      ),
    )
  return held?.id
}

const peopleWith = prepared((db) =>
  db
    .select({
      id: account.id,
      name: account.name,
      head: account.head,
      sysLevel: account.sysLevel,
      companyId: account.companyId,
      isExpert: account.isExpert,
      jumpShopId: account.jumpShopId,
      offline: shop.offline,
      expertPercent: shop.expertPercent,
    })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.id))
    .where(sql`${account.id} = any(${given('ids')})`),
)

/** The goods that somebody wants, at their prices; refuses goods of several shops. */
async function choose(db: Db, caller: Caller, wanted: Wanted[]) {
  const productIds = [...new Set(wanted.map(({ productId }) => productId))]
  const products = await productsFor(db, caller, productIds)
  const chosen = wanted.map(({ productId, skuId, num, expertId, staffId }) => {
    const product = found(products.get(productId), '商品已下架')
    const variant = found(
      product.variants.find(({ id }) => id === skuId),
      `${product.content.name} 的规格已变化，请重新选择`,
    )
    const through = { expertId, staffId }
    return { ...product, variant, num, ...through, ...pricesOf(product, variant, caller.shopId) }
  })
  const sellers = new Set(chosen.map(({ listed }) => listed.ownerId))
  if (sellers.size > 1) refuse('只能选择一家店铺购买')
  return chosen
}
type Chosen = Awaited<ReturnType<typeof choose>>[number]

/**
 * Makes an unpaid order of goods of one shop. In the same transaction it takes the stock, so that
 * nothing is promised twice. The buyer's usual address and the freight there stand on it from the
 * start: all is known before the first record is written.
 */
export async function makeOrder(db: Db, caller: Caller, wanted: Wanted[], through: Through = {}) {
  const lines = wanted.filter(({ num }) => num > 0)
  if (!lines.length) refuse('购买数量不能为0')
  const chosen = await choose(db, caller, lines)
  const tooFew = chosen.some(({ variant, num }) => variant.stock < num)
  const held = tooFew && (await heldOrder(db, caller, lines))
  if (held) return held

  const sellerId = chosen[0]!.listed.ownerId
  const supplierIds = [...new Set(chosen.map(({ content }) => content.ownerId))]
  const suppliers = supplierIds.map((supplierId) => {
    const theirs = chosen.filter(({ content }) => content.ownerId === supplierId)
    const goods = theirs.map(({ num, content: { weight } }) => ({ num, weight }))
    return { supplierId, theirs, goods }
  })
  const usual = await usualAddress(db, caller.userId)
  const freights = await freightTo(db, usual?.province, suppliers)
  const experts = chosen.map(({ expertId = through.expertId ?? '' }) => expertId)
  const staff = chosen.map(({ staffId = through.staffId ?? '' }) => staffId)
  const people = await peopleOf(db, caller, sellerId, supplierIds, staff, experts)
  const { buyer, seller } = people
  const credited = experts.map((id) => (people.isCredited(id) ? id : ''))
  const sellers = staff.map((id) => (people.isStaffHere(id) ? id : ''))
  /** Nothing stands on an item that is the same for the whole order. */
  const ofItem = (ids: string[], n: number) => (new Set(ids).size === 1 ? null : ids[n]!)
  const trouble = await payTrouble(db, caller, { sellerId, supplierIds, offline: seller.offline })
  if (trouble) refuse(trouble)

  const [orderId, createTime] = [newId(), now()]
  const parcels = suppliers.map(({ supplierId, theirs }) => ({
    id: newId(),
    orderId,
    supplierId,
    staffId: sellers.find(Boolean) ?? '',
    createTime,
    ...searchedBy([supplierId, sellerId], theirs),
    supplierName: people.nameOf(supplierId),
    distributorId: supplierId === sellerId ? '' : sellerId,
    distributorName: supplierId === sellerId ? '' : seller.name,
    goods: sum(theirs, ({ price, num }) => price * num),
    newPrice: null,
    coupon: 0,
    freight: freights.get(supplierId) ?? 0,
  }))
  // Everybody reads them in the order in which they were chosen.
  const items = chosen.map((one, n) => {
    const parcel = parcels.find(({ supplierId }) => supplierId === one.content.ownerId)!
    const credit = { expertId: ofItem(credited, n), staffId: ofItem(sellers, n) }
    return { ...itemOf(one), orderId, parcelId: parcel.id, ...credit }
  })
  const distributed = parcels.some(({ distributorId }) => distributorId)
  const order = {
    id: orderId,
    expertId: credited.find(Boolean) ?? '',
    expertPercent: seller.expertPercent,
    distributed,
    createTime,
    changeTime: createTime,
    buyerId: buyer.id,
    buyerName: buyer.name,
    buyerHead: buyer.head,
    sellerId,
    sellerName: seller.name,
    sellerHead: seller.head,
    offline: seller.offline && !distributed,
    ...sumsOf(parcels),
    ...(usual && receiverOf(usual)),
  }
  const variants = chosen.map(({ variant }) => variant)
  await refuseHoarding(db, caller.userId, variants)
  await takeStock(db, items, orderId, caller.userId)
  await insertRows(db, into(shopOrder, [order]), into(orderParcel, parcels), into(orderItem, items))
  await noteOrder(db, {
    side: 'mall',
    shopIds: shopsOf(order, parcels),
    buyerId: buyer.id,
    orderId,
  })
  for (const supplierId of supplierIds) await showOrder(db, supplierId)
  return orderId
}

/** Text and words by which these shops find a parcel among their orders. */
function searchedBy(shopIds: string[], chosen: Chosen[]) {
  const texts = new Set(chosen.flatMap(({ content: { name, code } }) => [name, code]))
  const words = [...texts].flatMap(allWords)
  const marked = shopIds.flatMap((shopId) => listingWords(shopId, words))
  return { text: [...texts].join('\n'), words: [...new Set(marked)] }
}

const itemOf = ({ listed, content, variant, num, regular, price, rebate }: Chosen) => ({
  id: newId(),
  productId: listed.id,
  sourceProductId: content.id,
  skuId: variant.id,
  image: content.images[0] ?? '',
  name: content.name,
  code: content.code,
  color: variant.color,
  size: variant.size,
  num,
  weight: content.weight,
  tagPrice: variant.tagPrice,
  regularPrice: regular,
  price,
  rebate: rebate * num,
})

/** Buyer and seller, and the staff and the experts who are credited with the purchase. */
async function peopleOf(
  db: Db,
  caller: Caller,
  sellerId: string,
  supplierIds: string[],
  staff: string[],
  experts: string[],
) {
  const ids = [caller.userId, sellerId, ...supplierIds, ...staff, ...experts]
  const rows = await peopleWith(db, { ids: [...new Set(ids)] })
  const person = (id: string) => rows.find((row) => row.id === id)
  const shops = [sellerId, ...supplierIds]
  const isCredited = (id: string) => id !== caller.userId && isExpertOf(person(id), shops)
  return {
    buyer: person(caller.userId)!,
    seller: person(sellerId)!,
    nameOf: (id: string) => person(id)?.name ?? '',
    isStaffHere: (id: string) => isStaffOfSeller(person(id), sellerId),
    isCredited,
  }
}

/**
 * Orders lines of the caller's cart, in the order in which they are named; the lines go with it, so that
 * a repeat finds nothing to order.
 */
export async function orderFromCart(
  db: Db,
  caller: Caller,
  chosen: { productId: string; skuId: string }[],
  through: Through,
) {
  if (!chosen.length) refuse('请选择要购买的商品')
  const lines = await db
    .delete(cartLine)
    .where(
      and(
        eq(cartLine.userId, caller.userId),
        // The same variant may lie there twice: from its supplier and from a partner.
        inArray(
          cartLine.productId,
          chosen.map(({ productId }) => productId),
        ),
        inArray(
          cartLine.skuId,
          chosen.map(({ skuId }) => skuId),
        ),
      ),
    )
    .returning()
  if (!lines.length) refuse('购物车已更新，请刷新后重试')
  const placeOf = (line: Wanted) =>
    chosen.findIndex(({ productId, skuId }) => productId === line.productId && skuId === line.skuId)
  lines.sort((a, b) => placeOf(a) - placeOf(b))
  return makeOrder(db, caller, lines, through)
}
