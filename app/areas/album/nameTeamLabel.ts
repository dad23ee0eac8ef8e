import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'

/** Names a category of a team, without a `teamLabelId` a new one; answers whether that is kept. */
export async function nameTeamLabel(teamId: string, labelName: string, teamLabelId = '') {
  if (!labelName.trim()) {
    toast('请输入分类名字')
    return false
  }
  const wish = { teamId, labelName, teamLabelId }
  return succeeded(await whileBusy(() => request.post('/api/teamApi/addTeamLabel', wish)))
}
