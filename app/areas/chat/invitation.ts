import type { TeamDetail, TeamMember } from '@contract/families/teamApi'
import { cardPage } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { toast } from '@/shell/feedback'

/** Leads a friend from WeChat into a group. */
async function invite(title: string, head: string, query: Record<string, string>) {
  const path = cardPage('pages/share/joinGroup', query)
  if (!(await miniProgramCard({ title, image: smallPicture(head), path }))) toast('分享失败')
}

export const inviteToNewGroup = (
  { name: userName, head: userHead }: { name: string; head: string },
  userId: string,
  teamId: string,
) => invite(`${userName}邀请您加入新群聊`, userHead, { userName, userHead, userId, teamId })

export const inviteToGroup = (
  id: string,
  { teamName: name }: TeamDetail,
  { userHead: head, noteName: userName, userId }: TeamMember,
) => invite(`${userName}邀请您加入群聊${name}`, head, { id, head, name, userName, userId })
