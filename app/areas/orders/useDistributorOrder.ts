/*
 * Adds to the shared order detail what a partner can do with it: contact the buyer, share, track
 * the parcels and visit either shop. The first read starts as soon as the composable is called,
 * and the steps take what they need from `detail.order`.
 */
import type { OrderAction } from './orderScreens'
import { useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { readDistributedOrder, type OrderParcel } from './reads'
import { shareOrder } from './shareOrder'
import { useOrderDetail } from './useOrderDetail'

/** An order on the screen of the partner who sold it. It is only looked at. */
export function useDistributorOrder(orderId: string) {
  const { openScreen } = useScreen()
  const shop = useViewedShop()
  const detail = useOrderDetail(() => readDistributedOrder(orderId))
  void detail.load()

  function act(action: OrderAction) {
    // Needs an order that has been read. An action other than 'contact' ends in sharing.
    const { buyId, list } = detail.order!
    if (action === 'contact') return detail.contact.open(buyId)
    return shareOrder(orderId, '分享给你我的订单', list[0]?.list[0]?.mainImage)
  }

  return Object.assign(detail, {
    act,
    track() {
      const { list: parcels, receivingAddress } = detail.order!
      openScreen('pages/shopMall/order/logisticssup', { parcels, receivingAddress })
    },
    visitBuyer: () => detail.order && shop.openShop(detail.order.buyId),
    visitSupplier: ({ supplierUserId }: OrderParcel) => shop.openShop(supplierUserId),
  })
}
