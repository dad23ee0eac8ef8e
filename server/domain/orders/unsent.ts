import { and, eq, isNotNull, lt, or } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { isIn, orderStages, statesIn } from '@contract/rules/orderStages'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel } from '../../db/schema'
import {
  eachOrder,
  itemsOf,
  parcelsOf,
  tellBoth,
  tellSeller,
  type Order,
  type Parcel,
} from './order'
import { endParcels, outsideOf } from './refund'
import { receive } from './ship'
import { isFetched, nextReminder } from './timeToSend'

/** Ends the time of a parcel that nobody has sent: fetched goods are received, all others paid back or closed. */
async function endTime(db: Db, order: Order, parcel: Parcel) {
  if (isFetched(order, parcel)) {
    await receive(db, order, [parcel], 'fetch')
    return tellBoth(db, order, parcel, '订单超时未确认，已自动确认收货')
  }
  const [ended] = await endParcels(db, order, [parcel], { by: 'server', reason: '超时未发货' })
  const { cents, said } = ended!
  if (order.offline) return tellBoth(db, order, parcel, `订单超时未发货，已自动关闭，${said}`)
  const returned = `订单超时未发货，${sumText(yuan(cents))}已自动退款给买家`
  return tellBoth(db, order, parcel, `商家超时未发货，${said || '订单已关闭'}`, returned)
}

/** Says to both when the time ends; who sells by the app hears it alone. */
async function remind(db: Db, order: Order, parcel: Parcel, refundTime: Date) {
  const remindTime = nextReminder(refundTime)
  await db.update(orderParcel).set({ remindTime }).where(eq(orderParcel.id, parcel.id))
  const end = dayText(refundTime)
  if (isFetched(order, parcel)) {
    const title = `订单为自提，将于${end}自动确认收货，如有问题请联系对方`
    return tellBoth(db, order, parcel, title)
  }
  if (!order.offline) {
    const title = `订单尚未发货，请在${end}前发货，逾期将自动退款给买家`
    return tellSeller(db, order, parcel, title)
  }
  const outside = outsideOf(parcel, await itemsOf(db, order.id))
  return tellBoth(db, order, parcel, `订单未发货，将于${end}自动关闭，${outside}`)
}

/** Nobody waits for ever for what was paid and isn't sent, and no seller keeps its money. */
export async function endUnsent(db: Db) {
  const due = await db
    .selectDistinct({ id: orderParcel.orderId })
    .from(orderParcel)
    .where(
      and(
        isOneOf(orderParcel.state, statesIn(orderStages, 'unsent')),
        isNotNull(orderParcel.refundTime),
        or(lt(orderParcel.refundTime, now()), lt(orderParcel.remindTime, now())),
      ),
    )
    .limit(500)
  await eachOrder(db, due, async (tx, order) => {
    for (const parcel of await parcelsOf(tx, order.id)) {
      const { state, refundTime, remindTime } = parcel
      if (!refundTime || !isIn(state, 'unsent')) continue
      if (refundTime <= now()) await endTime(tx, order, parcel)
      else if (remindTime && remindTime <= now()) await remind(tx, order, parcel, refundTime)
    }
  })
}
