import { reactive, watch } from 'vue'
import { albumPayments } from '@contract/rules/albumOrder'
import { toCents } from '@contract/rules/money'
import { useContactCard } from '@/areas/people/contactCard'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { firstWay, isOffered, isPaid, payOrder } from '../payOrder'
import { readBalance } from '../reads'
import { lacksAddress } from './albumScreens'
import type { PostOrder } from './reads'

interface Outcome {
  /** Reads again what is shown: it is paid, or can't be paid as it stood there. */
  reload: () => unknown
  /** A payment from the wallet has ended, well or not. */
  answered: (order: PostOrder, done: boolean) => unknown
  /** Leads to where the goods of an order can be told where to go. */
  chooseAddress: (order: PostOrder) => unknown
}

type LaterWay = 'alipay' | 'wechat' | 'wallet' | 'parties'

/** Pays an order that was made before. */
export function usePayLater({ reload, answered, chooseAddress }: Outcome) {
  const seller = useContactCard()
  const later = reactive({
    order: undefined as PostOrder | undefined,
    choice: firstWay<LaterWay>('wechat', 'alipay', 'parties'),
    balance: '',
    asksWay: false,
    asksPassword: false,
    digits: '',
    /** Where no provider takes payments, both sides settle it themselves. */
    outside: !isOffered('wechat') && !isOffered('alipay'),
    seller,
    async open(order: PostOrder) {
      const choices = { ok: '选择收货地址', cancel: '继续付款' }
      if (lacksAddress(order) && (await ask('还没有收货地址，卖家无法发货', choices)))
        return void chooseAddress(order)
      // No provider takes a payment of nothing.
      if (order.orderTotalAmount === '0') later.choice = 'wallet'
      const balance = await whileBusy(readBalance)
      if (!succeeded(balance)) return
      later.balance = balance.data
      later.order = order
      later.asksWay = true
    },
    confirm: useSubmitOnce(async () => {
      const { choice } = later
      const { orderId, orderTotalAmount } = later.order!
      if (choice === 'parties') {
        later.asksWay = false
        await seller.open(later.order!.sellerId)
        return
      }
      if (choice === 'wallet' && toCents(later.balance, 0) < toCents(orderTotalAmount, 0))
        return toast('余额不足')
      later.asksWay = false
      if (choice === 'wallet') {
        later.asksPassword = true
        return
      }
      const wish = { orderId, orderTotalAmount, remark: '', payPassword: '' }
      await whileBusy(() => payOrder(choice, wish), '支付中')
      void reload()
    }),
    pay: useSubmitOnce(async (payPassword: string) => {
      const order = later.order!
      const { orderId, orderTotalAmount } = order
      const reply = await whileBusy(() =>
        request.post('/api/shopCarV2Api/orderPay', {
          orderId,
          orderTotalAmount,
          paymentMethod: albumPayments.wallet,
          payPassword,
        }),
      )
      later.asksPassword = false
      // The reply may have been lost alone.
      await answered(order, succeeded(reply) || (await isPaid(orderId)))
    }),
  })
  watch(
    () => later.asksPassword,
    () => (later.digits = ''),
  )
  return later
}
