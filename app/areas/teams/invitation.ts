import type { TeamHome } from '@contract/families/teamApi'
import { invitationKey, sendInvitation } from '@/areas/chat/invitation'
import { codeText, shareQuery } from '@/areas/sharing/shareLinks'
import { config } from '@/shell/config'

type InvitedTo = Pick<TeamHome, 'teamId' | 'teamName' | 'userId' | 'userName' | 'head'>

const cardQuery = ({ teamId: id, teamName: name, userId, userName, head }: InvitedTo) => ({
  id,
  name,
  userName,
  userId,
  userHead: head,
})

/** Leads a friend from WeChat into a team; `named` puts the inviter above it. */
export const inviteToTeam = (team: InvitedTo, named = false) =>
  sendInvitation('pages/share/joinTeam', team.teamId, {
    title: `${named ? `${team.userName}\n` : ''}邀请您加入${team.teamName}`,
    head: team.head,
    query: cardQuery(team),
  })

/** The address of the picture with a team's code; nothing when the user may invite nobody. */
export async function teamCode(team: InvitedTo) {
  const key = await invitationKey(team.teamId)
  if (!key) return undefined
  const text = codeText(shareQuery('team', { ...cardQuery(team), key }))
  return `${config.baseUrl}/api/shareApi/downQRCODE?str=${encodeURIComponent(text)}`
}
