import type { Allocation } from '../reads'
import { request, succeeded } from '@/server/request'
import { ask, askDeletion, toast, whileBusy } from '@/shell/feedback'

const api = '/api/demandGoodsOrderApi'

/** The path of each move, the question before it and the words after it. */
const moves = {
  receive: [`${api}/confirmReceipt`, '是否确认收货', '确认收货成功'],
  cancel: [`${api}/cancelOrderGrabbing`, '是否确认取消订单', '取消成功'],
  close: [`${api}/closeOrder`, '是否确认关闭订单', '关闭成功'],
  remove: [`${api}/deleteOrder`, '删除后信息将无法操作', '删除成功'],
} as const
type OrderMove = keyof typeof moves

/** Takes an order a step on; answers whether it was done. */
export async function moveOrder({ id: orderId }: Allocation, name: OrderMove) {
  const [path, question, done] = moves[name]
  const sure = name === 'remove' ? askDeletion(question, '确认删除?') : ask(question)
  if (!(await sure)) return false
  const reply = await whileBusy(() => request.post(path, { orderId }))
  if (!succeeded(reply)) return false
  toast(done, { icon: 'success' })
  return true
}
