import { flag, id, ids, int, me, oneOf, optional, paging, text } from '../fields'
import { answers, get, post } from '../operation'
import type { ChatMessage } from './chatApi'

export interface Team {
  teamId: string
  teamName: string
  head: string
}
export interface TeamLabel {
  teamLabelId: string
  labelName: string
  /** "1" in use. */
  state: string
}

/** "0" member, "1" assistant, "2" owner. */
export type TeamRole = '0' | '1' | '2'

export interface TeamMember {
  userId: string
  userHead: string
  /** The name inside the team. */
  noteName: string
  role: TeamRole
  /** Listed among those who may publish, or invite, where a rule names its members. */
  publishPermission: boolean
  invitationPermission: boolean
  /** False: muted. */
  gag: boolean
  /** An open allocation post: 0 none, 1 a demand, 2 a supply. */
  demandGoods: number
}

export interface TeamMembers {
  list: TeamMember[]
  /** Whether the user may add members, and remove some. */
  add: boolean
  del: boolean
  /** The user's own. */
  role: TeamRole
}

/** The newest page of a group's messages, or those that match; and how the user stands in the group. */
export interface TeamChatHistory {
  teamName: string
  /** False: the user is muted. */
  gag: boolean
  notice: string
  createUserId: string
  /** As whom the caller writes: staff as their company. */
  userId: string
  name: string
  head: string
  chatObjectId: string
  list: ChatMessage[]
}

/** A group chat or team as its settings show it. */
export interface TeamDetail {
  teamName: string
  head: string
  description: string
  notice: string
  noteName: string
  /** The name that invitations bear. */
  userName: string
  top: boolean
  isSync: number
  /** Rules: 0 all members, 1 the owner, 2 the assistants too, 3 those who are listed. */
  publishPermission: number
  invitationPermission: number
  identity: TeamRole
  /** False while the whole group is muted. */
  gag: boolean
}

export const teamRooms = {
  doGetTeamChat: get(
    {
      userId: me,
      teamId: id,
      queryKey: text(100),
      sendUserId: optional(id),
      ...paging,
    },
    answers<TeamChatHistory>(),
  ),
  /** `isDelete`: only those whom the user may remove. */
  doGetTeamPeopleList: get(
    { userId: me, teamId: id, isDelete: flag, queryName: text(50) },
    answers<TeamMembers>(),
  ),
}

const rule = optional(int(0, 3))

export const teamAdministration = {
  doGetMyTeamDetail: get({ userId: me, teamId: id }, answers<TeamDetail>()),
  /** What isn't sent stays. `memberUserIds` are listed for the rule that is sent as 3. */
  updateTeam: post({
    userId: me,
    teamId: id,
    teamName: optional(text(30)),
    description: optional(text(500)),
    notice: optional(text(5000)),
    publishPermission: rule,
    invitationPermission: rule,
    memberUserIds: optional(ids(10_000)),
  }),
  updateTeamMemberRole: post({
    userId: me,
    teamId: id,
    memberUserId: id,
    role: oneOf('0', '1'),
  }),
  teamMembersDeleted: post({ userId: me, teamId: id, deletedUserIds: ids(10_000) }),
  closeTeam: post({ userId: me, teamId: id }),
  exitTeam: post({ userId: me, teamId: id }),
  updateTeamTop: post({ userId: me, teamId: id, isTop: flag }),
  updateTeamNoteName: post({ userId: me, teamId: id, noteName: text(30) }),
  /** Pictures and films only, the newest first; `createTime` is the day. */
  doGetTeamChatByImage: get(
    { userId: me, teamId: id, ...paging },
    answers<{ list: ChatMessage[] }>(),
  ),
}

export const teams = {
  /** "2": those into which the user may put posts. */
  doGetMyTeamList: get({ userId: me, type: optional(oneOf('2')) }, answers<{ list: Team[] }>()),
  doGetTeamLabelList: get({ userId: me, teamId: id }, answers<{ list: TeamLabel[] }>()),
}

export const teamApi = { ...teamRooms, ...teamAdministration, ...teams }
