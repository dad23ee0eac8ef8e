import { isAllocationIn } from '@contract/rules/allocation'
import { readAllocation, type Allocation } from '../reads'
import { succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/**
 * Opens a post to be changed or published again, as it is by now: a list may have stood there for long. The user
 * hears before typing anything that somebody has taken it.
 */
export function usePostEditing() {
  const { openScreen } = useScreen()
  return async ({ id }: Pick<Allocation, 'id'>) => {
    const reply = await whileBusy(() => readAllocation(id))
    if (!succeeded(reply)) return
    const info = reply.data
    if (isAllocationIn(info.state, 'running')) return toast('该信息已被接单，不能编辑')
    openScreen('pages/changepro/creatpro', { type: 'edit', info })
  }
}
