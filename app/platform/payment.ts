import type { PaymentStart } from '@contract/families/mallOrderApi'
import { screenAddress } from '@/shell/address'
import { config } from '@/shell/config'
import { tell, toast } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { topScreen } from '@/shell/stack'
import { timeLimit } from '@/shell/timeLimit'
import { leaveFor } from './leave'
import { hasWindow, openOverlay } from './overlay'
import { storage } from './storage'

/** How a payment ended; "unknown" where nobody can be asked, so whoever pays again may pay twice. */
export type PaymentEnd = 'paid' | 'notPaid' | 'unknown'

const words: Record<PaymentEnd, string> = {
  paid: '支付成功',
  notPaid: '支付失败',
  unknown: '支付结果确认中，请稍后查看',
}

/** A provider takes payments in a window of its own, for which the app is left. */
export const leavesToPay = () => !hasWindow('cashier')

const left = 'leftToPay'
/** Who is quick to pay leaves before this app has asked how an earlier payment went. */
let leaving = ''

/** The server's word, for which it asks the provider. */
async function endOf(key: string): Promise<PaymentEnd> {
  const signal = timeLimit(10_000)
  const reply = await fetch(`/pay/${key}/state`, { signal }).catch(() => undefined)
  if (!reply?.ok) return 'unknown'
  return (await reply.json()).paid ? 'paid' : 'notPaid'
}

/** A payment is named by the order string with which the cashier begins. */
const keyOf = ({ alipay, wxpay = '' }: PaymentStart) => alipay ?? wxpay

/**
 * Leads to the cashier, waits, says how the payment ended, and answers it. `isPaidElse`: what it is for may
 * have been paid in another way meanwhile.
 */
export async function payAtCashier(
  start: PaymentStart,
  isPaidElse = async () => false,
): Promise<PaymentEnd> {
  const provider = start.alipay ? 'alipay' : 'wechat'
  const key = keyOf(start)
  let told: PaymentEnd = 'unknown'
  if (!leavesToPay()) told = await payAtPlayed(provider, key)
  else if (config.paymentWays.includes(provider)) {
    const to = screenAddress(topScreen()!)
    leaving = key
    await leaveFor(`/pay/${key}?${new URLSearchParams({ to })}`, left, key)
  } else {
    await tell('暂不支持在线支付，请选择其他付款方式')
    return 'notPaid'
  }
  let end = await endOf(key)
  if (end === 'unknown') end = told
  if (end === 'notPaid' && (await isPaidElse())) end = 'paid'
  // What it was for has changed meanwhile.
  if (told === 'paid' && end === 'notPaid') await tell('本次付款没有生效，已原路退回')
  else toast(words[end])
  return end
}

/**
 * A played cashier stands in a frame over the app, so no browser can take it for an unwanted window. It tells
 * the app how it went by `parent.postMessage({ cashier: 'done' | 'cancelled' }, origin)`.
 */
async function payAtPlayed(provider: 'alipay' | 'wechat', order: string): Promise<PaymentEnd> {
  const address = `/outside/cashier?${new URLSearchParams({ order })}`
  const title = provider === 'alipay' ? '支付宝' : '微信支付'
  return (await openOverlay<PaymentEnd>('cashier', { address, title })) ?? 'unknown'
}

/**
 * Pays for what somebody could pay twice: no payment begins before one knows how the last one ended, also in
 * an app that was left for it and has started anew.
 */
export function useCashier(onPaid: () => unknown) {
  const begun = useDraft('begun', '')
  function end(how: PaymentEnd) {
    if (how !== 'unknown') begun.value = ''
    if (how === 'paid') onPaid()
    return how
  }
  // How it went is told by the start.
  if (begun.value) void endOf(begun.value).then(end)
  return {
    /** Whether another payment may begin; where not, it says why. */
    async isFree() {
      if (!begun.value) return true
      const how = end(await endOf(begun.value))
      if (how !== 'notPaid') toast(words[how])
      return how === 'notPaid'
    },
    async pay(start: PaymentStart) {
      begun.value = keyOf(start)
      return end(await payAtCashier(start))
    },
  }
}

/** Says in an app that has started anew how the payment went for which it was left. */
export async function tellOfPayment() {
  const key = storage.get<string>(left)
  if (!key || key === leaving) return
  const end = await endOf(key)
  // The next start asks again.
  if (end !== 'unknown') storage.remove(left)
  toast(words[end])
}
