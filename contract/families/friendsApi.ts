import { id, me, needed, oneOf, optional, text } from '../fields'
import { answers, get, post } from '../operation'
import { needs } from '../rules/needs'

/** Somebody who follows the user, or whom the user follows. */
export interface FriendEntry {
  followUserId: string
  head: string
  name: string
  /** Goods listed lately, and all of them. */
  newTop: number
  total: number
  /** Since when. */
  createTime: string
  /** The relation in the other direction. */
  isFollow: boolean
}

/** The first group of a kind is the default one: its id is the user's own. */
export interface FriendGroup {
  groupId: string
  groupName: string
  list: FriendEntry[]
}

export interface FriendList {
  list: FriendGroup[]
  friendTotal: number
  /** New fans today, this week, this month. */
  day: number
  week: number
  mon: number
}

/** "1" whom the user follows, "2" the fans. */
const kind = oneOf('1', '2')

export const friendsApi = {
  /** A visit to somebody's album ("1") or mall shop ("2"). */
  addPopularity: post({ visitor: me, interviewee: id, type: optional(oneOf('1', '2')) }),
  /** `type`: "2" about a seller, who is the respondent, "3" an opinion for who runs the service. */
  complaintAlbum: post(
    {
      userId: me,
      content: needed(1000, needs.feedback.content),
      type: oneOf('1', '2', '3'),
      respondentUserId: optional(id),
    },
    undefined,
    { once: true },
  ),
  doGetUserByPhone: get({ userId: me, phone: text(11) }, answers<{ userId: string }>()),
  doGetMyFriendList: get({ userId: me, type: kind, queryName: text(50) }, answers<FriendList>()),
  /** The other way round than above: "1" searches the fans, "2" whom the user follows. */
  doGetMyFriendByName: get(
    { userId: me, friendType: kind, name: text(50) },
    answers<{ list: (FriendEntry & { groupName: string })[] }>(),
  ),
  /** Fans of today ("1"), of this month ("2") or all. */
  newFans: get({ userId: me, type: optional(oneOf('1', '2')) }, answers<{ list: FriendEntry[] }>()),
  followUser: post({ userId: me, friendUserId: id }),
}
