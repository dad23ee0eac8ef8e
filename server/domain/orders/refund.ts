import { eq, inArray, sql } from 'drizzle-orm'
import { now } from '../../clock'
import { afterSaleSteps } from '@contract/rules/afterSale'
import { isIn } from '@contract/rules/orderStages'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { isStanding } from '@contract/rules/payment'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { afterSale, orderItem, type Side } from '../../db/schema'
import { noteRefund } from '../people/customers'
import { stepAll } from '../steps'
import { takeBackAgencyFee } from '../wallet/agencyFee'
import { comesBack } from '../wallet/payments'
import { giveBack, sharesOf, totalOf, type Share } from '../wallet/shares'
import { dropAddressChanges } from './addressChanges'
import { fateOfParcel } from './couriers'
import {
  casesOf,
  checkOrder,
  followParcels,
  isLastToSend,
  itemsOf,
  leftIn,
  notifyOf,
  parcelsOf,
  refundStateOf,
  saleOf,
  stepParcels,
  type Item,
  type Order,
  type OrderStep,
  type Parcel,
} from './order'
import { returnCoupon } from './prepare'
import { returnStock } from './stock'

/** Goods that were ordered and don't go out, or come back, can be sold again, once; lost ones can't. */
export async function restock(db: Db, order: Order, items: Item[], { lost = false } = {}) {
  const gone = items.filter(({ restocked }) => !restocked)
  if (!gone.length) return
  if (!lost) await returnStock(db, gone, order.id)
  await db
    .update(orderItem)
    .set({ restocked: true })
    .where(inArray(orderItem.id, idsOf(gone)))
}

/** A partner's sale, or its own purchase: either brings a part of the agency fee back. */
export const partnerSale = (order: Order, parcel: Parcel, items: Item[]) => ({
  partnerId: parcel.distributorId || order.buyerId,
  supplierId: parcel.supplierId,
  pieces: sum(items, ({ num, pieces }) => num * pieces),
})

/**
 * Gives back what was paid for items of a parcel. Before it is sent the goods are free again, and
 * with the last of them the freight comes back too and the parcel is closed; afterwards the freight
 * has been earned, and `goodsBack` tells whether the goods returned. A coupon that took something off
 * comes back with the last of them. The caller lets the order follow, and hears how much came back and how
 * its buyer is told.
 */
export async function refundItems(
  db: Db,
  order: Order,
  parcel: Parcel,
  items: Item[],
  { goodsBack = false, by = 'seller', reason = '已全部退款' }: Refund = {},
) {
  const unsent = isIn(parcel.state, 'unsent')
  const chosen = new Set(idsOf(items))
  const all = await itemsOf(db, order.id)
  const last = isLastToSend(parcel, all, chosen)
  const cases = await casesOf(db, order.id)
  const isRefunded = (item: Item) =>
    chosen.has(item.id) || refundStateOf(order, parcel, item, cases) === 'refunded'
  const itemIds = [...chosen, ...(last ? [''] : [])]
  const kept = all.filter(
    (item) => item.parcelId === parcel.id && !item.restocked && !isRefunded(item),
  )
  // The supplier may need it to give back the rest.
  if (parcel.receivingTime) await takeBackAgencyFee(db, partnerSale(order, parcel, kept), order.id)
  const which = { parcelIds: [parcel.id], itemIds }
  const { taken, returned, ended } = await giveBack(db, order.id, which)
  if (unsent || goodsBack) {
    const lost = !goodsBack && !!parcel.deliveryTime && (await fateOfParcel(db, parcel)) === 'lost'
    await restock(db, order, items, { lost })
  }
  await db
    .update(orderItem)
    .set({ refunded: sql`${orderItem.paid}` })
    .where(inArray(orderItem.id, [...chosen]))
  await endCases(db, order, items, { by, returned, last })
  if (last) await close(db, order, parcel, { by, reason })
  else if (parcel.coupon && all.every((item) => isRefunded(item) || item.parcelId !== parcel.id))
    await returnCoupon(db, order)
  if (taken) await noteReturned(db, order, taken)
  if (!order.offline) await tellEarners(db, order, items, parcel, returned)
  const cents = totalOf(returned)
  const said = [
    cents && `${sumText(yuan(cents))}${wayBack(order, returned)}`,
    ended && `赠送金${sumText(yuan(ended))}已失效`,
  ]
  return { cents, said: order.offline ? '' : said.filter(Boolean).join('，') }
}

