import { reactive } from 'vue'
import type { DistributorOrderRow, MallOrderPackage } from '@contract/families/mallOrderApi'
import { orderTabs, type OrderAction } from './orderScreens'
import { useContactCard } from '@/areas/people/contactCard'
import { useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { request } from '@/server/request'
import { shareOrder } from './shareOrder'
import { useOrderTabs } from './useOrderTabs'
import { useOrderTracking } from './useOrderTracking'

/** What a partner's shop sold for its suppliers, who send it. */
export function useDistributorOrders(firstTab: number | undefined) {
  const { openScreen } = useScreen()
  const shop = useViewedShop()
  const contact = useContactCard()
  const orders = useOrderTabs<DistributorOrderRow>(orderTabs.seller, firstTab, (query) =>
    request.get('/api/mallOrderApi/doGetMySalesOrderListByDistributor', query),
  )

  const track = useOrderTracking()
  function act({ orderId, list }: DistributorOrderRow, action: OrderAction) {
    if (action === 'view') return openScreen('pages/shopMall/order/fxorderinfo', { id: orderId })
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
