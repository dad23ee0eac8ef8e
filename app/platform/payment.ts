import { screenAddress } from '@/shell/address'
import { config } from '@/shell/config'
import { tell, toast } from '@/shell/feedback'
import { topScreen } from '@/shell/stack'
import { leaveFor } from './leave'
import { hasWindow, openOverlay } from './overlay'
import { storage } from './storage'

/** "unknown": the cashier was left without a word, so the server must be asked whether it was paid. */
export type PaymentResult = 'done' | 'cancelled' | 'unknown'

type Provider = 'alipay' | 'wxpay'

/** A provider takes payments in a window of its own, for which the app is left. */
export const leavesToPay = () => !hasWindow('cashier')

/**
 * Hands the server's order string to the cashier and waits. A played one stands in a frame over the
 * app, so no browser can take it for an unwanted window. It tells the app how it went by
 * `parent.postMessage({ cashier: 'done' | 'cancelled' }, origin)`.
 */
export async function pay(provider: Provider, orderString: string): Promise<PaymentResult> {
  if (!leavesToPay()) {
    const address = `/outside/cashier?${new URLSearchParams({ provider, order: orderString })}`
    const props = { address, title: provider === 'alipay' ? '支付宝' : '微信支付' }
    return (await openOverlay<PaymentResult>('cashier', props)) ?? 'unknown'
  }
  if (!config.paymentWays.includes(provider === 'alipay' ? 'alipay' : 'wechat')) {
    await tell('暂不支持在线支付，请选择其他付款方式')
    return 'cancelled'
  }
  const to = screenAddress(topScreen()!)
  leaving = orderString
  await leaveFor(`/pay/${orderString}?${new URLSearchParams({ to })}`, left, orderString)
  // The server asks the provider now, and not only in a minute.
  await isPaidBy(orderString)
  return 'unknown'
}

const left = 'leftToPay'
/** Who is quick to pay leaves before this app has asked how an earlier payment went. */
let leaving = ''

/** Undefined where the server can't be asked, or the provider gives it no answer. */
async function isPaidBy(key: string): Promise<boolean | undefined> {
  const reply = await fetch(`/pay/${key}/state`).catch(() => undefined)
  return reply?.ok ? (await reply.json()).paid : undefined
}

/** Says in an app that has started anew how the payment went for which it was left. */
export async function tellOfPayment() {
  const key = storage.get<string>(left)
  if (!key || key === leaving) return
  const paid = await isPaidBy(key)
  // The next start asks again.
  if (paid === undefined) return toast('支付结果确认中，请稍后查看')
  storage.remove(left)
  toast(paid ? '支付成功' : '支付失败')
}
