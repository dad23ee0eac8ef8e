/*
 * Creates a top-up order, hands it to the cashier and reports 'paid' to the screen that asked. Two
 * paths can lead to `finish`: the cashier's callback and a timer that asks the server. The
 * payment's id is kept as a draft, so watching can go on when the screen shows again.
 */
import { payStates } from '@contract/rules/wallet'
import { useCashier } from '@/platform/payment'
import { toast, whileBusy } from '@/shell/feedback'
import { onClose, onShow, useAnswer, useDraft } from '@/shell/screen'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/**
 * With 5000 ms between them, the 12 checks run from second 5 to second 60, and the tick at second
 * 65 stops the timer and tells the buyer.
 */
const checksAllowed = 12
const pause = 5000

/** Pays in, by WeChat, what a partner's goods money lacks for an order. */
export function useTopUp(price: string, orderId: string) {
  const answer = useAnswer<'pages/shopMall/order/recharge'>()
  /** Kept for an app that was left to pay. */
  const payId = useDraft('payId', '')
  let checks = 0
  let timer: ReturnType<typeof setInterval> | undefined
  let finished = false

  const stopWatching = () => {
    clearInterval(timer)
    timer = undefined
  }

  /** Two may say so; the first one counts. */
  function finish() {
    if (finished) return
    finished = true
    stopWatching()
    answer('paid')
  }
  const cashier = useCashier(finish)

  async function isPaid() {
    const reply = await request.get(
      '/api/storedValueApi/doGetDistributorRechargeOrderState',
      { payId: payId.value },
      { quiet: true },
    )
    return succeeded(reply) && reply.data.payState === payStates.paid
  }

  async function check() {
    if (checks >= checksAllowed) {
      stopWatching()
      return toast('尚未支付成功，请确认是否支付成功')
    }
    checks++
    // The timer may have been stopped while the reply was on its way; then a late 'paid' is
    // dropped.
    if (!(await isPaid()) || !timer) return
    toast('支付成功')
    finish()
  }

  /** The phone's word may come late or never. */
  function watchServer() {
    // One timer at a time. `checks` isn't set back, so showing the screen again grants no new
    // checks.
    if (payId.value && checks < checksAllowed && !timer && !finished)
      timer = setInterval(check, pause)
  }
  onShow(watchServer)
  onClose(stopWatching)

  return useSubmitOnce(async () => {
    if (!(await whileBusy(cashier.isFree))) return
    const reply = await request.post('/api/storedValueApi/createDistributorRechargeOrder', {
      price,
      shopOrderInfoId: orderId,
    })
    if (!succeeded(reply)) return
    payId.value = reply.data.payId
    if ((await cashier.pay({ wxpay: reply.data.wxpay })) === 'paid') return true
    watchServer()
  })
}
