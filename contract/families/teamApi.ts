import { flag, id, ids, int, me, needed, oneOf, optional, paging, picture, text } from '../fields'
import { answers, get, post } from '../operation'
import type { ChatMessage } from './chatApi'

/** A team as it stands in a list, and the user's own place in it. */
export interface Team {
  teamId: string
  teamName: string
  head: string
  role: TeamRole
  /** 1: pinned by the user. */
  sorted: number
  /** 1: what is published there comes into the user's album. */
  isSync: number
  /** 1: the user may publish, or add members. */
  publishPermission: number
  invitationPermission: number
  peopleNum: number
  readNum: number
  /** Of its first members, at most eight. */
  headList: string[]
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
  addTeam: post(
    {
      userId: me,
      head: picture('请上传团队头像'),
      teamName: needed(30, '请输入团队名称'),
      description: needed(500, '请输入团队简述'),
      publishPermission: int(0, 3),
      invitationPermission: int(0, 3),
    },
    undefined,
    { once: true },
  ),
  /** `type` "2": those into which the user may put posts. `role`: only where the user has that one. */
  doGetMyTeamList: get(
    {
      userId: me,
      type: optional(oneOf('1', '2')),
      queryKey: text(50),
      role: optional(oneOf('0', '1', '2')),
    },
    answers<{ list: Team[]; myHead: string }>(),
  ),
  updateTeamSync: post({ userId: me, teamId: id, isSync: flag }),
  doGetTeamLabelList: get({ userId: me, teamId: id }, answers<{ list: TeamLabel[] }>()),
}

export const teamApi = { ...teamRooms, ...teamAdministration, ...teams }
