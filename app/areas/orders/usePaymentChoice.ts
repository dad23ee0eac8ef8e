import { computed, ref, type Ref } from 'vue'
import type { MallCheckout } from '@contract/families/mallOrderApi'
import { toCents, yuan } from '@contract/rules/money'
import { splitGoodsPayment } from '@contract/rules/orderMoney'
import { succeeded } from '@/server/request'
import { mayI } from '@/session/account'
import { useViewedShop } from '@/session/viewedShop'
import { useDraft, useScreen } from '@/shell/screen'
import {
  firstWay,
  isOffered,
  payMixed,
  payOrder,
  type PaymentChoice,
  type PayWish,
} from './payOrder'
import { readGoodsMoney } from './reads'

/** The way in which an order is paid, and how far the money that was paid in ahead reaches. */
export function usePaymentChoice(orderId: string, order: Ref<MallCheckout | undefined>) {
  const { openScreen } = useScreen()
  const offersGoodsMoney = ref(useViewedShop().isOwn && mayI('resell'))
  const goodsMoney = ref('0')
  const usual = firstWay('alipay', 'wechat', 'wallet')
  const choice = useDraft<PaymentChoice>('choice', offersGoodsMoney.value ? 'goodsMoney' : usual)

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

  async function countGoodsMoney() {
    // Who sells goods of their own by now may have some left from before.
    const isFormer = mayI('publish')
    if (!offersGoodsMoney.value && !isFormer) return
    const reply = await readGoodsMoney({ orderId })
    if (!succeeded(reply)) return
    const { surplusPrice } = reply.data
    goodsMoney.value = surplusPrice || '0'
    offersGoodsMoney.value = isFormer ? Number(surplusPrice) > 0 : surplusPrice !== ''
    if (!offersGoodsMoney.value && choice.value === 'goodsMoney') choice.value = usual
  }

  /** Leaves a way that the order, as it was read now, can't be paid in. */
  function fit({ orderTotalAmount, storedValue }: MallCheckout) {
    if (orderTotalAmount === '0') choice.value = 'wallet'
    else if (choice.value === 'storedValue' && !storedValue) choice.value = usual
  }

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
      ? payMixed(wish, { balance, distributorPrice: goodsMoney.value })
      : payOrder(choice.value, wish)
  }

  return {
    /** What the screen shows of it. */
    shown: { choice, offersGoodsMoney, goodsMoney, ahead, split, missing },
    choice,
    countGoodsMoney,
    fit,
    lacks,
    pay,
    topUp: () => openScreen('pages/shopMall/order/recharge', { id: orderId, price: missing.value }),
  }
}
