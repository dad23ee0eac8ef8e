/*
 * Gives a partner's list of sold orders its tabs and the steps on a row. `useOrderTabs` reads and
 * refreshes the rows, and `act` takes a row and an action to viewing, tracking or sharing. Visits
 * to a shop stand apart from `act`: they start from the row's buyer or the parcel's supplier.
 */
import { reactive } from 'vue'
import { orderTabs, type OrderAction } from './orderScreens'
import { useContactCard } from '@/areas/people/contactCard'
import { useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { readDistributedOrders, type DistributedRow, type OrderParcel } from './reads'
import { shareOrder } from './shareOrder'
import { useOrderTabs } from './useOrderTabs'
import { useOrderTracking } from './useOrderTracking'

/** The orders that a partner's shop sold for its suppliers. */
export function useDistributorOrders(firstTab: number | undefined) {
  const { openScreen } = useScreen()
  const shop = useViewedShop()
  const contact = useContactCard()
  const orders = useOrderTabs(orderTabs.seller, firstTab, readDistributedOrders)

  const track = useOrderTracking()
  function act({ orderId, list }: DistributedRow, action: OrderAction) {
    if (action === 'view') return openScreen('pages/shopMall/order/fxorderinfo', { id: orderId })
    if (action === 'track') return track(orderId)
    // What is neither 'view' nor 'track' shares, without a picture when the order has no parcel or
    // the parcel no goods.
    return shareOrder(orderId, '分享给你我的订单', list[0]?.list[0]?.mainImage)
  }

  return reactive({
    orders,
    contact,
    act,
    visitBuyer: ({ buyId }: DistributedRow) => shop.openShop(buyId),
    visitSupplier: ({ supplierUserId }: OrderParcel) => shop.openShop(supplierUserId),
  })
}
