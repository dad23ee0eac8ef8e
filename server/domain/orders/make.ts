import { and, eq, inArray, lt } from 'drizzle-orm'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, cartLine, mallItem, mallOrder, mallPackage, shop, sku } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { usualAddress } from '../addresses/addresses'
import { productsFor, type SeenProduct } from '../products/detail'
import { addUp } from './order'
import { sendTo } from './prepare'
import { takeStock, unpaidOf } from './stock'

export interface Wanted {
  productId: string
  skuId: string
  num: number
}

interface Through {
  staffId?: string
  expertId?: string
}

/** What one piece costs this buyer; a partner pays the partner's price for its own shop's goods. */
function pricesOf(
  { listed, content }: SeenProduct,
  variant: SeenProduct['variants'][number],
  buyerShop: string,
) {
  const regular = variant.paid ?? refuse(`${content.name} 暂不可购买`)
  const distributed = listed.ownerId !== content.ownerId
  const forItself = distributed && listed.ownerId === buyerShop
  // Of a buyer's own lower price, too, the supplier keeps what the partner would pay.
  const partnerPrice = Math.min(regular, variant.partnerPrice || regular)
  return forItself
    ? { regular, price: partnerPrice, rebate: 0 }
    : { regular, price: regular, rebate: distributed ? regular - partnerPrice : 0 }
}

/**
 * The buyer's own unpaid order of just these goods, where too few are left for another: who steps
 * back from the checkout and buys again isn't stopped by what the first try has taken.
 */
export async function heldOrder(db: Db, caller: Caller, wanted: Wanted[]) {
  const [line, ...more] = wanted
  if (!line || more.length) return undefined
  const [held] = await db
    .select({ id: mallOrder.id })
    .from(mallOrder)
    .innerJoin(mallItem, eq(mallItem.orderId, mallOrder.id))
    .innerJoin(sku, eq(sku.id, mallItem.skuId))
    .where(
      and(
        unpaidOf(caller.userId),
        eq(mallItem.productId, line.productId),
        eq(mallItem.skuId, line.skuId),
        eq(mallItem.num, line.num),
        lt(sku.stock, line.num),
        eq(db.$count(mallItem, eq(mallItem.orderId, mallOrder.id)), 1),
      ),
    )
  return held?.id
}

/**
 * Makes an unpaid order of goods of one shop. In the same transaction it takes the stock, so that
 * nothing is promised twice, and puts the buyer's default address on it.
 */
export async function makeOrder(db: Db, caller: Caller, wanted: Wanted[], through: Through = {}) {
  const lines = wanted.filter(({ num }) => num > 0)
  if (!lines.length) refuse('购买数量不能为0')
  const products = await productsFor(db, caller, [
    ...new Set(lines.map(({ productId }) => productId)),
  ])
  const orderId = newId()
  const packages = new Map<string, typeof mallPackage.$inferInsert>()
  const sellers = new Set<string>()
  const items = lines.map(({ productId, skuId, num }) => {
    const product = found(products.get(productId), '商品已下架')
    const { listed, content } = product
    const variant = found(
      product.variants.find(({ id }) => id === skuId),
      `${content.name} 的规格已变化，请重新选择`,
    )
    const { regular, price, rebate } = pricesOf(product, variant, caller.shopId)
    sellers.add(listed.ownerId)
    const pack = packages.get(content.ownerId) ?? {
      id: newId(),
      orderId,
      supplierId: content.ownerId,
      distributorId: listed.ownerId === content.ownerId ? '' : listed.ownerId,
      goods: 0,
      rebate: 0,
    }
    pack.goods += price * num
    pack.rebate! += rebate * num
    packages.set(content.ownerId, pack)
    return {
      id: newId(),
      orderId,
      packageId: pack.id,
      productId,
      sourceProductId: content.id,
      skuId,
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
      partnerPrice: variant.partnerPrice,
      rebate: rebate * num,
    }
  })
  if (sellers.size > 1) refuse('只能选择一家店铺购买')
  const [sellerId] = sellers as Set<string> & Iterable<string>
  await takeStock(db, items, orderId, caller.userId)

  const kind = [...packages.values()].some(({ distributorId }) => distributorId) ? '2' : '1'
  const [settled] = await db
    .select({ offline: shop.offline })
    .from(shop)
    .where(eq(shop.userId, sellerId!))
  await db.insert(mallOrder).values({
    id: orderId,
    buyerId: caller.userId,
    sellerId: sellerId!,
    staffId: await staffOf(db, sellerId!, through.staffId),
    expertId: await expertOf(db, caller, through.expertId),
    kind,
    // Goods of suppliers are paid in the app, or they and the partner would get nothing.
    paymentMethod: settled?.offline && kind === '1' ? '5' : '',
    goods: 0,
    total: 0,
    createTime: now(),
  })
  await db.insert(mallPackage).values([...packages.values()])
  await db.insert(mallItem).values(items)
  const order = await addUp(db, orderId)
  const usual = await usualAddress(db, caller.userId)
  if (usual) await sendTo(db, order, usual)
  return orderId
}

/** A purchase counts for a staff shop only where its company sells. */
async function staffOf(db: Db, sellerId: string, staffId = '') {
  if (!staffId) return ''
  const [row] = await db
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.id, staffId), eq(account.companyId, sellerId)))
  return row?.id ?? ''
}

/** Nobody makes a friend an expert by naming them. */
async function expertOf(db: Db, caller: Caller, expertId = '') {
  if (!expertId || expertId === caller.userId) return ''
  const [row] = await db
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.id, expertId), account.isExpert))
  return row?.id ?? ''
}

/** Orders lines of the caller's cart; the lines go with it, so that a repeat finds nothing to order. */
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
  const expertId = lines.find((line) => line.expertId)?.expertId
  return makeOrder(db, caller, lines, { ...through, expertId })
}
