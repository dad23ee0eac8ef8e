import { and, eq, inArray, sql } from 'drizzle-orm'
import { albumStates, albumSteps, isOwed } from '@contract/rules/albumOrder'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { isIn, statesIn } from '@contract/rules/orderStages'
import { sum } from '@contract/rules/sum'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { isOneOf, madeBetween, type Days } from '../../../db/lists'
import { orderItem, orderParcel, shopOrder } from '../../../db/schema'
import { found, refuse } from '../../../refusal'
import { lockedPerson } from '../../accounts/accounts'
import { onErase } from '../../accounts/leaving'
import { addressOf } from '../../addresses/addresses'
import { namesOfRegion, streetIn } from '../../addresses/regions'
import { beyondStock } from '../../album/spec'
import { ShortWallet } from '../../wallet/shares'
import { cancelByBuyer } from '../end'
import { freightFromOwner } from '../freight'
import {
  checkOrder,
  checkSeen,
  followParcels,
  isOpenTo,
  itemsOf,
  lockedOrder,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  stepParcels,
  tellBuyer,
} from '../order'
import { receiverOf, tellNewTotal } from '../prepare'
import { endParcels } from '../refund'
import { piecesOut, returnStock, takeStock } from '../stock'
import { waitLonger } from '../timeToSend'
import { noteWords } from './search'

/** The album is its account's own, also that of staff: what is sold there isn't their company's. */
export const inOwnAlbum = (caller: Caller): Caller => ({ ...caller, shopId: caller.userId })

async function ofSeller(db: Db, caller: Caller, orderId: string) {
  const { order, parcels } = await orderOfSupplier(db, inOwnAlbum(caller), orderId)
  const [parcel] = parcels
  return order.side === 'album' && parcel ? { order, parcel } : refuse('订单不存在')
}

/** A step that changes nothing but the state. */
export async function stepSale(
  db: Db,
  caller: Caller,
  orderId: string,
  name: 'suspend' | 'recover',
) {
  const { order, parcel } = await ofSeller(db, caller, orderId)
  await stepParcels(db, order, [parcel], name)
  await followParcels(db, order)
}

/**
 * Either side ends an order, or takes one that is over out of the way: then nothing else moves, and what
 * the buyer does so is no business of the seller's. Goods that left unpaid are in stock again only if they
 * came back.
 */
export async function closeAlbumOrder(
  db: Db,
  caller: Caller,
  orderId: string,
  goodsBack: boolean,
  seen?: string,
) {
  const order = await lockedOrder(db, orderId)
  const parcels = await parcelsOf(db, orderId)
  const bought = order.buyerId === caller.userId
  if (order.side !== 'album' || !(bought || order.sellerId === caller.userId)) refuse('订单不存在')
  checkSeen(order.status, seen, albumStates)
  const owed = parcels.some(({ state, deliveryTime }) => isOwed(state, deliveryTime))
  if (owed && order.sellerId !== caller.userId) refuse('商品已发出，请联系卖家关闭订单')
  if (bought && isOpenTo(order, 'putAway')) {
    await db.update(shopOrder).set({ hiddenForBuyer: true }).where(eq(shopOrder.id, orderId))
    return
  }
  if (bought) {
    // What a seller has noted as paid on a bill is the seller's.
    if (!(order.offline && order.byBuyer)) checkOrder(order, 'closeByBuyer')
    return cancelByBuyer(db, order)
  }
  const [parcel] = parcels
  if (!isIn(order.status, 'unpaid')) {
    // Whoever clears away what is over has nothing to tell.
    await stepParcels(db, order, parcels, 'closeBySeller')
    return followParcels(db, order)
  }
  await endParcels(db, order, parcels, { by: 'seller', goodsBack: goodsBack || !owed })
  await tellBuyer(db, order, parcel!, '商家已关闭订单')
}

/** Buyers of an earlier version closed what they had received for its seller as well. */
export const reopenSales = (db: Db) =>
  db.execute(sql`
    with sold as (
      update ${orderParcel} set state = 'done', close_time = null
      where side = 'album' and state = 'closed' and receiving_time is not null returning order_id
    )
    update ${shopOrder} set status = 'done', hidden_for_buyer = true
    from sold where id = sold.order_id`)

/** Gives all back before anything was sent. False: the seller's balance is short, nothing changed. */
export async function refundSale(db: Db, caller: Caller, orderId: string) {
  const { order, parcel } = await ofSeller(db, caller, orderId)
  checkOrder(order, 'refund')
  try {
    const [ended] = await endParcels(db, order, [parcel], { by: 'seller' })
    const title = order.offline ? '商家已退款' : `商家已退款，${ended!.said}`
    await tellBuyer(db, order, parcel, title)
  } catch (error) {
    if (error instanceof ShortWallet) return false
    throw error
  }
  return true
}

interface OrderedSize {
  productId: string
  color: string
  size: string
  sizeType?: string
}

