import { reactive, ref } from 'vue'
import { mallStates } from '@contract/rules/mallOrder'
import { orderTabs, type OrderAction } from './orderScreens'
import { useContactCard } from '@/areas/people/contactCard'
import { toast } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { mayI } from '@/session/account'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { deleteOrder } from './deleteOrder'
import { shareOrder } from './shareOrder'
import { readBoughtOrders, type BoughtRow, type OrderItem } from './reads'
import { useOtherAddress } from './useOtherAddress'
import { useOrderTracking } from './useOrderTracking'
import { useOrderTabs } from './useOrderTabs'

export const cancelReasons = [
  { label: '我不想买了' },
  { label: '信息填写错误，重新拍', sent: '信息填错' },
  { label: '卖家缺货' },
  { label: '其他原因' },
]

/** A buyer's orders, and everything that can be done with them from the list. */
export function useBuyerOrders(firstTab: number | undefined) {
  const { openScreen } = useScreen()
  const shop = useViewedShop()
  const contact = useContactCard()
  const orders = useOrderTabs(orderTabs.buyer, firstTab, readBoughtOrders)

  const cancelling = ref<BoughtRow>()
  const asksReason = ref(false)
  const cancel = useSubmitOnce(async (reason: string) => {
    const { orderId, state } = cancelling.value!
    const fields = { orderId, reason, seen: mallStates[state] }
    const reply = await request.post('/api/mallOrderApi/cancelOrder', fields)
    if (!succeeded(reply)) {
      await orders.list.refresh()
      // The order may be cancelled or paid by now: then there is nothing left to ask.
      const now = orders.list.rows.find((row) => row.orderId === orderId)
      asksReason.value &&= now?.state === state
      return
    }
    toast('取消成功')
    asksReason.value = false
    void orders.list.refresh()
  })

  const remove = useSubmitOnce(async ({ orderId, distributionId }: BoughtRow) => {
    const path = mayI('resell') ? 'deleteOrderByBuyer' : 'sellerDeleteOrder'
    if (!(await deleteOrder({ orderId, distributionId, path }))) return
    orders.list.rows = orders.list.rows.filter((row) => row.orderId !== orderId)
  })

  const changeAddress = useOtherAddress()
  const track = useOrderTracking()
  const refund = ({ orderId }: BoughtRow, { orderDetailId }: OrderItem) =>
    openScreen('pages/shopMall/order/aftersaleInfo_buy', { orderId, orderDetailId, type: 'refund' })

  function act(order: BoughtRow, action: OrderAction) {
    const { orderId: id } = order
    const actions: Partial<Record<OrderAction, () => unknown>> = {
      pay: () => openScreen('pages/shopMall/order/index', { id }),
      view: () => openScreen('pages/shopMall/order/orderinfo', { id, type: 'fromList' }),
      cancel: () => {
        cancelling.value = { ...order }
        asksReason.value = true
      },
      changeAddress: () => changeAddress(order),
      track: () => track(id),
      share: () => shareOrder(id, '分享给你我的订单', order.list[0]?.mainImage),
      delete: () => remove(order),
    }
    return actions[action]?.()
  }

  return reactive({
    orders,
    contact,
    asksReason,
    cancel,
    act,
    refund,
    visitSeller: ({ sellerId }: BoughtRow) => shop.openShop(sellerId),
  })
}
