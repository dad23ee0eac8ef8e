import { and, eq, isNotNull } from 'drizzle-orm'
import { isIn, orderStages, statesIn, type OrderStage } from '@contract/rules/orderStages'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel } from '../../db/schema'
import { endWishes } from './afterSale'
import { fateOfParcel, type Fate, type Label } from './couriers'
import {
  followParcels,
  lockedOrder,
  parcelsOf,
  stepParcels,
  tellBoth,
  tellSeller,
  type Order,
  type Parcel,
} from './order'
import { timeToSendAgain } from './timeToSend'

/** Why nobody will receive a parcel. */
const failures = {
  returns: '快递显示包裹未送达，已退回',
  lost: '快递显示包裹已丢失',
  unseen: '快递公司没有该单号的记录',
}
type Failure = keyof typeof failures

/** Whoever pays for goods that have left has them: no number need be right. */
const wasPaidBefore = ({ payTime, deliveryTime }: Parcel) => payTime! < deliveryTime!

/** What keeps the silence of a buyer from meaning that a parcel has arrived. */
export async function failureOf(db: Db, parcel: Parcel): Promise<Failure | undefined> {
  const fate = await fateOfParcel(db, parcel)
  if (fate === 'returns' || fate === 'lost') return fate
  const isUnheard = fate === 'unseen' || fate === 'awaited'
  return isUnheard && wasPaidBefore(parcel) ? 'unseen' : undefined
}

/**
 * Nobody will receive these: their order stands again as before they were sent, so that the seller sends
 * the goods anew or gives the money back, and the buyer can ask for it. Both are told.
 */
export async function failParcels(db: Db, order: Order, parcels: Parcel[], why: Failure) {
  const what = failures[why]
  const open =
    order.side === 'mall' ? '您可以申请退款，或等待商家重新发货' : '请等待商家重新发货或退款'
  for (const parcel of parcels) {
    await stepParcels(db, order, [parcel], 'fail', {
      signedTime: null,
      hiddenForSupplier: false,
      ...timeToSendAgain(order, parcel, { onlySaid: why === 'unseen' }),
    })
    await tellBoth(db, order, parcel, `${what}，${open}`, `${what}，请重新发货或退款给买家`)
  }
  await followParcels(db, order)
}

/** A courier tells something new of where a parcel is. */
export async function followFate(db: Db, label: Label, fate: Fate) {
  const due = await db
    .selectDistinct({ orderId: orderParcel.orderId })
    .from(orderParcel)
    .where(
      and(
        eq(orderParcel.logisticsCode, label.logisticsCode),
        eq(orderParcel.logisticsNumber, label.logisticsNumber),
        isNotNull(orderParcel.deliveryTime),
        isOneOf(orderParcel.state, statesIn(orderStages, 'unpaid', 'unsent', 'travelling')),
      ),
    )
    .orderBy(orderParcel.orderId)
  for (const { orderId } of due) {
    const order = await lockedOrder(db, orderId)
    const sent = (await parcelsOf(db, orderId)).filter(
      ({ logisticsCode, logisticsNumber, deliveryTime }) =>
        deliveryTime &&
        logisticsCode === label.logisticsCode &&
        logisticsNumber === label.logisticsNumber,
    )
    const at = (stage: OrderStage) => sent.filter(({ state }) => isIn(state, stage))
    if (fate === 'returns' || fate === 'lost') {
      if (at('travelling').length) await failParcels(db, order, at('travelling'), fate)
      for (const parcel of at('unpaid'))
        await tellBoth(
          db,
          order,
          parcel,
          `${failures[fate]}，付款前请联系商家`,
          `${failures[fate]}，买家还没有付款`,
        )
    } else if (fate === 'unseen') {
      // It may be a slip, and is corrected in time.
      for (const parcel of at('travelling').filter(wasPaidBefore))
        await tellSeller(db, order, parcel, `${failures.unseen}，请核对并修改`)
    } else if (at('unsent').length) {
      await stepParcels(db, order, at('unsent'), 'travelOn')
      await endWishes(
        db,
        at('unsent').map(({ id }) => id),
      )
      await followParcels(db, order)
    }
  }
}
