import { reactive, ref } from 'vue'
import type { MallCheckout } from '@contract/families/mallOrderApi'
import { toCents, yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { sumText } from '@contract/rules/sumText'
import { useContactCard } from '@/areas/people/contactCard'
import { ask, tell, toast, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { onShow, useDraft, useScreen } from '@/shell/screen'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { translated } from '@/server/words'
import { useSubmitOnce } from '@/shell/submitOnce'
import { isAtCashier } from './payOrder'
import { usePickedAddress } from './pickedAddress'
import { useRemark } from './remark'
import { usePaymentChoice } from './usePaymentChoice'

/** A buyer who chose from an old screen pays today's price, and hears so once. */
function usePriceNews(shown?: string) {
  const compared = useDraft('compared', !shown)
  return ({ list }: MallCheckout) => {
    if (compared.value) return
    compared.value = true
    const now = sum(list, (item) => toCents(item.originalGoodsPrice, 0) * Number(item.num))
    if (now !== toCents(shown)) void tell(`商品价格已由${sumText(shown)}变为${sumText(yuan(now))}`)
  }
}

/** An unpaid order from its address to its payment. `shown`: what its goods cost where they were chosen. */
export function useCheckout(orderId: string, shown?: string) {
  const { openScreen, replaceScreen } = useScreen()

  const picked = usePickedAddress(orderId)
  const {
    data: order,
    failed,
    refusal,
    load: read,
  } = useReading(async () => {
    const reply = await request.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
    return translated(reply, (data) => ({ ...data, ...picked.pending() }))
  })
  const payment = usePaymentChoice(order)
  const tellPriceNews = usePriceNews(shown)
  const remark = useRemark(orderId)
  const asksPassword = ref(false)
  const digits = ref('')
  const seller = useContactCard()

  let usedDefault = false
  let paid = false

  async function load() {
    if (paid) return
    const now = await read()
    if (paid) return
    // Nothing to pay here any more: its own page tells what became of it.
    if (refusal.value) return replaceScreen('pages/shopMall/order/orderinfo', { id: orderId })
    if (!now) return
    tellPriceNews(now)
    if (!now.receivingId && !usedDefault) await useDefaultAddress()
  }

  async function useDefaultAddress() {
    usedDefault = true
    const reply = await request.post('/api/mallOrderApi/updateDefaultReceiving', { orderId })
    if (succeeded(reply) && reply.data.isRefresh) await load()
    // The first address may be added on the way.
    else usedDefault = false
  }

  async function readAnew() {
    if (order.value) order.value = { ...order.value, ...picked.pending() }
    await picked.save()
    await load()
  }
  let latest: Promise<unknown> = Promise.resolve()
  const renew = () => (latest = readAnew())
  onShow(() => (paid ? showResult() : renew()))

  const submit = useSubmitOnce(async () => {
    // Nobody pays by sums that may be old, nor before the address picked last is on the order.
    const isKnown = () => !failed.value && !picked.pending()
    await latest
    if (!isKnown()) await renew()
    const now = order.value
    if (!now || !isKnown() || paid) return
    // Without an address the tap leads to the addresses.
    if (lacks('order', now)) return
    if (now.isOfflineOrder) return settleOutside(now)
    return isAtCashier(payment.choice.value) ? goToCashier(now) : askPassword(now)
  })

  /** The seller, who collects the money, hears of the order by this, and reads the remark. */
  async function settleOutside({ sellerUserId }: MallCheckout) {
    const fields = { orderId, remark: remark.value }
    const reply = await whileBusy(() => request.post('/api/mallOrderApi/updateOrderRemark', fields))
    return succeeded(reply) && seller.open(sellerUserId)
  }

  const pay = ({ orderTotalAmount }: MallCheckout, payPassword = '') =>
    payment.pay({ orderId, remark: remark.value, payPassword, orderTotalAmount })

  async function goToCashier(now: MallCheckout) {
    if (await pay(now)) return celebrate()
    void renew()
  }

  async function askPassword(now: MallCheckout) {
    const lacking = payment.lacks(now)
    if (lacking) return toast(lacking)
    if (!now.isPayPassword) {
      if (await ask('是否前往设置支付密码'))
        openScreen('pages/shopMall/person/changepay', { phone: now.phone })
      return
    }
    digits.value = ''
    asksPassword.value = true
  }
  const confirm = useSubmitOnce(async (payPassword: string) => {
    const done = await whileBusy(() => pay(order.value!, payPassword), '支付中')
    digits.value = ''
    if (done) return celebrate('success')
    void renew()
  })

  function celebrate(icon?: 'success') {
    paid = true
    remark.value = ''
    asksPassword.value = false
    toast('支付成功', { icon })
    showResult()
    return true
  }
  const showResult = () => replaceScreen('pages/shopMall/order/subsuccess', { id: orderId })

  /** What was missing is asked anew on the way back, whether or not somebody paid. */
  function topUp() {
    asksPassword.value = false
    openScreen('pages/shopMall/order/recharge', { id: orderId, price: payment.shown.missing.value })
  }

  return reactive({
    order,
    failed,
    ...payment.shown,
    remark,
    asksPassword,
    digits,
    seller,
    load: renew,
    submit,
    confirm,
    topUp,
    chooseCoupon() {
      if (!order.value?.coupons.usable) return toast('暂无可用优惠券')
      openScreen('pages/shopMall/person/chooseCoupon', { id: orderId })
    },
    chooseAddress: () => openScreen('pages/shopMall/person/address/index'),
  })
}
