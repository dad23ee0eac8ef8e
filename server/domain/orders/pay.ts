import { and, eq, gte, inArray, sql } from 'drizzle-orm'
import { secondsLeftToPay } from '@contract/rules/mallOrder'
import { packageTotal, rebateOf, splitGoodsPayment } from '@contract/rules/orderMoney'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { mallItem, mallOrder, userCoupon } from '../../db/schema'
import { refuse } from '../../refusal'
import {
  goodsMoneyOf,
  goodsMoneySupplier,
  moveGoodsMoney,
  noGoodsMoney,
} from '../wallet/goodsMoney'
import {
  balanceOf,
  checkPayPassword,
  holdMoney,
  moveMoney,
  onPaid,
  refundPayment,
  startPayment,
  takeBackMoney,
} from '../wallet/wallet'
import {
  checkStep,
  lockedOrder,
  orderOfBuyer,
  orderOfSupplier,
  packagesOf,
  stepOrder,
  stepPackages,
  type Order,
  type Package,
} from './order'

export interface PayWish {
  orderId: string
  remark: string
  payPassword: string
  /** What the buyer was shown; another total is refused. */
  total?: number
}

async function payable(db: Db, caller: Caller, { orderId, remark, total }: PayWish) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkStep('pay', order.status, order.paymentMethod)
  if (secondsLeftToPay(+order.createTime, +now()) <= 0) refuse('订单已超时关闭')
  if (!order.receivingId) refuse('请选择收货地址')
  if (total !== undefined && total !== order.total) refuse('订单金额已变化，请确认后重新支付')
  await db.update(mallOrder).set({ remark }).where(eq(mallOrder.id, orderId))
  return { ...order, remark }
}

/** Answers the provider's order string. The order is paid when the provider says so. */
export async function payByProvider(
  db: Db,
  caller: Caller,
  wish: PayWish,
  provider: 'alipay' | 'wechat',
) {
  const { id, total } = await payable(db, caller, wish)
  if (!total) refuse('该订单无需在线支付，请选择余额')
  return startPayment(db, {
    provider,
    purpose: 'mallOrder',
    refId: id,
    cents: total,
    userId: caller.userId,
  })
}

onPaid('mallOrder', async (db, payment) => {
  const order = await lockedOrder(db, payment.refId)
  // Closed, paid in another way or re-priced meanwhile: the money goes back.
  if (order.status !== '1' || order.total !== payment.cents)
    return refundPayment(db, payment.id, payment.cents)
  await settle(db, order, {
    paymentMethod: payment.provider === 'alipay' ? '1' : '2',
    paymentId: payment.id,
  })
})

export async function payFromWallet(db: Db, caller: Caller, wish: PayWish) {
  await checkPayPassword(db, caller, wish.payPassword)
  const order = await payable(db, caller, wish)
  await chargeWallet(db, order, order.total)
  await settle(db, order, { paymentMethod: '4' })
}

const chargeWallet = (db: Db, order: Order, cents: number) =>
  moveMoney(db, {
    userId: order.buyerId,
    cents: -cents,
    category: 2,
    title: '购买商品',
    orderId: order.id,
  })

/** `told` is the split that the buyer was shown; another one is refused. */
export async function payFromGoodsMoney(
  db: Db,
  caller: Caller,
  wish: PayWish,
  told?: { fromWallet: number; fromGoodsMoney: number },
) {
  await checkPayPassword(db, caller, wish.payPassword)
  const order = await payable(db, caller, wish)
  const supplierId = await goodsMoneySupplier(db, caller.userId, order.id)
  if (!supplierId) return refuse(noGoodsMoney)
  const { left } = await goodsMoneyOf(db, caller.userId, supplierId)
  const split = splitGoodsPayment(order.total, left, await balanceOf(db, caller.userId))
  if (split.kind === 'short') return refuse('货款余额不足，请先充值')
  if (split.kind !== (told ? 'mixed' : 'enough')) return refuse('货款余额已变化，请重新确认支付')
  if (
    told &&
    (told.fromWallet !== split.fromWallet || told.fromGoodsMoney !== split.fromGoodsMoney)
  )
    refuse('支付金额已变化，请重新确认支付')
  await moveGoodsMoney(db, {
    partnerId: caller.userId,
    supplierId,
    cents: -split.fromGoodsMoney,
    category: 202,
    title: '购买商品',
    orderId: order.id,
  })
  if (split.fromWallet) await chargeWallet(db, order, split.fromWallet)
  await settle(db, order, { paymentMethod: '8', goodsMoney: split.fromGoodsMoney })
}

