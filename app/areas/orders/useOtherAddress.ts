/*
 * Asks the server whether an order's address can still be changed, and opens the form with the
 * address from the reply.
 */
import { toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'
import type { BoughtRow } from './reads'

/** Opens a buyer's wish for another address, where the order can still have one. */
export function useOtherAddress() {
  const { openScreen } = useScreen()
  return async ({ orderId, kind }: Pick<BoughtRow, 'orderId' | 'kind'>) => {
    // Answered without a request. Below, a set `state` means that a wish was already sent, so no
    // second form opens.
    if (kind === 'distributed') return toast('分销订单暂不支持修改')
    const reply = await whileBusy(() =>
      request.get('/api/mallOrderApi/jumpUpdateOrderReceiving', { orderId }),
    )
    if (!succeeded(reply)) return
    if (reply.data.state) return toast('已提交过申请，请等待卖家处理')
    openScreen('pages/shopMall/order/changeAddress', { id: orderId, address: reply.data.address })
  }
}
