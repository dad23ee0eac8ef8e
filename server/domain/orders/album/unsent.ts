import { and, eq, isNotNull, lt, or } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import { albumStates } from '@contract/rules/albumOrder'
import { isIn, statesIn } from '@contract/rules/orderStages'
import { day, dayText, now } from '../../../clock'
import type { Db } from '../../../db/connection'
import { isOneOf } from '../../../db/lists'
import { orderParcel } from '../../../db/schema'
import { eachOrder, itemsOf, notifyOf, parcelsOf, type Order, type Parcel } from '../order'
import { refundAll } from './change'

/** Within so many days a seller sends what was paid in the app, or it is paid back. */
const daysToSend = 15
/** Days after which the seller is reminded. */
const reminders = [3, 12]

const isUnsent = isOneOf(orderParcel.state, statesIn(albumStates, 'unsent'))

const nextReminder = (refundTime: Date) =>
  reminders
    .map((days) => new Date(+refundTime - (daysToSend - days) * day))
    .find((time) => time > now()) ?? null

/** The last day to send and the first reminder, for an order that was paid now. */
export function timeToSend() {
  const refundTime = new Date(+now() + daysToSend * day)
  return { refundTime, remindTime: nextReminder(refundTime) }
}

async function remindOrRefund(db: Db, order: Order, parcel: Parcel) {
  const tellSeller = async (title: string) =>
    notifyOf(db, order, await itemsOf(db, order.id), parcel, parcel.supplierId, title)
  const { refundTime, remindTime } = parcel
  if (!refundTime || !isIn(parcel.state, 'unsent')) return
  if (refundTime <= now()) {
    const returned = await refundAll(db, order, parcel, '商家超时未发货')
    await tellSeller(`订单超时未发货，￥${yuan(returned)}已自动退款给买家`)
  } else if (remindTime && remindTime <= now()) {
    const next = { remindTime: nextReminder(refundTime) }
    await db.update(orderParcel).set(next).where(eq(orderParcel.id, parcel.id))
    await tellSeller(`订单尚未发货，请在${dayText(refundTime)}前发货，逾期将自动退款给买家`)
  }
}

/** A seller who never sends what was paid in the app doesn't keep the buyer's money for ever. */
export async function refundUnsent(db: Db) {
  const due = await db
    .select({ id: orderParcel.orderId })
    .from(orderParcel)
    .where(
      and(
        isUnsent,
        isNotNull(orderParcel.refundTime),
        or(lt(orderParcel.refundTime, now()), lt(orderParcel.remindTime, now())),
      ),
    )
    .limit(500)
  await eachOrder(db, due, async (tx, order) => {
    const [parcel] = await parcelsOf(tx, order.id)
    await remindOrRefund(tx, order, parcel!)
  })
}
