import { tell } from '@/shell/feedback'
import { hasWindow, openOverlay } from './overlay'

/** "unknown": the cashier was left without a word, so the server must be asked whether it was paid. */
export type PaymentResult = 'done' | 'cancelled' | 'unknown'

/**
 * Hands the server's order string to the cashier and waits. The cashier stands in a frame over the
 * app, so no browser can take it for an unwanted window. It tells the app how it went by
 * `parent.postMessage({ cashier: 'done' | 'cancelled' }, origin)`.
 */
export async function pay(
  provider: 'alipay' | 'wxpay',
  orderString: string,
): Promise<PaymentResult> {
  if (!hasWindow('cashier')) {
    await tell('暂不支持在线支付，请选择其他付款方式')
    return 'cancelled'
  }
  const address = `/outside/cashier?${new URLSearchParams({ provider, order: orderString })}`
  const props = { address, title: provider === 'alipay' ? '支付宝' : '微信支付' }
  return (await openOverlay<PaymentResult>('cashier', props)) ?? 'unknown'
}
