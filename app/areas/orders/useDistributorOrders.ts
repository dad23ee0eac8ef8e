import { reactive } from 'vue'
import type { DistributorOrderRow, MallOrderPackage } from '@contract/families/mallOrderApi'
import type { OrderAction } from '@contract/rules/mallOrder'
import { useContactCard } from '@/components/contactCard'
import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { store } from '@/store'
import { useViewedShop } from '@/store/viewedShop'
import { request, succeeded } from '@/utils/request'
import { shareOrder } from './shareOrder'
import { useOrderTabs } from './useOrderTabs'

/** What a partner's shop sold for its suppliers, who send it. */
export function useDistributorOrders(firstTab: string | undefined) {
  const { openScreen } = useScreen()
  const shop = useViewedShop()
  const contact = useContactCard()
  const { userId } = store.userInfo
  const orders = useOrderTabs<DistributorOrderRow>('seller', firstTab, (query) =>
    request.get('/api/mallOrderApi/doGetMySalesOrderListByDistributor', { userId, ...query }),
  )

  async function track(orderId: string) {
    const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
    const reply = await whileBusy(() => request.get(path, { userId, orderId }))
    if (!succeeded(reply)) return
    const { list, receivingAddress } = reply.data
    openScreen('pages/shopMall/order/logistics', { info: list, receivingAddress })
  }

  function act({ orderId, list }: DistributorOrderRow, action: OrderAction) {
    if (action === 'view') return openScreen('pages/shopMall/order/fxorderinfo', { orderId })
    if (action === 'track') return track(orderId)
    return shareOrder(orderId, '分享给你我的订单', list[0]?.list[0]?.mainImage)
  }

  return reactive({
    orders,
    contact,
    act,
    visitBuyer: ({ buyId }: DistributorOrderRow) => shop.openShop(buyId),
    visitSupplier: ({ supplierUserId }: MallOrderPackage) => shop.openShop(supplierUserId),
  })
}
