import { flag, id, ids, int, me, needed, oneOf, optional, paging, picture, text } from '../fields'
import { answers, get, post, userIdsOf } from '../operation'
import { teamLists, teamPostLists, type GroupRoleCode } from '../rules/group'
import type { ChatMessage } from './chatApi'
import type { ProductPost } from './productAlbumApi'

/** A team as it stands in a list, and the user's own place in it. */
export interface Team {
  teamId: string
  teamName: string
  head: string
  role: GroupRoleCode
  /** 1: pinned by the user. */
  sorted: number
  /** 1: what is published there comes into the user's album. */
  isSync: number
  /** 1: the user may publish, or add members. */
  publishPermission: number
  invitationPermission: number
  peopleNum: number
  /** Posts that stand in it. */
  materialsTotal: number
  readNum: number
  /** Of its first members who have one, at most nine. */
  headList: string[]
}

/** A team as its home shows it to one of its members. */
export interface TeamHome {
  teamId: string
  teamName: string
  head: string
  notice: string
  /** The user's membership, and the name that invitations bear. */
  userId: string
  userName: string
  role: GroupRoleCode
  /** 1: the user may publish there, or add members. */
  publishPermission: number
  invitationPermission: number
  peopleNum: number
  /** The members who have some of its posts in their albums. */
  list: { userId: string }[]
}

/** A category of a team's posts. */
export interface TeamLabel {
  teamLabelId: string
  labelName: string
  /** The number of posts under it. */
  num: number
  /** "1" in use, "2" paused. */
  state: '1' | '2'
}

type PostContent = 'id' | 'head' | 'name' | 'time' | 'content' | 'albumType' | 'imageList'
type PostFacts = 'mainImage' | 'video' | 'isMe' | 'isLike' | 'priceList' | 'attrList'

/** A post of somebody's album as it stands in a team; `id` is that of the album. */
export interface TeamPost extends Pick<ProductPost, PostContent | PostFacts> {
  teamProductRecordId: string
  /** The user's own copy of it, or their post itself; "" for none. And since when there is a copy. */
  newProductId: string
  meCreateTime: string
  /** The number of members who have a copy of the user's own post. */
  num: number
  likeNum: number
  /** Heads of those who like it. */
  likeList: string[]
  commentsNum: number
  topping: boolean
  essence: boolean
}

export interface TeamComment {
  id: string
  userId: string
  name: string
  content: string
  /** 1 of the post, 2 an answer to somebody. */
  type: 1 | 2
  targetUserName: string
}

export interface TeamPostDetail extends TeamPost {
  teamId: string
  role: GroupRoleCode
  commentsList: TeamComment[]
}

/** The facts of a post that decide on the deeds open with it. */
export interface TeamPostSetting {
  teamProductRecordId: string
  teamId: string
  role: GroupRoleCode
  isMe: boolean
  essence: boolean
  topping: boolean
  isCollection: boolean
  newProductId: string
  oldProductId: string
  albumType: 0 | 1
  imageList: string[]
  video: string
}

/** A member inside of a team. */
export interface TeamMemberProfile {
  head: string
  name: string
  role: GroupRoleCode
  /** The last visit. */
  time: string
  /** Since joining. */
  days: number
  /** Posts brought into the team, and those of others taken over by hand. */
  createNum: number
  share: number
  teamName: string
}

/** The posts that a member brought into a team on one day. */
export interface TeamPostDay {
  day: string
  mon: string
  time: string
  list: TeamPost[]
}

export interface TeamRankRow {
  userId: string
  head: string
  name: string
  num: number
}

export interface TeamMaterialGroup {
  head: string
  name: string
  time: string
  list: { albumType: 0 | 1; image: string; video: string }[]
}

export interface TeamMember {
  userId: string
  userHead: string
  /** The name inside the team. */
  noteName: string
  role: GroupRoleCode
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
  /** The user may add members, and remove some. */
  add: boolean
  del: boolean
  /** The user's own. */
  role: GroupRoleCode
}

/** The newest page of a group's messages, or those that match; and how the user stands in the group. */
export interface TeamChatHistory {
  teamName: string
  /** False: the user is muted. */
  gag: boolean
  notice: string
  createUserId: string
  /** The name under which the caller writes: staff do it as their company. */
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
  /** The user's membership, and the name that invitations bear. */
  userId: string
  userName: string
  top: boolean
  isSync: number
  /** Codes of `groupRules`. */
  publishPermission: number
  invitationPermission: number
  identity: GroupRoleCode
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
    {
      fills: ({ list }) => ({
        muted: userIdsOf(list.filter(({ gag }) => !gag)),
        publishing: userIdsOf(list.filter(({ publishPermission }) => publishPermission)),
        inviting: userIdsOf(list.filter(({ invitationPermission }) => invitationPermission)),
      }),
    },
  ),
}

const rule = optional(int(0, 3))

