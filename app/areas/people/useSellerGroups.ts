/*
 * Reads how the viewer's application to a seller's group chats stands and takes the step that
 * fits: apply, wait, enter, or hear of the refusal and apply again.
 */
import type { PaperState } from '@contract/rules/application'
import { readGroupApplication } from './reads'
import { tell, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { succeeded } from '@/server/request'

/** The way into a seller's group chats; others than members apply first (`GroupApplication`). */
export function useSellerGroups() {
  const { openScreen } = useScreen()
  return async function enter(friendUserId: string, apply: () => void) {
    const reply = await whileBusy(() => readGroupApplication(friendUserId))
    if (!succeeded(reply)) return
    const { state, shopRemark } = reply.data
    const refusal = '卖家已拒绝您的入群申请'
    // Being a `Record` over `PaperState`, this fails to compile when a state is added without a
    // way.
    const ways: Record<PaperState, () => unknown> = {
      none: apply,
      asked: () => tell('您有提交过的申请，请等待卖家处理'),
      granted: () => openScreen('pages/chat/grouplists', { id: friendUserId }),
      refused: async () => {
        // Awaited, so that applying anew starts after the message.
        await (shopRemark ? tell(`拒绝理由：${shopRemark}`, { title: refusal }) : tell(refusal))
        apply()
      },
    }
    await ways[state]()
  }
}
