import { isAllocationIn } from '@contract/rules/allocation'
import type { Allocation } from '../reads'
import { toast } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/** Opens a post to be changed; the user hears before typing anything that somebody has taken it. */
export function usePostEditing() {
  const { openScreen } = useScreen()
  return (info: Allocation) => {
    if (isAllocationIn(info.state, 'running')) return toast('该信息已被接单，不能编辑')
    openScreen('pages/changepro/creatpro', { type: 'edit', info })
  }
}
