import { tell, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'

/** The way into a seller's group chats; who hasn't been let in applies first (`GroupApplication`). */
export function useSellerGroups() {
  const { openScreen } = useScreen()
  return async function enter(friendUserId: string, apply: () => void) {
    const path = '/api/teamChatApi/doGetFriendGroupChatList'
    const reply = await whileBusy(() => request.get(path, { friendUserId }))
    if (!succeeded(reply)) return
    const { state, shopRemark } = reply.data
    if (state === '0') apply()
    else if (state === '1') await tell('您有提交过的申请，请等待卖家处理')
    else if (state === '2') openScreen('pages/chat/grouplists', { id: friendUserId })
    else if (!shopRemark) await tell('卖家已拒绝您的入群申请')
    else await tell(`拒绝理由：${shopRemark}`, { title: '卖家已拒绝您的入群申请' })
  }
}
