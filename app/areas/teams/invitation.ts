import type { TeamHome } from '@contract/families/teamApi'
import { cardPage, codeText, shareQuery } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { config } from '@/shell/config'
import { toast } from '@/shell/feedback'

type Inviting = Pick<TeamHome, 'teamId' | 'teamName' | 'userId' | 'userName' | 'head'>

const keysOf = ({ teamId: id, teamName: name, userId, userName, head }: Inviting) => ({
  id,
  name,
  userName,
  userId,
  userHead: head,
})

/** Leads a friend from WeChat into a team; `named` puts the inviter above it. */
export async function inviteToTeam(team: Inviting, named = false) {
  const title = `${named ? `${team.userName}\n` : ''}邀请您加入${team.teamName}`
  const path = cardPage('pages/share/joinTeam', keysOf(team))
  if (!(await miniProgramCard({ title, image: smallPicture(team.head), path }))) toast('分享失败')
}

/** The address of the picture with a team's code. */
export const teamCode = (team: Inviting) =>
  `${config.baseUrl}/api/shareApi/downQRCODE?str=${encodeURIComponent(codeText(shareQuery('team', keysOf(team))))}`
