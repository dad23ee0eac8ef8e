import { and, eq, isNotNull, isNull, lt, not, or, sql } from 'drizzle-orm'
import { openCases } from '@contract/rules/afterSale'
import { missing } from '@contract/rules/needs'
import { isByHand, numbered } from '@contract/rules/tracking'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import { ago, day, now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf, isOneOf } from '../../db/lists'
import { orderParcel } from '../../db/schema'
import { refuse } from '../../refusal'
import { settings } from '../../settings'
import { noteRecipient } from '../people/phones'
import { returnAgencyFee } from '../wallet/agencyFee'
import { release } from '../wallet/shares'
import { dropAddressChanges } from './addressChanges'
import { checkNumber, fateOfParcel, heardSince, isBroughtBack, type Label } from './couriers'
import { failParcels, failureOf } from './failedParcels'
import {
  casesOf,
  checkOrder,
  eachOrder,
  followParcels,
  isOpenTo,
  itemsOf,
  leftIn,
  notifyOf,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  stepParcels,
  tellBoth,
  type Order,
  type Parcel,
} from './order'
import { partnerSale } from './refund'
import { takeStock } from './stock'

const isTravelling = isOneOf(orderParcel.state, statesIn(orderStages, 'travelling'))

interface ParcelLabel extends Label {
  logisticsCompany: string
}

/** The label of a parcel that came back, or got lost, sends nothing again. */
async function checkLabel(db: Db, label: Label) {
  if (!isByHand(label)) checkNumber(label)
  if (await isBroughtBack(db, label)) refuse('该快递单号的包裹已退回或丢失，请填写新的快递单号')
}

/** Nobody but its buyer can say whether something changed hands. */
const toldByHand = {
  mall: '商家已当面交付商品，请确认收货；如未收到，可申请退款',
  album: '商家已当面交付商品，请确认收货；如未收到，可投诉商家',
}

/** The order counts as shipped from its first parcel on. Answers it. */
export async function shipParcels(
  db: Db,
  caller: Caller,
  orderId: string,
  parcelId: string | undefined,
  typed: ParcelLabel,
) {
  const lacking = missing('parcel', numbered(typed))
  if (lacking) refuse(lacking)
  const label = isByHand(typed) ? { ...typed, logisticsNumber: '' } : typed
  const { order, parcels } = await orderOfSupplier(db, caller, orderId, parcelId)
  const ids = idsOf(parcels)
  const items = (await itemsOf(db, orderId)).filter((item) => ids.includes(item.parcelId))
  const open = (await casesOf(db, orderId)).find(
    ({ parcelId: of, state }) => ids.includes(of) && openCases.includes(state),
  )
  if (open) refuse('有商品正在申请退款，请先处理', { openCaseId: open.id })
  await checkLabel(db, label)
  for (const parcel of parcels)
    // What got lost is gone, and takes the place of nothing in the stock.
    if (parcel.deliveryTime && (await fateOfParcel(db, parcel)) === 'lost')
      await takeStock(db, leftIn(parcel, items), orderId, order.buyerId, true)
  await stepParcels(db, order, parcels, 'ship', { ...label, deliveryTime: now() })
  await followParcels(db, order)
  await noteRecipient(db, [...new Set(parcels.map(({ supplierId }) => supplierId))], order)
  for (const parcel of parcels)
    await notifyOf(
      db,
      order,
      items,
      parcel,
      order.buyerId,
      isByHand(label) ? toldByHand[order.side] : '您的商品已发货',
    )
  await dropAddressChanges(db, orderId)
  return order
}

export async function correctParcel(
  db: Db,
  caller: Caller,
  orderId: string,
  parcelId: string | undefined,
  label: Omit<ParcelLabel, 'logisticsCompany'> & Partial<ParcelLabel>,
) {
  if (isByHand(label)) refuse('发货后不能改为当面交付')
  if (!label.logisticsNumber.trim()) refuse('请输入快递编号')
  const { order, parcels } = await orderOfSupplier(db, caller, orderId, parcelId)
  const { logisticsCode: code, logisticsNumber: number } = label
  if (parcels.every((one) => one.logisticsCode === code && one.logisticsNumber === number))
    return order
  await checkLabel(db, label)
  // Whoever signed for the wrong number has signed for somebody else's goods.
  const corrected = { ...label, signedTime: null }
  await stepParcels(db, order, parcels, 'correctParcel', corrected)
  return order
}

