import type { MallCheckout } from '@contract/families/mallOrderApi'
import { replyCodes } from '@contract/reply'
import { onAnswer } from '@/shell/screen'
import { request, succeeded } from '@/server/request'

type Receiver = Pick<MallCheckout, 'receivingId' | 'receivingName' | 'receivingPhone' | 'address'>

/** The address picked for an order in the address book, until the server has answered to it. */
export function usePickedAddress(orderId: string) {
  let picked: Receiver | undefined
  let saving = Promise.resolve()

  onAnswer('pages/shopMall/person/address/index', ({ id, name, phone, allAddress }) => {
    picked = { receivingId: id, receivingName: name, receivingPhone: phone, address: allAddress }
  })
  async function send() {
    const receivingId = picked?.receivingId
    if (!receivingId) return
    const fields = { receivingId, orderId }
    const reply = await request.post('/api/mallOrderApi/updateOrderReceivingId', fields)
    const answered = succeeded(reply) || reply.code === replyCodes.refused
    if (answered && picked?.receivingId === receivingId) picked = undefined
  }

  return {
    /** The address that the order shows, though the server may not know it yet. */
    pending: () => picked,
    save: () => (saving = send()),
    saved: () => saving,
  }
}
