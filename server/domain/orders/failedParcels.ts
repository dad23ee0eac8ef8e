import { and, eq, isNotNull } from 'drizzle-orm'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import type { Fate } from '@contract/rules/tracking'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel } from '../../db/schema'
import { timeToSend } from './album/unsent'
import { endWishes } from './afterSale'
import type { Label } from './couriers'
import {
  followParcels,
  itemsOf,
  lockedOrder,
  notifyOf,
  parcelsOf,
  stepParcels,
  type Order,
  type Parcel,
} from './order'

const failures: Record<Exclude<Fate, 'comes'>, string> = {
  returns: '快递显示包裹未送达，已退回',
  lost: '快递显示包裹已丢失',
}

/**
 * Nobody will receive these: their order stands again as before they were sent, so that the seller sends
 * the goods anew or gives the money back, and the buyer can ask for it. Both are told.
 */
export async function failParcels(
  db: Db,
  order: Order,
  parcels: Parcel[],
  fate: Exclude<Fate, 'comes'>,
) {
  const inApp = order.side === 'album' && !order.offline
  await stepParcels(db, order, parcels, 'fail', { signedTime: null, ...(inApp && timeToSend()) })
  await followParcels(db, order)
  const items = await itemsOf(db, order.id)
  const open =
    order.side === 'mall' ? '您可以申请退款，或等待商家重新发货' : '请等待商家重新发货或退款'
  for (const parcel of parcels) {
    await notifyOf(db, order, items, parcel, order.buyerId, `${failures[fate]}，${open}`)
    const asked = `${failures[fate]}，请重新发货或退款给买家`
    await notifyOf(db, order, items, parcel, parcel.supplierId, asked)
  }
}

/** The courier has changed its mind about a parcel. */
export async function followFate(db: Db, label: Label, fate: Fate) {
  const stage = fate === 'comes' ? 'unsent' : 'travelling'
  const sent = and(
    eq(orderParcel.logisticsCode, label.logisticsCode),
    eq(orderParcel.logisticsNumber, label.logisticsNumber),
    isNotNull(orderParcel.deliveryTime),
    isOneOf(orderParcel.state, statesIn(orderStages, stage)),
  )
  const due = await db
    .selectDistinct({ orderId: orderParcel.orderId })
    .from(orderParcel)
    .where(sent)
    .orderBy(orderParcel.orderId)
  for (const { orderId } of due) {
    const order = await lockedOrder(db, orderId)
    const ids = (await db.select({ id: orderParcel.id }).from(orderParcel).where(sent)).map(
      ({ id }) => id,
    )
    const parcels = (await parcelsOf(db, orderId)).filter(({ id }) => ids.includes(id))
    if (fate !== 'comes') await failParcels(db, order, parcels, fate)
    else {
      await stepParcels(db, order, parcels, 'travelOn')
      await endWishes(db, ids)
      await followParcels(db, order)
    }
  }
}
