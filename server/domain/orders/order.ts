import { and, eq, inArray, ne } from 'drizzle-orm'
import {
  orderSteps,
  type MallOrderStatus,
  type OrderStep,
  type Step,
} from '@contract/rules/mallOrder'
import { packageTotal } from '@contract/rules/orderMoney'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { mallItem, mallOrder, mallPackage } from '../../db/schema'
import { found, refuse } from '../../refusal'

export type Order = typeof mallOrder.$inferSelect
export type Package = typeof mallPackage.$inferSelect
export type Item = typeof mallItem.$inferSelect

/** Locked until the transaction ends, so that its amounts and state stay what they are. */
export async function lockedOrder(db: Db, orderId: string) {
  const [row] = await db.select().from(mallOrder).where(eq(mallOrder.id, orderId)).for('update')
  return found(row, '订单不存在')
}

export async function orderOfBuyer(db: Db, caller: Caller, orderId: string) {
  const order = await lockedOrder(db, orderId)
  return order.buyerId === caller.userId ? order : refuse('订单不存在')
}

export const packagesOf = (db: Db, orderId: string) =>
  db.select().from(mallPackage).where(eq(mallPackage.orderId, orderId)).orderBy(mallPackage.id)

export const itemsOf = (db: Db, orderId: string) =>
  db.select().from(mallItem).where(eq(mallItem.orderId, orderId)).orderBy(mallItem.id)

const isStaff = ({ userId, shopId }: Caller) => userId !== shopId

/** Whether the caller's shop sends a package. Staff have the orders that came through their own. */
export const sends = (caller: Caller, order: Order, pack: Package) =>
  pack.supplierId === caller.shopId && (!isStaff(caller) || order.staffId === caller.userId)

/** The same as a condition. */
export const sentBy = (caller: Caller) =>
  and(
    eq(mallPackage.supplierId, caller.shopId),
    isStaff(caller) ? eq(mallOrder.staffId, caller.userId) : undefined,
  )

/** By which mark an order is off the list of the caller, who sent it. */
export const hiddenMark = (caller: Caller) =>
  isStaff(caller) ? 'hiddenForStaff' : 'hiddenForSupplier'

/** An order with the packages that the caller's shop sends. */
export async function orderOfSupplier(
  db: Db,
  caller: Caller,
  orderId: string,
  packageId?: string,
): Promise<{ order: Order; packages: Package[] }> {
  const order = await lockedOrder(db, orderId)
  const packages = (await packagesOf(db, orderId)).filter(
    (pack) => sends(caller, order, pack) && (!packageId || pack.id === packageId),
  )
  return packages.length ? { order, packages } : refuse('订单不存在')
}

const stands: Record<MallOrderStatus, string> = {
  1: '订单还没有付款',
  2: '订单已付款，等待发货',
  3: '订单已发货',
  5: '订单已完成',
  6: '订单已取消',
  7: '订单已关闭',
}

/** Refuses a step that isn't legal in a state, with the reason. */
export function checkStep(name: OrderStep, status: MallOrderStatus, paymentMethod = '') {
  const step: Step = orderSteps[name]
  if (!step.from.includes(status)) refuse(stands[status])
  if (step.offline !== undefined && step.offline !== (paymentMethod === '5'))
    refuse(step.offline ? '该订单不是线下付款订单' : '该订单请与店主线下付款')
}

/** Takes an order a step on, or refuses: the second of two requests changes nothing. */
export async function stepOrder(
  db: Db,
  order: Order,
  name: OrderStep,
  changes: Partial<Order> = {},
): Promise<Order> {
  checkStep(name, order.status, order.paymentMethod)
  const step: Step = orderSteps[name]
  const [moved] = await db
    .update(mallOrder)
    .set({ ...changes, status: step.to ?? order.status })
    .where(and(eq(mallOrder.id, order.id), inArray(mallOrder.status, [...step.from])))
    .returning()
  return moved ?? refuse('订单状态已变化，请刷新后重试')
}

/** The same for packages, which have states of their own once they are paid. */
export async function stepPackages(
  db: Db,
  packages: Package[],
  name: OrderStep,
  changes: Partial<Package> = {},
) {
  const step: Step = orderSteps[name]
  for (const { state } of packages) checkStep(name, state)
  const ids = packages.map(({ id }) => id)
  const moved = await db
    .update(mallPackage)
    .set({ ...changes, ...(step.to ? { state: step.to } : {}) })
    .where(and(inArray(mallPackage.id, ids), inArray(mallPackage.state, [...step.from])))
    .returning()
  return moved.length === ids.length ? moved : refuse('订单状态已变化，请刷新后重试')
}

export const sum = <T>(rows: T[], amount: (row: T) => number) =>
  rows.reduce((total, row) => total + amount(row), 0)

export const sumsOf = (packages: Package[]) => ({
  goods: sum(packages, ({ goods }) => goods),
  coupon: sum(packages, ({ coupon }) => coupon),
  freight: sum(packages, ({ freight }) => freight),
  total: sum(packages, packageTotal),
})

/** Writes the sums of the packages that aren't closed into the order. */
export async function addUp(db: Db, orderId: string) {
  const open = await db
    .select()
    .from(mallPackage)
    .where(and(eq(mallPackage.orderId, orderId), ne(mallPackage.state, '7')))
  const [order] = await db
    .update(mallOrder)
    .set(sumsOf(open))
    .where(eq(mallOrder.id, orderId))
    .returning()
  return order!
}