/** The seller has the money already, outside the app. */
export async function collectOffline(db: Db, caller: Caller, orderId: string) {
  const { order } = await orderOfSupplier(db, caller, orderId)
  const paid = await stepOrder(db, order, 'collect', { payTime: now() })
  await followPayment(db, paid)
}

async function settle(db: Db, order: Order, how: Partial<Order>) {
  const paid = await stepOrder(db, order, 'pay', { ...how, payTime: now() })
  await followPayment(db, paid)
}

async function followPayment(db: Db, order: Order) {
  const unpaid = (await packagesOf(db, order.id)).filter(({ state }) => state === '1')
  const packages = await stepPackages(db, unpaid, 'pay')
  await db.update(userCoupon).set({ state: '2' }).where(eq(userCoupon.orderId, order.id))
  for (const share of packages.flatMap((pack) => shares(order, pack))) await holdMoney(db, share)
}

/** Who gets what of a paid package when the buyer has it. Goods money was paid in advance. */
function shares(order: Order, pack: Package) {
  if (order.paymentMethod === '5') return []
  const rebate = rebateOf(pack)
  const sale = {
    orderId: order.id,
    userId: pack.supplierId,
    cents: packageTotal(pack) - rebate - order.goodsMoney,
    category: 8,
    title: '销售收入',
    partnerId: pack.distributorId,
  }
  const earned = {
    orderId: order.id,
    userId: pack.distributorId,
    cents: rebate,
    category: 10,
    title: '分销佣金',
    partnerId: '',
  }
  return [sale, earned].filter(({ cents }) => cents > 0)
}

/** Gives the buyer a part of a paid order back by the way it came, never more than was paid. */
async function payBack(db: Db, order: Order, cents: number) {
  const { paymentMethod, buyerId, id: orderId } = order
  if (!cents || paymentMethod === '5') return
  const [booked] = await db
    .update(mallOrder)
    .set({ refunded: sql`${mallOrder.refunded} + ${cents}` })
    .where(
      and(eq(mallOrder.id, orderId), gte(sql`${mallOrder.total} - ${mallOrder.refunded}`, cents)),
    )
    .returning()
  if (!booked) return refuse('退款金额超出订单金额')
  if (order.paymentId) return refundPayment(db, order.paymentId, cents)
  // Of a payment from two sources the wallet's part goes back first.
  const fromWallet = booked.total - booked.goodsMoney
  const toWallet = Math.min(cents, Math.max(0, fromWallet - (booked.refunded - cents)))
  await moveMoney(db, {
    userId: buyerId,
    cents: toWallet,
    category: 24,
    title: '订单退款',
    orderId,
  })
  if (cents > toWallet)
    await moveGoodsMoney(db, {
      partnerId: buyerId,
      supplierId: (await packagesOf(db, orderId))[0]!.supplierId,
      cents: cents - toWallet,
      category: 203,
      title: '订单退款',
      orderId,
    })
}

/** Closes the money side of paid packages that won't be sent. */
export async function undoPayment(db: Db, order: Order, packages: Package[]) {
  for (const pack of packages) {
    for (const { userId, cents } of shares(order, pack))
      await takeBackMoney(db, order.id, { userId, cents })
    await payBack(db, order, packageTotal(pack))
  }
  // So that no after-sale case can ask for the same money again.
  const ids = packages.map(({ id }) => id)
  if (order.paymentMethod !== '5')
    await db
      .update(mallItem)
      .set({ refundState: '3' })
      .where(and(eq(mallItem.orderId, order.id), inArray(mallItem.packageId, ids)))
}
