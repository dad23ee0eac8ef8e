import { mayAsk, type AfterSaleKind } from '@contract/rules/afterSale'
import { isIn } from '@contract/rules/orderStages'
import type { OrderAction } from './orderScreens'
import { ask, chooseAction, tell, toast, whileBusy } from '@/shell/feedback'
import { onShow, useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { deleteOrder } from './deleteOrder'
import { shareOrder } from './shareOrder'
import { useOtherAddress } from './useOtherAddress'
import { useOrderDetail } from './useOrderDetail'
import { readBoughtOrder, type OrderItem, type OrderParcel } from './reads'

/** An order on its buyer's screen. */
export function useBuyerOrder(orderId: string) {
  const { openScreen, closeScreen } = useScreen()
  const shop = useViewedShop()
  const detail = useOrderDetail(() => readBoughtOrder(orderId))
  onShow(() => detail.load())

  const receive = useSubmitOnce(async () => {
    const parcels = detail.order!.list.filter(({ state }) => state && isIn(state, 'travelling'))
    const seen = parcels.map(({ id }) => id)
    if (!(await ask('确认后仍可申请售后', { title: '是否确认收货' }))) return
    const reply = await whileBusy(() =>
      request.post('/api/mallOrderApi/confirmReceipt', { orderId, parcelIds: seen.join() }),
    )
    if (succeeded(reply)) toast('确认成功')
    // Also when refused: it may have been confirmed before, by a reply that was lost.
    await detail.load()
  })
  const remove = useSubmitOnce(async () => {
    const distributionId = detail.order?.distributionId ?? ''
    if (!(await deleteOrder({ orderId, distributionId }))) return
    closeScreen()
    return true
  })

  const changeAddress = useOtherAddress()
  function act(action: OrderAction) {
    const order = detail.order
    if (!order) return
    const actions: Partial<Record<OrderAction, () => unknown>> = {
      pay: () => openScreen('pages/shopMall/order/index', { id: orderId }),
      changeAddress: () => changeAddress(order),
      receive,
      delete: remove,
      contact: () => detail.contact.open(order.sellerId),
      share: () => shareOrder(orderId, '分享给你我的订单', order.list[0]?.list[0]?.mainImage),
    }
    return actions[action]?.()
  }

  function track(parcel: OrderParcel) {
    const { receivingAddress } = detail.order!
    openScreen('pages/shopMall/order/logisticsafter', { parcels: [parcel], receivingAddress })
  }

  /** Before shipping only money can come back; afterwards the buyer chooses, or follows the case. */
  async function afterSale({ orderDetailId, state, packageState, afterSaleId }: OrderItem) {
    const path = 'pages/shopMall/order/aftersaleInfo_buy'
    if (state === 'open') return openScreen(path, { id: afterSaleId })
    if (!mayAsk(state)) return
    const parcel = detail.order?.list.find(({ list }) =>
      list.some((item) => item.orderDetailId === orderDetailId),
    )
    if (parcel?.supplierHasLeft) return tell('商家已注销账号，无法再申请售后')
    const type = !isIn(packageState, 'received')
      ? 'refund'
      : await chooseAction<AfterSaleKind>([
          { text: '仅退款', value: 'refund' },
          { text: '退货退款', value: 'return' },
        ])
    if (type) openScreen(path, { orderId, orderDetailId, type })
  }

  return Object.assign(detail, {
    act,
    track,
    afterSale,
    visitSeller: () => detail.order && shop.openShop(detail.order.sellerId),
  })
}