export const teamAdministration = {
  doGetMyTeamDetail: get({ userId: me, teamId: id }, answers<TeamDetail>()),
  /** Fields that aren't sent stay. `memberUserIds` are listed for the rule that is sent as 3. */
  updateTeam: post(
    {
      userId: me,
      teamId: id,
      teamName: optional(text(30)),
      description: optional(text(500)),
      notice: optional(text(5000)),
      publishPermission: rule,
      invitationPermission: rule,
      memberUserIds: optional(ids(10_000)),
    },
    undefined,
    { edits: { memberUserIds: 'doGetTeamPeopleList' } },
  ),
  updateTeamMemberRole: post({
    userId: me,
    teamId: id,
    memberUserId: id,
    role: oneOf('0', '1'),
  }),
  teamMembersDeleted: post({ userId: me, teamId: id, deletedUserIds: ids(10_000) }),
  closeTeam: post({ userId: me, teamId: id }, undefined, {
    forgets: ['addTeam', 'teamChatApi/addTeamChat'],
  }),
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
  /** `role`: only where the user has that one. */
  doGetMyTeamList: get(
    {
      userId: me,
      type: optional(oneOf(...Object.values(teamLists))),
      queryKey: text(50),
      role: optional(oneOf('0', '1', '2')),
    },
    answers<{ list: Team[]; myHead: string }>(),
  ),
  updateTeamSync: post({ userId: me, teamId: id, isSync: flag }),
  doGetTeamHome: get({ userId: me, teamId: id }, answers<TeamHome>(), { writes: true }),
}

const labelName = needed(20, '请输入分类名字')

export const teamLabels = {
  doGetTeamLabelList: get(
    { userId: me, teamId: id },
    answers<{ list: TeamLabel[]; role: GroupRoleCode }>(),
  ),
  /** Makes a category, or gives that of `teamLabelId` another name. */
  addTeamLabel: post({ userId: me, teamId: id, labelName, teamLabelId: optional(id) }, undefined, {
    once: true,
  }),
  /** "1" in use, "2" paused. */
  updateTeamLabelState: post({
    userId: me,
    teamId: id,
    teamLabelId: id,
    state: oneOf('1', '2'),
  }),
  deleteTeamLabel: post({ userId: me, teamId: id, teamLabelId: id }, undefined, {
    once: true,
    forgets: 'addTeamLabel',
  }),
  updateTeamProductLabelId: post({ userId: me, teamProductRecordId: id, teamLabelId: id }),
}

export const teamPosts = {
  /** What is pinned comes first, then the newest. */
  doGetTeamProductList: get(
    {
      userId: me,
      teamId: id,
      queryType: oneOf(...Object.values(teamPostLists)),
      teamLabelId: optional(id),
      ...paging,
    },
    answers<{ list: TeamPost[] }>(),
  ),
  doGetTeamProductDetail: get({ userId: me, teamProductRecordId: id }, answers<TeamPostDetail>()),
  doGetTeamProductSetting: get({ userId: me, teamProductRecordId: id }, answers<TeamPostSetting>()),
  updateTeamProductLike: post({ userId: me, teamProductRecordId: id, isLike: flag }),
  /** `type` "2" answers the comment `commentsInfoId`. */
  addCommentsInfo: post(
    {
      userId: me,
      teamProductRecordId: id,
      type: oneOf('1', '2'),
      content: needed(500, '请输入内容'),
      commentsInfoId: optional(id),
    },
    undefined,
    { once: true },
  ),
  deleteTeamProductCommentsInfo: post({ userId: me, teamId: id, commentsInfoId: id }, undefined, {
    forgets: 'addCommentsInfo',
  }),
  updateTeamProductEssence: post({ userId: me, teamProductRecordId: id, essence: flag }),
  updateTeamProductTop: post({ userId: me, teamProductRecordId: id, topping: flag }),
  deleteTeamProductRecord: post({ userId: me, teamProductRecordId: id }),
}

export const teamFigures = {
  /** `userId` is the member shown. */
  doGetTeamUserDetailTop: get({ userId: id, teamId: id }, answers<TeamMemberProfile>()),
  doGetTeamUserDetailProductList: get(
    { userId: me, teamId: id, friendId: id, ...paging },
    answers<{ list: TeamPostDay[] }>(),
  ),
  /** Which members took a post over. */
  doGetTeamProductUserRecord: get(
    { teamId: id, productId: id },
    answers<{ list: { userId: string; head: string; name: string; createTime: string }[] }>(),
  ),
  /** "0" posts published, "1" taken over, "2" liked. */
  doGetTeamRanking: get(
    { teamId: id, queryType: oneOf('0', '1', '2') },
    answers<{ list: TeamRankRow[] }>(),
  ),
  /** The last seven days: "0" posts published, "1" taken over. */
  doGetTeamData: get(
    { teamId: id, queryType: oneOf('0', '1') },
    answers<{
      all: number
      ColumnB: { categories: string[]; series: { name: string; data: number[] }[] }
    }>(),
  ),
  doGetTeamUserData: get(
    { teamId: id },
    answers<{ list: Omit<TeamMemberProfile, 'time' | 'teamName'>[] }>(),
  ),
  /** "0" by member, "1" by the day. */
  doGetTeamMaterialList: get(
    { teamId: id, queryType: oneOf('0', '1'), ...paging },
    answers<{ materialsTotal: number; list: TeamMaterialGroup[] }>(),
  ),
}

export const teamApi = {
  ...teamRooms,
  ...teamAdministration,
  ...teams,
  ...teamLabels,
  ...teamPosts,
  ...teamFigures,
}
