import { and, eq, inArray, lt, ne, or } from 'drizzle-orm'
import { orderSteps, secondsToPay } from '@contract/rules/mallOrder'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { transaction } from '../../db/transaction'
import { cartLine, freightTemplate, mallItem, mallOrder, mallPackage } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { dropAddressChanges } from './addressChanges'
import {
  addUp,
  checkStep,
  hiddenMark,
  itemsOf,
  lockedOrder,
  orderOfBuyer,
  orderOfSupplier,
  packagesOf,
  sends,
  stepOrder,
  stepPackages,
  type Order,
  type Package,
} from './order'
import { undoPayment } from './pay'
import { returnCoupon } from './prepare'
import { returnStock } from './stock'

/** What an order or some of its packages held goes back: goods, coupon. */
async function letGo(db: Db, order: Order, packages: Package[]) {
  const ids = new Set(packages.map(({ id }) => id))
  // A refunded item's goods went back with its refund.
  const items = (await itemsOf(db, order.id)).filter(
    ({ packageId, refundState }) => ids.has(packageId) && refundState !== '3',
  )
  await returnStock(db, items, order.id)
  if (packages.some(({ coupon }) => coupon)) await returnCoupon(db, order)
}

async function endUnpaid(db: Db, order: Order, name: 'cancel' | 'expire', reason: string) {
  const ended = await stepOrder(db, order, name, { reason, closeTime: now() })
  const packages = (await packagesOf(db, order.id)).filter(({ state }) => state === '1')
  await stepPackages(db, packages, name, { reason })
  await letGo(db, ended, packages)
}

export async function cancelOrder(db: Db, caller: Caller, orderId: string, reason: string) {
  await endUnpaid(db, await orderOfBuyer(db, caller, orderId), 'cancel', reason)
}

/**
 * The supplier won't send its part of an order. What was paid for it goes back the way it came; the
 * order is closed with its last package.
 */
export async function closeBySeller(db: Db, caller: Caller, orderId: string, reason: string) {
  const { order, packages } = await orderOfSupplier(db, caller, orderId)
  const paid = order.status !== '1'
  await stepPackages(db, packages, 'close', { reason })
  await letGo(db, order, packages)
  if (paid) await undoPayment(db, order, packages)
  const rest = (await packagesOf(db, orderId)).filter(({ state }) => state !== '7')
  if (rest.length) return void (paid || (await addUp(db, orderId)))
  await stepOrder(db, order, 'close', { reason, closeTime: now() })
  await dropAddressChanges(db, orderId)
}

/** Closes what nobody has paid within its hour. */
export async function closeUnpaidOrders(db: Db) {
  const due = await db
    .select({ id: mallOrder.id })
    .from(mallOrder)
    .where(
      and(
        inArray(mallOrder.status, [...orderSteps.expire.from]),
        ne(mallOrder.paymentMethod, '5'),
        lt(mallOrder.createTime, new Date(+now() - secondsToPay * 1000)),
      ),
    )
    .limit(500)
  for (const { id } of due)
    await transaction(db, async (tx) => {
      const order = await lockedOrder(tx, id)
      if (order.status === '1') await endUnpaid(tx, order, 'expire', '超时未付款')
    })
}

/** Takes an ended order off the lists of whoever asks; the other side keeps it. */
export async function hideOrder(db: Db, caller: Caller, orderId: string) {
  const order = await lockedOrder(db, orderId)
  const packages = await packagesOf(db, orderId)
  const supplied = packages.filter((pack) => sends(caller, order, pack))
  const distributed = packages.filter(({ distributorId }) => distributorId === caller.shopId)
  const bought = order.buyerId === caller.userId
  if (!bought && !supplied.length && !distributed.length) refuse('订单不存在')
  if (bought) {
    checkStep('hide', order.status)
    await db.update(mallOrder).set({ hiddenForBuyer: true }).where(eq(mallOrder.id, orderId))
  }
  if (supplied.length) await stepPackages(db, supplied, 'hide', { [hiddenMark(caller)]: true })
  if (distributed.length)
    await stepPackages(db, distributed, 'hide', { hiddenForDistributor: true })
}

onErase('orders', {
  owns: [cartLine, freightTemplate],
  async tie(db, userId) {
    const takesPart = or(
      eq(mallOrder.buyerId, userId),
      eq(mallPackage.supplierId, userId),
      eq(mallPackage.distributorId, userId),
    )
    const goesOn = or(inArray(mallPackage.state, ['1', '2', '3']), eq(mallItem.refundState, '2'))
    const [open] = await db
      .select({ id: mallOrder.id })
      .from(mallOrder)
      .innerJoin(mallPackage, eq(mallPackage.orderId, mallOrder.id))
      .innerJoin(mallItem, eq(mallItem.packageId, mallPackage.id))
      .where(and(takesPart, goesOn))
      .limit(1)
    return open ? '您还有未完成的订单，请处理完后再注销' : ''
  },
})

seeds('orders', ['people', 'products', 'addresses'], () => import('./demo'))
