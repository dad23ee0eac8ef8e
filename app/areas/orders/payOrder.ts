import type { PaymentStart } from '@contract/families/mallOrderApi'
import { pay, type PaymentResult } from '@/platform/payment'
import { tell } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { readBoughtOrder } from './reads'

/** As the checkout counts them: 1 Alipay, 2 WeChat, 3 wallet, 8 goods money, 9 stored value. */
export type PaymentChoice = 1 | 2 | 3 | 8 | 9

/** The wallet is 3 on the screen and 4 to the server, where 3 is the mini program. */
const methods = { 1: '1', 2: '2', 3: '4', 8: '8', 9: '9' } as const

export interface PayWish {
  orderId: string
  remark: string
  payPassword: string
  /** What the screen shows. */
  orderTotalAmount: string
  /** What the wallet adds to stored value, in yuan. */
  balance?: string
}

export function payAtCashier({ alipay, wxpay }: PaymentStart): Promise<PaymentResult> {
  return alipay ? pay('alipay', alipay) : pay('wxpay', wxpay ?? '')
}

/** The server knows, whatever was lost on the way; undefined where it can't be asked. */
export async function isPaid(orderId: string) {
  const reply = await readBoughtOrder(orderId, { quiet: true })
  return succeeded(reply) ? !!reply.data.payTime : undefined
}

/** Whether the order is paid now, whatever was lost on the way; undefined when nobody knows. */
export async function payOrder(choice: PaymentChoice, wish: PayWish): Promise<boolean | undefined> {
  const reply = await request.post('/api/mallOrderApi/orderPayment', {
    paymentMethod: methods[choice],
    ...wish,
  })
  if (!succeeded(reply)) return isPaid(wish.orderId)
  if (choice !== 1 && choice !== 2) return true
  return paidAtCashier(wish.orderId, reply.data)
}

/** The same for a payment that was begun already. */
export async function paidAtCashier(orderId: string, start: PaymentStart) {
  // Also after a cancelling: it may have been paid in another way, or by the try before.
  const result = await payAtCashier(start)
  const paid = await isPaid(orderId)
  // Closed or re-priced while somebody was paying.
  if (result === 'done' && paid === false) await tell('订单已变化，本次付款已原路退回')
  return paid ?? (result === 'done' || undefined)
}

/** From the goods money and, for the rest, the wallet; both in yuan. */
export async function payMixed(
  { orderId, remark, payPassword }: PayWish,
  amounts: { balance: string; distributorPrice: string },
): Promise<boolean | undefined> {
  const reply = await request.post('/api/mallOrderApi/orderMixedPayment', {
    orderId,
    remark,
    payPassword,
    ...amounts,
  })
  return succeeded(reply) || isPaid(orderId)
}
