import type { MallCheckout } from '@contract/families/mallOrderApi'
import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { replyCodes } from '@contract/reply'
import { storage } from '@/platform/storage'
import { onClose, onHide } from '@/shell/screen'
import { request, succeeded } from '@/server/request'

type Receiver = Pick<MallCheckout, 'receivingId' | 'receivingName' | 'receivingPhone' | 'address'>

/** The address picked for an order in the address book, until the server has answered to it. */
export function usePickedAddress(orderId: string) {
  let picked: Receiver | undefined
  let saving = Promise.resolve()

  function take() {
    const row = storage.get<ReceivingAddress>('toOrders')
    if (!row) return
    forget()
    const { id: receivingId, name: receivingName, phone: receivingPhone, allAddress: address } = row
    picked = { receivingId, receivingName, receivingPhone, address }
  }
  async function send() {
    const receivingId = picked?.receivingId
    if (!receivingId) return
    const fields = { receivingId, orderId }
    const reply = await request.post('/api/mallOrderApi/updateOrderReceivingId', fields)
    const answered = succeeded(reply) || reply.code === replyCodes.refused
    if (answered && picked?.receivingId === receivingId) picked = undefined
  }

  const forget = () => storage.remove('toOrders')
  onHide(forget)
  onClose(forget)

  return {
    take,
    /** What the order shows of it, though the server may not know yet. */
    pending: () => picked,
    save: () => (saving = send()),
    saved: () => saving,
  }
}
