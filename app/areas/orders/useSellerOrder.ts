/*
 * Reads one sold order and lets its seller ship, reprice, close, delete or share it. The id is
 * kept in `amending.orderId` and taken from there at each read, so an order that gets another id
 * with its new price is found under that id. Shipping and amending bring `detail.order` up to date
 * through the same `load`, while a corrected number is written straight onto it. `act` turns the
 * name of an action into its step.
 */
import { reactive, ref, watch } from 'vue'
import { numbered } from '@contract/rules/tracking'
import type { OrderAction } from './orderScreens'
import { emitEvent } from '@/shell/events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { closeReasons } from './closeReasons'
import { deleteOrder } from './deleteOrder'
import { readSoldOrder } from './reads'
import { shareOrder } from './shareOrder'
import { useAddressAnswer } from './useAddressAnswer'
import { useOrderAmending } from './useOrderAmending'
import { useOrderDetail } from './useOrderDetail'
import { useParcelLabel } from './useParcelLabel'

declare module '@/shell/events' {
  interface AppEvents {
    /** An order was shipped: the seller's counts have changed. */
    sendoutgoods: void
  }
}

/** An order on its seller's screen: priced, shipped or closed from here. */
export function useSellerOrder(id: string) {
  const { openScreen, closeScreen, scrollTo } = useScreen()
  const shop = useViewedShop()
  // `amending` is declared further down. That works because this function runs only when something
  // is read, and the first read is started at the end.
  const detail = useOrderDetail(() => readSoldOrder(amending.orderId))
  const { label, chooseCourier, scan } = useParcelLabel()

  const { load } = detail

  const ship = useSubmitOnce(async () => {
    if (lacks('parcel', numbered(label.value))) return
    const { orderId, distributionId, otherAddress } = detail.order!
    // An address wish that is still open needs the seller's word, and its id goes along as
    // `overWish`. Otherwise the field is empty and nothing is asked.
    const overWish = otherAddress.state === 'asked' ? otherAddress.addressModificationId : ''
    if (overWish && !(await ask('买家申请修改收货地址，确定仍发往原地址?'))) return
    const fields = { orderId, ...label.value, distributionId, overWish }
    const reply = await whileBusy(() => request.post('/api/mallOrderApi/deliverGoodsOrder', fields))
    // A refusal may tell of a step whose own reply was lost.
    if (!succeeded(reply)) return load()
    toast('修改成功')
    emitEvent('sendoutgoods')
    await load()
    // The head says that the parcel is on its way.
    scrollTo(0)
  })

  /** A typed number stays when the order is read again with the one that it had. */
  const number = ref('')
  watch(
    () => detail.order?.logisticsNumber,
    (known = '') => (number.value = known),
  )
  const correctNumber = useSubmitOnce(async () => {
    const { orderId, kind, distributionId, logisticsCode } = detail.order!
    const logisticsNumber = number.value
    const reply = await request.post('/api/mallOrderApi/updateOrderLogisticNumber', {
      orderId,
      logisticsCode,
      logisticsNumber,
      distributionId: kind === 'distributed' ? distributionId : undefined,
    })
    if (!succeeded(reply)) return
    toast('修改成功')
    // The order takes over the accepted number without another read, so the watcher above finds
    // the same value that was typed.
    detail.order!.logisticsNumber = logisticsNumber
  })

  const answerAddress = useAddressAnswer(load)

  const amending = useOrderAmending({
    reasons: closeReasons.detail,
    orderOf: () => detail.order,
    reload: load,
  })
  // Has to come before the first `load`: the id starts out empty, and the read takes it from here.
  amending.orderId = id

  const remove = useSubmitOnce(async () => {
    const { orderId, distributionId } = detail.order!
    if (!(await deleteOrder({ orderId, distributionId, icon: 'success' }))) return
    closeScreen()
    return true
  })

  // The order itself is passed as the only parcel, so it must have been read.
  const track = () => openScreen('pages/shopMall/order/logistics', { parcels: [detail.order!] })

  function act(action: OrderAction) {
    const order = detail.order
    if (!order) return
    const actions: Partial<Record<OrderAction, () => unknown>> = {
      contact: () => detail.contact.open(order.buyId),
      changePrice: () => (amending.asksPrice = true),
      // Setting the flag also makes `useOrderAmending` note the order's state at that moment,
      // which the request to close sends as `seen`.
      close: () => (amending.asksReason = true),
      ship,
      track,
      delete: remove,
      share: () => shareOrder(order.orderId, '这是您的订单', order.list[0]?.mainImage),
    }
    return actions[action]?.()
  }

  void load()

  return reactive({
    detail,
    label,
    load,
    chooseCourier,
    scan,
    number,
    correctNumber,
    answerAddress,
    amending,
    track,
    act,
    visitBuyer: () => detail.order && shop.openShop(detail.order.buyId),
  })
}