/** The buyer has these: their money goes to its people. */
export async function receive(
  db: Db,
  order: Order,
  parcels: Parcel[],
  step: 'receive' | 'fetch' = 'receive',
) {
  await stepParcels(db, order, parcels, step, { receivingTime: now() })
  await release(db, order.id, { parcelIds: idsOf(parcels) })
  await followParcels(db, order)
  if (order.side === 'mall') await countSold(db, order, parcels)
}

async function countSold(db: Db, order: Order, parcels: Parcel[]) {
  const sold = (await itemsOf(db, order.id)).filter((item) => !item.restocked && !item.refunded)
  for (const parcel of parcels) {
    const received = sold.filter(({ parcelId }) => parcelId === parcel.id)
    await returnAgencyFee(db, partnerSale(order, parcel, received), order.id)
  }
}

/**
 * Receives what was sent, and of that only what the buyer had before their eyes: another supplier may have
 * sent its part a moment ago. The rest of the order waits, or is asked back.
 */
export async function confirmReceipt(db: Db, caller: Caller, orderId: string, seen: string[] = []) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkOrder(order, 'receive')
  const parcels = (await parcelsOf(db, orderId)).filter(
    ({ id, state }) => isOpenTo(order, 'receive', state) && (!seen.length || seen.includes(id)),
  )
  if (!parcels.length) refuse('商品状态已变化，请刷新后重试')
  await receive(db, order, parcels)
}

/**
 * Receives for buyers who never confirm, so that the sellers get their money. Both are told. Without a
 * signature that waits until the courier has been silent for long: its word may have been lost. Goods that
 * left before they were paid are counted from the payment.
 */
export async function receiveForgotten(db: Db) {
  const { afterSigning, afterShipping } = settings.daysToReceive
  const [signed, silent] = [ago(afterSigning * day), ago(afterShipping * day)]
  const forgotten = and(
    isTravelling,
    or(
      and(
        isNotNull(orderParcel.signedTime),
        lt(orderParcel.signedTime, signed),
        lt(orderParcel.payTime, signed),
      ),
      and(
        isNull(orderParcel.signedTime),
        lt(orderParcel.deliveryTime, silent),
        lt(orderParcel.payTime, silent),
        not(heardSince(silent, orderParcel.logisticsCode, orderParcel.logisticsNumber)),
      ),
    ),
  )
  const due = await db
    .selectDistinct({ id: orderParcel.orderId })
    .from(orderParcel)
    .where(forgotten)
    .limit(500)
  await eachOrder(db, due, async (tx, order) => {
    const all = await tx
      .select()
      .from(orderParcel)
      .where(and(eq(orderParcel.orderId, order.id), forgotten))
    const parcels: Parcel[] = []
    for (const parcel of all) {
      const failure = await failureOf(tx, parcel)
      if (failure) await failParcels(tx, order, [parcel], failure)
      else parcels.push(parcel)
    }
    if (!parcels.length) return
    await receive(tx, order, parcels)
    for (const parcel of parcels)
      await tellBoth(tx, order, parcel, '订单超时未确认，已自动确认收货')
  })
}

/**
 * The courier had a parcel signed for, which counts once. Before it was sent nobody can have: the number
 * may be an old one.
 */
export const noteSigned = (db: Db, parcel: { code: string; number: string }, time: Date) =>
  db
    .update(orderParcel)
    .set({
      signedTime: sql`greatest(${orderParcel.deliveryTime}, ${time.toISOString()}::timestamptz)`,
    })
    .where(
      and(
        isTravelling,
        isNotNull(orderParcel.deliveryTime),
        isNull(orderParcel.signedTime),
        eq(orderParcel.logisticsCode, parcel.code),
        eq(orderParcel.logisticsNumber, parcel.number),
      ),
    )
