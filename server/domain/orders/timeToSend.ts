import { eq } from 'drizzle-orm'
import { deliveryMethods } from '@contract/rules/albumOrder'
import { isIn } from '@contract/rules/orderStages'
import { ago, day, now } from '../../clock'
import type { Db } from '../../db/connection'
import { orderParcel } from '../../db/schema'
import type { Order, Parcel } from './order'

/** Days before the end of its time on which people hear of an order that isn't sent. */
const reminders = [12, 3]
/** For so many days before that end no seller can refuse to give the money back. */
const daysToAnswer = 15

/** Its buyer comes for the goods. Those that went by courier all the same, and came back, are with their seller. */
export const isFetched = ({ deliveryMethod }: Order, { deliveryTime }: Parcel) =>
  deliveryMethod === deliveryMethods.pickup && !deliveryTime

export const nextReminder = (refundTime: Date) =>
  reminders.map((days) => new Date(+refundTime - days * day)).find((time) => time > now()) ?? null

/** The clock of an order that was paid now, or begins anew. What a seller noted as paid on a bill has none. */
export function timeToSend(order: Order, parcel: Parcel) {
  const { side, offline, byBuyer } = order
  const comesFor = isFetched(order, parcel)
  const isNote = side === 'album' && offline && !byBuyer
  if (isNote && !comesFor) return { refundTime: null, remindTime: null }
  // What is made to order, and gladly waited for, has its time on the mall.
  const isSoon = comesFor || (side === 'album' && !offline)
  const refundTime = new Date(+now() + (isSoon ? 15 : 30) * day)
  return { refundTime, remindTime: nextReminder(refundTime) }
}

/**
 * The clock of a parcel that nobody has received, and that is to be sent again. Where only its seller had said
 * that it left, that gains time once: made-up numbers could else follow each other for ever.
 */
export const timeToSendAgain = (
  order: Order,
  parcel: Parcel,
  { onlySaid }: { onlySaid: boolean },
) => ({
  numberFailed: parcel.numberFailed || onlySaid,
  ...(!(onlySaid && parcel.numberFailed) && timeToSend(order, parcel)),
})

/**
 * Buyer and seller talk about parcels that aren't sent. Money that the app holds waits longer only where its
 * buyer is `content` with that, or a seller could keep it for ever.
 */
export async function waitLonger(
  db: Db,
  order: Order,
  parcels: Parcel[],
  { content = false } = {},
) {
  if (!content && !order.offline) return
  for (const parcel of parcels)
    if (isIn(parcel.state, 'unsent'))
      await db
        .update(orderParcel)
        .set(timeToSend(order, parcel))
        .where(eq(orderParcel.id, parcel.id))
}

/** The seller had time enough, and answers a wish for the money by giving it back. */
export const isLongOverdue = ({ offline }: Order, { state, refundTime }: Parcel) =>
  !offline && isIn(state, 'unsent') && !!refundTime && refundTime < ago(-daysToAnswer * day)
