import { computed, reactive, ref } from 'vue'
import type { MallCheckout } from '@contract/families/mallOrderApi'
import { toCents, yuan } from '@contract/rules/money'
import { splitGoodsPayment } from '@contract/rules/orderMoney'
import { sum } from '@contract/rules/sum'
import { savedBy } from '@/areas/marketing/coupons/couponTexts'
import { readCouponsFor } from '@/areas/marketing/reads'
import { useContactCard } from '@/areas/people/contactCard'
import { ask, tell, toast, whileBusy } from '@/shell/feedback'
import { onAnswer, onShow, useDraft, useScreen } from '@/shell/screen'
import { mayI } from '@/session/account'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { translated } from '@/server/words'
import { useSubmitOnce } from '@/shell/submitOnce'
import {
  firstWay,
  isAtCashier,
  isOffered,
  payMixed,
  payOrder,
  type PaymentChoice,
} from './payOrder'
import { usePickedAddress } from './pickedAddress'
import { useRemark } from './remark'
import { readGoodsMoney } from './reads'
import { sumText } from '@/shell/sumText'

/** An unpaid order from its address to its payment. `shown`: what its goods cost where they were chosen. */
export function useCheckout(orderId: string, shown?: string) {
  const { openScreen, replaceScreen } = useScreen()
  const shop = useViewedShop()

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
  const { data: owned, load: readCoupons } = useReading((options) =>
    readCouponsFor(orderId, { limit: 1000, offset: 1 }, options),
  )
  const coupons = computed(() => {
    const products = order.value?.goodsTotalPrice ?? '0'
    const savings = (owned.value?.list ?? []).map((one) => savedBy(one, products))
    return {
      total: savings.length,
      usable: savings.filter(Boolean).length,
      /** By the best of them. */
      saves: yuan(Math.max(0, ...savings)),
    }
  })
  const offersGoodsMoney = ref(shop.isOwn && mayI('resell'))
  const goodsMoney = ref('0')
  const usual = firstWay('alipay', 'wechat', 'wallet')
  const choice = useDraft<PaymentChoice>('choice', offersGoodsMoney.value ? 'goodsMoney' : usual)
  const remark = useRemark(orderId)
  const asksPassword = ref(false)
  const digits = ref('')
  const seller = useContactCard()

  /** Money that was paid in ahead and is about to be used. */
  const ahead = computed(() =>
    choice.value === 'storedValue'
      ? { name: '储值', left: order.value?.storedValue ?? '' }
      : { name: '货款', left: goodsMoney.value },
  )
  const split = computed(() => {
    const { orderTotalAmount, walletBalance } = order.value ?? {}
    const [total, wallet] = [toCents(orderTotalAmount, 0), toCents(walletBalance, 0)]
    return choice.value === 'goodsMoney' || choice.value === 'storedValue'
      ? splitGoodsPayment(total, toCents(ahead.value.left, 0), wallet)
      : ({ kind: 'enough' } as const)
  })
  /** The sum that the money paid in ahead lacks, in yuan. */
  const missing = computed(() => {
    const now = split.value
    if (now.kind === 'short') return yuan(now.toTopUp)
    return yuan(now.kind === 'mixed' ? now.fromWallet : 0)
  })

  /** A buyer who chose from an old screen pays today's price, and hears so. */
  const compared = useDraft('compared', !shown)
  function comparePrices({ list }: MallCheckout) {
    if (compared.value) return
    compared.value = true
    const costs = list.map((item) => toCents(item.originalGoodsPrice, 0) * Number(item.num))
    const now = sum(costs)
    if (now !== toCents(shown)) void tell(`商品价格已由${sumText(shown)}变为${sumText(yuan(now))}`)
  }

  let usedDefault = false
  let paid = false

  async function load() {
    if (paid) return
    const now = await read()
    if (paid) return
    // Nothing to pay here any more: its own page tells what became of it.
    if (refusal.value) return replaceScreen('pages/shopMall/order/orderinfo', { id: orderId })
    if (!now) return
    comparePrices(now)
    if (now.orderTotalAmount === '0') choice.value = 'wallet'
    else if (choice.value === 'storedValue' && !now.storedValue) choice.value = usual
    if (!now.receivingId && !usedDefault) await useDefaultAddress()
    await readCoupons({ quiet: true })
  }

  async function useDefaultAddress() {
    usedDefault = true
    const reply = await request.post('/api/mallOrderApi/updateDefaultReceiving', { orderId })
    if (succeeded(reply) && reply.data.isRefresh) await load()
    // The first address may be added on the way.
    else usedDefault = false
  }

  async function countGoodsMoney() {
    if (!offersGoodsMoney.value) return
    const reply = await readGoodsMoney({ orderId })
    if (!succeeded(reply)) return
    goodsMoney.value = reply.data.surplusPrice || '0'
    if (reply.data.surplusPrice) return
    offersGoodsMoney.value = false
    if (choice.value === 'goodsMoney') choice.value = usual
  }

  async function readAnew() {
    // The goods money may have been topped up on a screen that was left too early, or used elsewhere.
    void countGoodsMoney()
    if (order.value) order.value = { ...order.value, ...picked.pending() }
    await picked.save()
    await load()
  }
  onShow(() => (paid ? showResult() : readAnew()))

  const submit = useSubmitOnce(async () => {
    // The address picked last must be on the order before it is paid.
    await picked.saved()
    if (picked.pending()) await readAnew()
    const now = order.value
    if (!now || picked.pending() || paid) return
    if (!now.receivingId) return toast('请选择收货地址')
    if (now.isOfflineOrder) return settleOutside(now)
    if (isAtCashier(choice.value)) {
      const done = await payOrder(choice.value, wishOf(now))
      if (done) return celebrate()
      if (done === false) toast('支付失败')
      return void readAnew()
    }
    const lacking = lacks(now)
    if (lacking) return toast(lacking)
    if (!now.isPayPassword) {
      if (await ask('是否前往设置支付密码'))
        openScreen('pages/shopMall/person/changepay', { phone: now.phone })
      return
    }
    digits.value = ''
    asksPassword.value = true
  })

  /** Why the chosen money can't pay; nobody should set a password for that. */
  function lacks({ orderTotalAmount, walletBalance }: MallCheckout) {
    if (choice.value === 'wallet')
      return toCents(walletBalance, 0) < toCents(orderTotalAmount, 0) ? '余额不足' : ''
    if (split.value.kind !== 'short') return ''
    if (choice.value === 'storedValue') return '储值和余额不足，请选择其他支付方式'
    return isOffered('wechat') ? '' : '货款余额不足，请联系供货商充值'
  }

  /** The seller, who collects the money, hears of the order by this, and reads the remark. */
  async function settleOutside({ sellerUserId }: MallCheckout) {
    const fields = { orderId, remark: remark.value }
    const reply = await whileBusy(() => request.post('/api/mallOrderApi/updateOrderRemark', fields))
    return succeeded(reply) && seller.open(sellerUserId)
  }

  const wishOf = ({ orderTotalAmount }: MallCheckout, payPassword = '') => ({
    orderId,
    remark: remark.value,
    payPassword,
    orderTotalAmount,
  })

  const confirm = useSubmitOnce(async (payPassword: string) => {
    const wish = wishOf(order.value!, payPassword)
    const done = await whileBusy(() => {
      const balance = missing.value
      if (choice.value === 'storedValue') return payOrder(choice.value, { ...wish, balance })
      return choice.value === 'goodsMoney' && split.value.kind === 'mixed'
        ? payMixed(wish, { balance, distributorPrice: goodsMoney.value })
        : payOrder(choice.value, wish)
    }, '支付中')
    digits.value = ''
    if (done) return celebrate('success')
    void readAnew()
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

  function topUp() {
    openScreen('pages/shopMall/order/recharge', { id: orderId, price: missing.value })
  }
  onAnswer('pages/shopMall/order/recharge', async () => {
    await countGoodsMoney()
    asksPassword.value = false
  })

  function chooseCoupon() {
    if (!coupons.value.usable) return toast('暂无可用优惠券')
    openScreen('pages/shopMall/person/chooseCoupon', {
      id: orderId,
      price: order.value!.goodsTotalPrice,
    })
  }

  return reactive({
    order,
    failed,
    coupons,
    offersGoodsMoney,
    goodsMoney,
    ahead,
    choice,
    remark,
    asksPassword,
    digits,
    seller,
    split,
    missing,
    load,
    submit,
    confirm,
    topUp,
    chooseCoupon,
    chooseAddress: () => openScreen('pages/shopMall/person/address/index'),
  })
}
