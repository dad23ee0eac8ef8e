import { paymentCodes, type PaymentMethod } from '@contract/rules/mallOrder'
import { device } from '@/platform/device'
import { leavesToPay, payAtCashier } from '@/platform/payment'
import { config } from '@/shell/config'
import { request, succeeded } from '@/server/request'
import { readBoughtOrder } from './reads'

/** The ways to pay in the app. */
export type PaymentChoice = Exclude<PaymentMethod, 'miniProgram' | 'parties'>

/** Payments that a provider takes, and whose result the phone tells. */
export const isAtCashier = (choice: PaymentMethod) => choice === 'alipay' || choice === 'wechat'

/** A provider takes payments only where whoever runs the server has connected it. */
export const isOffered = (choice: PaymentMethod) =>
  !isAtCashier(choice) || config.paymentWays.some((way) => way === choice)

/** WeChat's own browser lets nobody go on to Alipay. */
const isReached = (choice: PaymentMethod) =>
  choice !== 'alipay' || !device.inWechat || !leavesToPay()

/** The way that is chosen first. */
export const firstWay = <Way extends PaymentMethod>(...ways: [Way, ...Way[]]): Way =>
  ways.find((way) => isOffered(way) && isReached(way)) ?? ways.find(isOffered) ?? ways.at(-1)!

export interface PayWish {
  orderId: string
  remark: string
  payPassword: string
  /** The amount on the screen. */
  orderTotalAmount: string
  /** The wallet's part beside stored value, in yuan. */
  balance?: string
}

/** The server's answer, whatever was lost on the way. */
export async function isPaid(orderId: string) {
  const reply = await readBoughtOrder(orderId, { quiet: true })
  return succeeded(reply) && !!reply.data.payTime
}

/** Answers whether the order is paid, whatever was lost on the way. */
export async function payOrder(choice: PaymentChoice, wish: PayWish): Promise<boolean> {
  const reply = await request.post('/api/mallOrderApi/orderPayment', {
    paymentMethod: paymentCodes[choice],
    ...wish,
  })
  if (!succeeded(reply)) return isPaid(wish.orderId)
  if (!isAtCashier(choice)) return true
  return (await payAtCashier(reply.data, () => isPaid(wish.orderId))) === 'paid'
}

/** From the goods money and, for the rest, the wallet; both in yuan. */
export async function payMixed(
  { orderId, remark, payPassword }: PayWish,
  amounts: { balance: string; distributorPrice: string },
): Promise<boolean> {
  const reply = await request.post('/api/mallOrderApi/orderMixedPayment', {
    orderId,
    remark,
    payPassword,
    ...amounts,
  })
  return succeeded(reply) || isPaid(orderId)
}
