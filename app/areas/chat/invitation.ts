import type { Group, Member } from './reads'
import { cardPage } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'

/** The key that lets in the user's guests; nothing when there is none, and the user has been told. */
export async function invitationKey(teamId: string) {
  const reply = await whileBusy(() => request.get('/api/shareApi/doGetInvitation', { teamId }))
  return succeeded(reply) ? reply.data.key : undefined
}

/** Leads a friend from WeChat into a group chat or a team. */
export async function sendInvitation(
  page: 'pages/share/joinGroup' | 'pages/share/joinTeam',
  teamId: string,
  { title, head, query }: { title: string; head: string; query: Record<string, string> },
) {
  const key = await invitationKey(teamId)
  if (!key) return
  const path = cardPage(page, { ...query, key })
  if (!(await miniProgramCard({ title, image: smallPicture(head), path }))) toast('分享失败')
}

export const inviteToNewGroup = (
  { name: userName, head: userHead }: { name: string; head: string },
  userId: string,
  teamId: string,
) =>
  sendInvitation('pages/share/joinGroup', teamId, {
    title: `${userName}邀请您加入新群聊`,
    head: userHead,
    query: { userName, userHead, userId, teamId },
  })

export const inviteToGroup = (
  id: string,
  { teamName: name }: Group,
  { userHead: head, noteName: userName, userId }: Member,
) =>
  sendInvitation('pages/share/joinGroup', id, {
    title: `${userName}邀请您加入群聊${name}`,
    head,
    query: { id, head, name, userName, userId },
  })
