import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'

/** An address of the book as posts and orders keep it. */
const receivingOf = ({ id, name, phone, allAddress }: ReceivingAddress) => ({
  receivingId: id,
  receivingName: name,
  receivingPhone: phone,
  receivingAddress: allAddress,
})

/** The taker says where offered goods are to go; answers whether it was told. */
export async function giveAddress(orderId: string, address: ReceivingAddress) {
  const wish = { orderId, ...receivingOf(address) }
  const path = '/api/demandGoodsOrderApi/updateReceivingAddress'
  const done = succeeded(await whileBusy(() => request.post(path, wish)))
  if (done) toast('提交成功', { icon: 'success' })
  return done
}
