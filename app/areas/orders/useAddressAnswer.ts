import type { AddressWish } from '@contract/families/mallOrderApi'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/** The seller's answer to a buyer who would like another address. */
export const useAddressAnswer = (reload: () => unknown) =>
  useSubmitOnce(
    async ({ orderId, map }: { orderId: string; map: AddressWish }, agreed: boolean) => {
      if (!(await ask(agreed ? '是否同意修改地址' : '是否拒绝修改地址'))) return
      const fields = {
        orderId,
        addressModificationId: map.addressModificationId,
        state: agreed ? '2' : '3',
      } as const
      const reply = await whileBusy(() =>
        request.post('/api/mallOrderApi/examineAddressModification', fields),
      )
      if (succeeded(reply)) {
        toast('修改成功', { icon: 'success' })
        map.state = fields.state
      }
      void reload()
    },
  )
