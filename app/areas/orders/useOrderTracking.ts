import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'

/** All of an order, of which a list knows only the goods. */
export const readWholeOrder = (orderId: string) =>
  whileBusy(() => request.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId }))

/** From a list to where an order's packages are. */
export function useOrderTracking() {
  const { openScreen } = useScreen()
  return async (orderId: string) => {
    const reply = await readWholeOrder(orderId)
    if (!succeeded(reply)) return
    const { list: parcels, receivingAddress } = reply.data
    openScreen('pages/shopMall/order/logistics', { parcels, receivingAddress })
  }
}
