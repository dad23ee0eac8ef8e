import type { AllocationOrder } from '@contract/families/demandGoodsOrderApi'
import { toast } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/** Opens a post to be changed; of one that somebody has taken it says so before anything is typed. */
export function usePostEditing() {
  const { openScreen } = useScreen()
  return (info: AllocationOrder) => {
    if (info.state === '2') return toast('该信息已被接单，不能编辑')
    openScreen('pages/changepro/creatpro', { type: 'edit', info })
  }
}