/** More or fewer of one size; none takes it off. */
export async function changeQuantity(
  db: Db,
  caller: Caller,
  orderId: string,
  { productId, color, size, sizeType }: OrderedSize,
  { num, goodsBack }: { num: number; goodsBack: boolean },
) {
  const { order, parcel } = await ofSeller(db, caller, orderId)
  const items = await itemsOf(db, orderId)
  const changed = found(
    items.find(
      (item) =>
        item.productId === productId &&
        item.color === color &&
        item.size === size &&
        (!sizeType || (sizeType === '2') === item.pieces > 1),
    ),
    '商品已变化，请刷新后重试',
  )
  const left = items
    .map((item) => (item === changed ? { ...item, num } : item))
    .filter((item) => item.num)
  if (!left.length) refuse('订单至少保留一件商品，可直接关闭订单')
  const goods = sum(left, (item) => item.price * item.num * item.pieces)
  const freight = parcel.freightFixed
    ? undefined
    : await freightFromOwner(db, parcel.supplierId, order.provinceId, left)
  await stepParcels(db, order, [parcel], 'changePrice', {
    goods,
    freight: freight ?? parcel.freight,
  })
  const owed = isOwed(parcel.state, parcel.deliveryTime)
  if (num > changed.num) {
    // Pieces that left may have been taken off the bill without coming back.
    const out = owed ? await piecesOut(db, changed) : 0
    const more = Math.max(0, num - Math.max(out, changed.num))
    // A bill may tell of goods that left long ago.
    const beyond = !order.byBuyer || (await beyondStock(db, parcel.supplierId))
    await takeStock(db, [{ ...changed, num: more }], orderId, order.buyerId, beyond)
  } else if (goodsBack || !owed)
    await returnStock(db, [{ ...changed, num: changed.num - num }], orderId)
  const row = eq(orderItem.id, changed.id)
  await (num ? db.update(orderItem).set({ num }).where(row) : db.delete(orderItem).where(row))
  if (!num) await noteWords(db, orderId)
  await followParcels(db, order)
  await tellNewTotal(db, order, parcel)
}

interface Delivery {
  shipperName: string
  shipperPhone: string
  receivingName: string
  receivingPhone: string
  receivingAddress: string
  /** The street alone. */
  address: string
  provinceId: string
  cityId: string
  regionId: string
  freight?: number
}

/** The freight is part of the price: once that is paid it stays. */
export async function changeDelivery(
  db: Db,
  caller: Caller,
  orderId: string,
  { address, freight = 0, ...to }: Delivery,
) {
  const { order, parcel } = await ofSeller(db, caller, orderId)
  const charged = freight !== parcel.freight
  const isPriced = isOpenTo(order, 'changePrice')
  if (charged && !isPriced) refuse('订单已付款，不能修改运费')
  const isElsewhere = to.provinceId !== order.provinceId && isPriced && !parcel.freightFixed
  const items = await itemsOf(db, orderId)
  const ruled = isElsewhere
    ? await freightFromOwner(db, parcel.supplierId, to.provinceId, items)
    : undefined
  await stepParcels(
    db,
    order,
    [parcel],
    'changeAddress',
    charged ? { freight, freightFixed: true } : { freight: ruled ?? parcel.freight },
  )
  // A typed address has its own province in it.
  const names = to.cityId ? namesOfRegion(to.provinceId, to.cityId, to.regionId) : []
  // A typed address may still tell the region that it was in.
  const street = names.length ? streetIn(address) : address.trim()
  const receivingAddress = names.length ? `${names.join('')} ${street}` : to.receivingAddress
  await db
    .update(shopOrder)
    .set({ ...to, receivingAddress, street })
    .where(eq(shopOrder.id, orderId))
  await waitLonger(db, order, [parcel])
  await noteWords(db, orderId)
  await followParcels(db, order)
  await tellNewTotal(db, order, parcel)
}

/** Where a bill goes that has no address yet. It costs what its seller has written. */
export async function chooseReceiver(db: Db, caller: Caller, orderId: string, addressId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  const isSent = (await parcelsOf(db, orderId)).some(({ deliveryTime }) => deliveryTime)
  if (order.side !== 'album') refuse('订单不存在')
  if (order.receivingAddress || isSent) refuse('如需修改收货地址，请联系卖家')
  checkOrder(order, 'changeAddress')
  const to = receiverOf(await addressOf(db, caller.userId, addressId))
  await db.update(shopOrder).set(to).where(eq(shopOrder.id, orderId))
  await noteWords(db, orderId)
}

/** The buyer's list keeps them. */
export async function hideSales(db: Db, caller: Caller, orderIds: string[]) {
  for (const orderId of orderIds) {
    const { order, parcel } = await ofSeller(db, caller, orderId)
    await stepParcels(db, order, [parcel], 'hide', { hiddenForSupplier: true })
  }
}

export async function clearSales(db: Db, { userId }: Caller, days: Days) {
  if (!days.startTime || !days.endTime) refuse('请选择时间')
  await db
    .update(orderParcel)
    .set({ hiddenForSupplier: true })
    .where(
      and(
        eq(orderParcel.supplierId, userId),
        eq(orderParcel.side, 'album'),
        inArray(orderParcel.state, [...albumSteps.clearAway.from]),
        madeBetween(orderParcel.createTime, days),
      ),
    )
}

onErase('bills', {
  /** A seller who goes can collect nothing any more: what is unpaid ends, and what customers owe is forgone. */
  async forgo(db, userId) {
    const caller = { ...(await lockedPerson(db, userId)), tokenHash: '' }
    const unpaid = await db
      .select({ id: shopOrder.id, cents: shopOrder.total, parcel: orderParcel })
      .from(shopOrder)
      .innerJoin(orderParcel, eq(orderParcel.orderId, shopOrder.id))
      .where(
        and(
          eq(shopOrder.sellerId, userId),
          eq(shopOrder.side, 'album'),
          isOneOf(orderParcel.state, statesIn(albumStates, 'unpaid')),
        ),
      )
      .orderBy(shopOrder.id)
    for (const { id, parcel } of unpaid) {
      if (parcel.state === 'suspended') await stepSale(db, caller, id, 'recover')
      await closeAlbumOrder(db, caller, id, false)
    }
    const owed = sum(unpaid, ({ cents, parcel }) => (parcel.deliveryTime ? cents : 0))
    const debts = owed ? `，其中已发货的${sumText(yuan(owed))}客户还没有付款` : ''
    return unpaid.length ? `您有${unpaid.length}张未收款的订单将关闭${debts}。` : ''
  },
})
