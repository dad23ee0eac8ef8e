import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'

interface Deleted {
  orderId: string
  distributionId?: string
  icon?: 'success'
  path?: 'sellerDeleteOrder' | 'deleteOrderByBuyer'
}

/** Takes an order off the caller's lists, once that is confirmed. Answers whether it is gone. */
export async function deleteOrder({ icon, path = 'sellerDeleteOrder', ...order }: Deleted) {
  if (!(await askDeletion('是否确认删除订单'))) return false
  const reply = await whileBusy(() => request.post(`/api/mallOrderApi/${path}`, order))
  if (!succeeded(reply)) return false
  toast('删除成功', { icon })
  return true
}