/** Each wish for this money is answered, and says how much came back; the freight came with the last. */
async function endCases(
  db: Db,
  { offline }: Order,
  items: Item[],
  { by, returned, last }: { by: Ender; returned: Share[]; last: boolean },
) {
  const cases = { table: afterSale, steps: afterSaleSteps }
  // Whoever calls off what was paid outside the app has its money from nobody yet.
  const step = offline && by !== 'seller' ? 'withdraw' : 'refund'
  for (const { id } of items) {
    const withFreight = last && id === items.at(-1)!.id
    const parts = returned.filter(({ itemId }) => itemId === id || (withFreight && !itemId))
    const end = { endTime: now(), returned: step === 'refund' ? totalOf(parts) : null }
    await stepAll(db, cases, eq(afterSale.itemId, id), step, end)
  }
}

/** Partners and experts hear that a commission they were told of is gone. */
async function tellEarners(db: Db, order: Order, items: Item[], parcel: Parcel, returned: Share[]) {
  const earned = returned.filter(
    ({ role, userId }) => ['partner', 'expert'].includes(role) && userId !== order.buyerId,
  )
  for (const userId of new Set(earned.map((part) => part.userId))) {
    const cents = totalOf(earned.filter((part) => part.userId === userId))
    if (cents)
      await notifyOf(
        db,
        order,
        items,
        parcel,
        userId,
        `买家已退款，佣金${sumText(yuan(cents))}已取消`,
      )
  }
}

/** What was paid ahead may have come into the wallet. */
const wayBack = ({ paidBy }: Order, returned: Share[]) =>
  paidBy !== 'wallet' && returned.every(({ source }) => source === 'wallet')
    ? '已退回余额'
    : comesBack(paidBy)

/** The lists of customers count what a buyer has really paid. */
async function noteReturned(db: Db, order: Order, returned: number) {
  const left = (await sharesOf(db, order.id)).some(isStanding)
  const paid = (await parcelsOf(db, order.id)).filter(({ payTime }) => payTime)
  await noteRefund(db, { ...saleOf(order, paid), returned, left })
}

type Ender = 'buyer' | 'seller' | 'server'
interface Refund {
  /** The goods came back to their seller. */
  goodsBack?: boolean
  by?: Ender
  reason?: string
}

/** By which step somebody ends a parcel: unpaid, or paid outside the app, or in it, and never sent. */
const endings: Record<Side, Record<'unpaid' | 'outside' | 'inApp', Record<Ender, OrderStep>>> = {
  mall: {
    unpaid: { buyer: 'cancel', seller: 'close', server: 'expire' },
    outside: { buyer: 'callOff', seller: 'close', server: 'callOff' },
    inApp: { buyer: 'cancel', seller: 'close', server: 'close' },
  },
  album: {
    unpaid: { buyer: 'closeByBuyer', seller: 'closeBySeller', server: 'expire' },
    outside: { buyer: 'callOff', seller: 'refund', server: 'callOff' },
    inApp: { buyer: 'closeByBuyer', seller: 'refund', server: 'refund' },
  },
}
function endingOf({ side, offline }: Order, { payTime }: Parcel, by: Ender) {
  const paid = offline ? 'outside' : 'inApp'
  return endings[side][payTime ? paid : 'unpaid'][by]
}

/** The coupon goes back to its holder, and open wishes for another address end. */
async function close(
  db: Db,
  order: Order,
  parcel: Parcel,
  { by, reason }: { by: Ender; reason: string },
) {
  const ended = { reason, closeTime: now() }
  await stepParcels(db, order, [parcel], endingOf(order, parcel, by), ended)
  if (parcel.coupon) await returnCoupon(db, order)
  await dropAddressChanges(db, order.id)
}

/** What buyer and seller have settled between themselves is theirs to settle again. */
export const outsideOf = (parcel: Parcel, items: Item[]) =>
  `线下已付的${sumText(yuan(sum(leftIn(parcel, items), ({ paid }) => paid) + parcel.freight))}请双方自行结清`

/**
 * The one way to end parcels of which nothing will be sent: what was paid, and not given back before, goes
 * back the way it came, and the goods are free again unless they left unpaid. Answers how much came back of
 * each, and in which words its people are told.
 */
export async function endParcels(
  db: Db,
  order: Order,
  parcels: Parcel[],
  { by, reason, goodsBack = true }: { by: Ender; reason?: string; goodsBack?: boolean },
) {
  for (const parcel of parcels) checkOrder(order, endingOf(order, parcel, by), parcel.state)
  const ended: { parcel: Parcel; cents: number; said: string }[] = []
  for (const parcel of parcels) {
    const items = await itemsOf(db, order.id)
    const left = leftIn(parcel, items)
    if (parcel.payTime) {
      const { cents, said } = await refundItems(db, order, parcel, left, { by, reason })
      ended.push({ parcel, cents, said: order.offline ? outsideOf(parcel, items) : said })
    } else {
      await close(db, order, parcel, { by, reason: reason ?? '' })
      if (goodsBack) await restock(db, order, left)
      ended.push({ parcel, cents: 0, said: '' })
    }
  }
  await followParcels(db, order)
  return ended
}
