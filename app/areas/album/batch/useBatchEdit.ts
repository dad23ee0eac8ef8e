import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { succeeded, type Reply } from '@/server/request'

/**
 * Changes one thing of all products that were chosen, says so and goes back. `send` answers nothing
 * where something is still missing, and has said what.
 */
export function useBatchEdit(what: string, send: () => Promise<Reply<unknown> | undefined>) {
  const { closeSaying } = useScreen()
  return useSubmitOnce(async () => {
    const reply = await send()
    if (!reply || !succeeded(reply)) return
    return closeSaying(`批量修改${what}成功`, { icon: 'success', after: 1500 })
  })
}
export const busily = <T>(work: () => Promise<T>) => whileBusy(work, '保存中')
