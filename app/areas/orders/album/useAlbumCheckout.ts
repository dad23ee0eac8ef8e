import { reactive, ref, watch } from 'vue'
import { albumPayments, type AlbumPayment } from '@contract/rules/albumOrder'
import { leavesToPay, payAtCashier } from '@/platform/payment'
import { tell, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { onAnswer, onShow, useDraft, useScreen } from '@/shell/screen'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { firstWay, isAtCashier } from '../payOrder'
import { readNewOrder, readRepeatedOrder } from './reads'

/** A colour of a post as it was chosen in the cart. */
export interface ChosenColour {
  sellerId: string
  productId: string
  color: string
}

/** Goods from the album's cart, or those of an earlier order, on the way to a new order. */
export function useAlbumCheckout(list: ChosenColour[] | undefined, oldOrderId: string | undefined) {
  const { openScreen, replaceScreen, closeScreen } = useScreen()
  const receivingId = useDraft('receivingId', '')
  const remark = useDraft('remark', '')
  const choice = useDraft<Exclude<AlbumPayment, 'miniProgram'>>(
    'choice',
    firstWay('wechat', 'alipay', 'parties'),
  )
  const asksPassword = ref(false)
  const digits = ref('')
  watch(asksPassword, (asked) => asked || (digits.value = ''))

  const {
    data: order,
    failed,
    load: read,
  } = useReading(() =>
    oldOrderId
      ? readRepeatedOrder({ orderId: oldOrderId, receivingId: receivingId.value })
      : readNewOrder({ list: list ?? [], receivingId: receivingId.value }),
  )

  /** The goods have left the cart. */
  let isMade = false
  /** `told`: a refusal that is being read already. */
  async function load(told = '') {
    if (isMade) return
    const now = await read()
    if (!now || isMade) return
    if (now.refusal !== undefined && oldOrderId) return fillCart(oldOrderId)
    if (now.refusal !== undefined) {
      if (now.refusal !== told) await tell(now.refusal)
      return closeScreen()
    }
    // No provider takes a payment of nothing.
    if (now.orderTotalAmount === '0' && choice.value !== 'parties') choice.value = 'wallet'
  }

  /** An earlier order can't be had as a whole any more. */
  async function fillCart(orderId: string) {
    const reply = await whileBusy(() => request.post('/api/orderApi/putOrderInCart', { orderId }))
    if (!succeeded(reply)) return closeScreen()
    await tell(`${reply.data.lacking.join('\n')}\n其余商品已放入购物车`)
    replaceScreen('pages/shopCar/shopCar')
  }

  onAnswer('pages/my/address/address', ({ id }) => (receivingId.value = id))
  // An address may have been changed or deleted where one was chosen.
  onShow(() => load())

  const submit = useSubmitOnce(async (payPassword?: string) => {
    const now = order.value!
    if (lacks('order', now)) return
    if (choice.value === 'wallet' && !payPassword) {
      asksPassword.value = true
      return
    }
    const reply = await whileBusy(() =>
      request.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
        ...(oldOrderId ? { oldOrderId } : { list }),
        paymentMethod: albumPayments[choice.value],
        payPassword,
        receivingId: now.receivingId,
        remark: remark.value,
        orderTotalAmount: now.orderTotalAmount,
      }),
    )
    // After a lost reply it may be made, too: the same tap leads there.
    isMade = succeeded(reply) || !reply.code
    // The price may have changed.
    if (!succeeded(reply)) return void load(reply.msg)
    const { alipay, wxpay, ...made } = reply.data
    const id = made.orderId
    if (choice.value === 'parties') {
      replaceScreen('pages/order/orderSuccess', { data: made })
      return true
    }
    const isThere = isAtCashier(choice.value)
    // An app that is left for it comes back to the order.
    if (isThere && leavesToPay()) replaceScreen('pages/order/orderDetailPurchase', { id })
    if (isThere) await payAtCashier({ alipay, wxpay })
    replaceScreen('pages/order/orderDetailPurchase', { id })
    return true
  })

  return reactive({
    order,
    failed,
    choice,
    remark,
    asksPassword,
    digits,
    load: () => load(),
    submit,
    chooseAddress: () => openScreen('pages/my/address/address', { type: 'pick' }),
  })
}
