import { and, desc, eq, isNotNull, ne, or, sql } from 'drizzle-orm'
import type { AwaitedParcel } from '@contract/families/orderApi'
import { isIn } from '@contract/rules/orderStages'
import { codePurposes } from '@contract/rules/signIn'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { orderParcel, shopOrder } from '../../../db/schema'
import { refuse } from '../../../refusal'
import { isPhoneProved, readAccount } from '../../accounts/accounts'
import { acceptCode } from '../../accounts/codes'
import { onSignIn } from '../../accounts/joining'
import { noteOrder, notePayment } from '../../people/customers'
import { noteRecipient } from '../../people/phones'
import { lockedOrder, parcelsOf, saleOf, type Order } from '../order'

/** An order by the link that its customer was sent; somebody's account may have it by now. */
export async function orderOfLink(db: Db, { userId }: Caller, orderId: string, key: string) {
  const order = await lockedOrder(db, orderId)
  if (order.side !== 'album' || order.shareKey !== key) refuse('订单不存在')
  if (order.sellerId === userId) refuse('这是您自己的订单')
  if (order.buyerId && order.buyerId !== userId) refuse('该订单已归入买家账号，请由买家登录后付款')
  return order
}

/** An order that nobody's account had is among somebody's purchases from now on. */
export async function claim(db: Db, order: Order, buyerId: string): Promise<Order> {
  if (order.buyerId || !buyerId) return order
  const claimed = { ...order, buyerId }
  const parcels = await parcelsOf(db, order.id)
  const sale = saleOf(claimed, parcels)
  await db.update(shopOrder).set({ buyerId }).where(eq(shopOrder.id, order.id))
  await noteOrder(db, { ...sale, orderId: order.id })
  if (parcels.some(({ payTime, state }) => payTime && !isIn(state, 'calledOff')))
    await notePayment(db, { ...sale, paid: order.total })
  const senders = parcels.filter(({ deliveryTime }) => deliveryTime).map((one) => one.supplierId)
  if (senders.length) await noteRecipient(db, [...new Set(senders)], claimed)
  return claimed
}

/**
 * A link is forwarded; the phone that the seller has written on the order is its customer's, unless the parcel
 * goes out in somebody else's name: to a customer of theirs.
 */
export async function claimByPhone(db: Db, userId: string) {
  if (!(await isPhoneProved(db, userId))) return
  const { phone } = await readAccount(db, userId)
  const orders = await db
    .select()
    .from(shopOrder)
    .where(
      and(
        eq(shopOrder.receivingPhone, phone),
        sql`${shopOrder.receivingPhone} <> ''`,
        eq(shopOrder.side, 'album'),
        eq(shopOrder.buyerId, ''),
        eq(shopOrder.shipperName, ''),
        ne(shopOrder.sellerId, userId),
      ),
    )
    .orderBy(shopOrder.id)
    .for('update')
  for (const order of orders) await claim(db, order, userId)
}
onSignIn(claimByPhone)

/** The parcels on their way to a phone from one shop, whoever of its people sent them. */
export async function parcelsTo(
  db: Db,
  { sellerId, phone, code }: { sellerId: string; phone: string; code: string },
  from: string,
): Promise<AwaitedParcel[]> {
  await acceptCode(db, phone, codePurposes.parcels, code, from)
  const { supplierId, distributorId, staffId, deliveryTime, logisticsNumber } = orderParcel
  const rows = await db
    .select({ parcel: orderParcel })
    .from(shopOrder)
    .innerJoin(orderParcel, eq(orderParcel.orderId, shopOrder.id))
    .where(
      and(
        eq(shopOrder.receivingPhone, phone),
        sql`${shopOrder.receivingPhone} <> ''`,
        or(eq(supplierId, sellerId), eq(distributorId, sellerId), eq(staffId, sellerId)),
        isNotNull(deliveryTime),
        ne(logisticsNumber, ''),
      ),
    )
    .orderBy(desc(deliveryTime), desc(orderParcel.id))
    .limit(50)
  return rows
    .filter(({ parcel }) => !isIn(parcel.state, 'calledOff'))
    .map(({ parcel }) => ({
      logisticsCompany: parcel.logisticsCompany,
      logisticsNumber: parcel.logisticsNumber,
      state: parcel.signedTime || parcel.receivingTime ? '已签收' : '运输中',
    }))
}
