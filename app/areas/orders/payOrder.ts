import type { PaymentStart } from '@contract/families/mallOrderApi'
import { pay, type PaymentResult } from '@/platform/payment'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'

/** As the checkout counts them: 1 Alipay, 2 WeChat, 3 wallet, 8 goods money. */
export type PaymentChoice = 1 | 2 | 3 | 8

/** The wallet is 3 on the screen and 4 to the server, where 3 is the mini program. */
const methods = { 1: '1', 2: '2', 3: '4', 8: '8' } as const

export interface PayWish {
  orderId: string
  remark: string
  payPassword: string
}

export function payAtCashier({ alipay, wxpay }: PaymentStart): Promise<PaymentResult> {
  return alipay ? pay('alipay', alipay) : pay('wxpay', wxpay ?? '')
}

/** Asked where a reply or the phone's word was lost. The server knows. */
export async function isPaid(orderId: string) {
  const reply = await request.get(
    '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys',
    { userId: store.userInfo.userId, orderId },
    { quiet: true },
  )
  return succeeded(reply) && !!reply.data.payTime
}

/** Whether the order is paid now, whatever was lost on the way. */
export async function payOrder(
  choice: PaymentChoice,
  wish: PayWish & { shownAmount: string },
): Promise<boolean> {
  const reply = await request.post('/api/mallOrderApi/orderPayment', {
    userId: store.userInfo.userId,
    paymentMethod: methods[choice],
    ...wish,
  })
  if (!succeeded(reply)) return isPaid(wish.orderId)
  if (choice === 3 || choice === 8) return true
  const result = await payAtCashier(reply.data)
  return result === 'done' || (result === 'unknown' && isPaid(wish.orderId))
}

/** From the goods money and, for the rest, the wallet; both in yuan. */
export async function payMixed(
  wish: PayWish,
  amounts: { balance: string; distributorPrice: string },
): Promise<boolean> {
  const userId = store.userInfo.userId
  const reply = await request.post('/api/mallOrderApi/orderMixedPayment', {
    userId,
    ...wish,
    ...amounts,
  })
  return succeeded(reply) || isPaid(wish.orderId)
}
