import { applicationStates } from '@contract/rules/application'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { OtherAddress } from './reads'

/** The seller's answer to a buyer who would like another address. */
export const useAddressAnswer = (reload: () => unknown) =>
  useSubmitOnce(
    async (
      { orderId, otherAddress }: { orderId: string; otherAddress: OtherAddress },
      agreed: boolean,
    ) => {
      if (!(await ask(agreed ? '是否同意修改地址' : '是否拒绝修改地址'))) return
      const state = agreed ? 'granted' : 'refused'
      const { addressModificationId } = otherAddress
      const reply = await whileBusy(() =>
        request.post('/api/mallOrderApi/examineAddressModification', {
          orderId,
          addressModificationId,
          state: applicationStates[state],
        }),
      )
      if (succeeded(reply)) {
        toast('修改成功', { icon: 'success' })
        otherAddress.state = state
      }
      void reload()
    },
  )
