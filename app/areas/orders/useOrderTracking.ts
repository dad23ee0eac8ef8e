/*
 * Reads the whole order first and then hands its parcels and address to the logistics screen; when
 * the read is refused, no screen opens.
 */
import { useScreen } from '@/shell/screen'
import { succeeded } from '@/server/request'
import { readWholeOrder } from './reads'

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
