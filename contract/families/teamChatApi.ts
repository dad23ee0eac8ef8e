import { flag, id, ids, list, me, mine, oneOf, paging, record, text } from '../fields'
import { answers, get, post, postJson } from '../operation'

/** A group chat in a list. */
export interface GroupChatSummary {
  teamId: string
  teamName: string
  num: number
  /** Of its first members who have one, at most nine. */
  headList: string[]
  readNum: number
  /** The sender of the last message; "" when there is none. */
  sendName: string
  lastMessage: string
  lastType: number
  lastTime: string
}

export interface GroupChatList {
  list: GroupChatSummary[]
  /** The user, as invitations name them. */
  myName: string
  myHead: string
}

export interface JoinGroupApplication {
  id: string
  name: string
  head: string
  remark: string
  createTime: string
}

export const groupChats = {
  doGetMyTeamChatList: get({ userId: mine }, answers<GroupChatList>()),
  /** The group chats of a seller in which the user is a member. */
  doGetMyCreateTeamChatList: get({ userId: me, createUserId: id }, answers<GroupChatList>()),
  /** `list`: whom to take in. */
  addTeamChat: postJson({ userId: me, list: ids() }, answers<{ teamId: string }>(), { once: true }),
  addTeamChatPeople: postJson({
    userId: me,
    teamId: id,
    list: list(record({ id, name: text(100) })),
  }),
}

/** Applications to join, as the applicant sees them and as the seller decides them. */
export const joining = {
  /**
   * How the user stands to a seller's group chats: "2" in one of them; otherwise "1" with an application
   * that waits, "3" with one that was refused, and the seller's reason, "0" free to apply.
   */
  doGetFriendGroupChatList: get(
    { userId: me, friendUserId: id },
    answers<{ state: string; shopRemark: string }>(),
  ),
  applyJoinGroup: post({ userId: me, friendUserId: id, remark: text(200) }),
  doGetMyApplyJoinGroupTotal: get({ userId: me }, answers<{ num: number }>()),
}

export const groupAdministration = {
  doGetMyApplyJoinGroupList: get(
    { userId: me, ...paging },
    answers<{ list: JoinGroupApplication[] }>(),
  ),
  /** "2" admits into the group chat, "3" refuses. */
  examineApplyJoinGroup: post({
    userId: me,
    id,
    teamId: text(40),
    shopRemark: text(200),
    state: oneOf('2', '3'),
  }),
  /** True mutes the whole group. In replies `gag` says the opposite: true, may speak. */
  updateTeamChatNoTalking: post({ userId: me, teamId: id, gag: flag }),
  /** `list`: everybody who is to be muted; all others may speak. */
  updateTeamChat: postJson({ userId: me, teamId: id, list: ids(10_000) }, undefined, {
    edits: 'teamApi/doGetTeamPeopleList',
  }),
}

export const teamChatApi = { ...groupChats, ...joining, ...groupAdministration }
