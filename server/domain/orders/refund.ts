import { inArray, sql } from 'drizzle-orm'
import { now } from '../../clock'
import { afterSaleSteps } from '@contract/rules/afterSale'
import { isIn } from '@contract/rules/orderStages'
import { yuan } from '@contract/rules/money'
import { isStanding } from '@contract/rules/payment'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { afterSale, orderItem } from '../../db/schema'
import { noteRefund } from '../people/customers'
import { stepAll } from '../steps'
import { takeBackAgencyFee } from '../wallet/agencyFee'
import { comesBack } from '../wallet/payments'
import { giveBack, sharesOf, totalOf, type Share } from '../wallet/shares'
import { dropAddressChanges } from './addressChanges'
import { fateOfParcel } from './couriers'
import {
  isLastToSend,
  itemsOf,
  notifyOf,
  parcelsOf,
  saleOf,
  stepParcels,
  type Item,
  type Order,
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
  { goodsBack = false, reason = '已全部退款' } = {},
) {
  const unsent = isIn(parcel.state, 'unsent')
  const chosen = new Set(idsOf(items))
  const all = await itemsOf(db, order.id)
  const last = isLastToSend(parcel, all, chosen)
  const isRefunded = ({ id, caseState }: Item) => chosen.has(id) || caseState === 'refunded'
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
  // Money that the parties settled themselves comes back outside the app: only who asked for it is told so.
  const caseState = order.offline
    ? sql`case ${orderItem.caseState} when 'open' then 'refunded' else ${orderItem.caseState} end`
    : 'refunded'
  await db
    .update(orderItem)
    .set({ refunded: sql`${orderItem.paid}`, caseState })
    .where(inArray(orderItem.id, [...chosen]))
  const cases = { table: afterSale, steps: afterSaleSteps }
  await stepAll(db, cases, inArray(afterSale.itemId, [...chosen]), 'refund', { endTime: now() })
  if (last) await closeParcels(db, order, [parcel], reason)
  else if (parcel.coupon && all.every((item) => isRefunded(item) || item.parcelId !== parcel.id))
    await returnCoupon(db, order)
  if (taken) await noteReturned(db, order, taken)
  if (!order.offline) await tellEarners(db, order, items, parcel, returned)
  const cents = totalOf(returned)
  const said = [
    cents && `￥${yuan(cents)}${wayBack(order, returned)}`,
    ended && `赠送金￥${yuan(ended)}已失效`,
  ]
  return { cents, said: order.offline ? '' : said.filter(Boolean).join('，') }
}

/** Partners and experts hear that a commission they were told of is gone. */
async function tellEarners(db: Db, order: Order, items: Item[], parcel: Parcel, returned: Share[]) {
  const earned = returned.filter(
    ({ role, userId }) => ['partner', 'expert'].includes(role) && userId !== order.buyerId,
  )
  for (const userId of new Set(earned.map((part) => part.userId))) {
    const cents = totalOf(earned.filter((part) => part.userId === userId))
    if (cents)
      await notifyOf(db, order, items, parcel, userId, `买家已退款，佣金￥${yuan(cents)}已取消`)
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

/** The coupon goes back to its holder, and open wishes for another address end. */
export async function closeParcels(db: Db, order: Order, parcels: Parcel[], reason: string) {
  const step = order.side === 'mall' ? 'close' : 'refund'
  await stepParcels(db, order, parcels, step, { reason, closeTime: now() })
  if (parcels.some(({ coupon }) => coupon)) await returnCoupon(db, order)
  await dropAddressChanges(db, order.id)
}
