import { computed, type Ref } from 'vue'
import type { MallCheckout } from '@contract/families/mallOrderApi'
import { toCents, yuan } from '@contract/rules/money'
import { splitGoodsPayment } from '@contract/rules/orderMoney'
import { mayI } from '@/session/account'
import { useDraft } from '@/shell/screen'
import {
  firstWay,
  isOffered,
  payMixed,
  payOrder,
  type PaymentChoice,
  type PayWish,
} from './payOrder'

const usual = () => firstWay('alipay', 'wechat', 'wallet')

/** Nothing to pay needs no provider. */
function firstFor({ orderTotalAmount, goodsMoney }: MallCheckout): PaymentChoice {
  if (orderTotalAmount === '0') return 'wallet'
  return goodsMoney && mayI('resell') ? 'goodsMoney' : usual()
}

function canPay(way: PaymentChoice, { orderTotalAmount, goodsMoney, storedValue }: MallCheckout) {
  if (way === 'wallet') return true
  if (way === 'goodsMoney') return !!goodsMoney
  return orderTotalAmount !== '0' && (way !== 'storedValue' || !!storedValue)
}

/** The way in which an order is paid, and how far the money that was paid in ahead reaches. */
export function usePaymentChoice(order: Ref<MallCheckout | undefined>) {
  const tapped = useDraft<PaymentChoice | ''>('choice', '')
  const choice = computed<PaymentChoice>({
    get() {
      const [way, now] = [tapped.value, order.value]
      if (!now) return usual()
      return way && canPay(way, now) ? way : firstFor(now)
    },
    set: (way) => (tapped.value = way),
  })

  /** Money that was paid in ahead and is about to be used. */
  const ahead = computed(() =>
    choice.value === 'storedValue'
      ? { name: '储值', left: order.value?.storedValue ?? '' }
      : { name: '货款', left: order.value?.goodsMoney ?? '' },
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

  /** Why the chosen money can't pay; nobody should set a password for that. */
  function lacks({ orderTotalAmount, walletBalance }: MallCheckout) {
    if (choice.value === 'wallet')
      return toCents(walletBalance, 0) < toCents(orderTotalAmount, 0) ? '余额不足' : ''
    if (split.value.kind !== 'short') return ''
    if (choice.value === 'storedValue') return '储值和余额不足，请选择其他支付方式'
    return isOffered('wechat') ? '' : '货款余额不足，请联系供货商充值'
  }

  function pay(wish: PayWish) {
    const balance = missing.value
    if (choice.value === 'storedValue') return payOrder(choice.value, { ...wish, balance })
    return choice.value === 'goodsMoney' && split.value.kind === 'mixed'
      ? payMixed(wish, { balance, distributorPrice: ahead.value.left })
      : payOrder(choice.value, wish)
  }

  return {
    /** What the screen shows of it. */
    shown: { choice, ahead, split, missing },
    choice,
    lacks,
    pay,
  }
}
