import { flag, id, ids, me, needed, oneOf, optional, text } from '../fields'
import { answers, get, post, postJson, userIdsOf } from '../operation'
import { opinionKinds } from '../rules/opinions'
import { visitedSides } from '../rules/visits'
import { needs } from '../rules/needs'
import type { AlbumPermissionCode } from '../rules/relation'

/** Somebody who follows the user, or whom the user follows. */
export interface FriendEntry {
  followUserId: string
  head: string
  name: string
  /** Posts of the last 30 days that the user sees of them, and all of these. */
  newTop: number
  total: number
  /** Since when. */
  createTime: string
  /** The relation in the other direction. */
  isFollow: boolean
  /** The user has put them on the blacklist. */
  isBlack: boolean
  /** Today, "2027-01-31", where it is their birthday; else "". */
  birthday: string
}

/** The first group of a kind is the default one: its id is the user's own. */
export interface FriendGroup {
  groupId: string
  groupName: string
  list: FriendEntry[]
  /** Names of the prices that its members see; empty for groups of those whom one follows. */
  priceList: string[]
}

/** A group without its people. */
export interface FriendGroupRow {
  groupId: string
  groupName: string
  peopleNum: number
  /** Of its first members, at most six. */
  headList: string[]
  /** Codes of the visible prices, comma-joined; `""`, two quotes, for none (`contract/rules/postPrices.ts`). */
  pricePermissions: string
  /** The same as names. */
  pricePermissions2: string
  marketPrice: boolean
  agentPrice: boolean
  wholesalePrice: boolean
  packagePrice: boolean
  agencyPrice: boolean
  /** The friend asked about stands in it. */
  select: boolean
}

export interface FriendGroupSetting {
  groupName: string
  /** The default group: everybody who stands in no other. */
  isDefault: boolean
  list: FriendEntry[]
  pricePermissions: string
}

interface AlbumPermission {
  userFriendId: string
  /** `albumPermissionsOf` reads it. */
  jurisdiction: AlbumPermissionCode
}

export interface FriendList {
  list: FriendGroup[]
  /** Also those who don't follow, or whom the user doesn't. */
  blacklist: FriendEntry[]
  friendTotal: number
  /** New fans today, this week, this month. */
  day: number
  week: number
  mon: number
  /** The user's own. */
  meHead: string
  meName: string
}

/** "1" whom the user follows, "2" the fans. */
const kind = oneOf('1', '2')
/** Lists have room for 15 characters. */
const groupName = needed(15, '请输入分组名称')
const groupForm = { userId: me, groupName, friendIds: ids(10_000), pricePermissions: text(20) }

export const friendsApi = {
  /** A visit to somebody's album ("1") or mall shop ("2"). */
  addPopularity: post({
    visitor: me,
    interviewee: id,
    type: optional(oneOf(...Object.values(visitedSides))),
  }),
  /** Of a seller, who is the respondent, or for who runs the service. */
  complaintAlbum: post(
    {
      userId: me,
      content: needed(1000, needs.feedback.content),
      type: oneOf('1', ...Object.values(opinionKinds)),
      respondentUserId: optional(id),
    },
    undefined,
    { once: true },
  ),
  doGetUserByPhone: get({ userId: me, phone: text(11) }, answers<{ userId: string }>(), {
    hourly: 100,
  }),
  doGetMyFriendList: get({ userId: me, type: kind, queryName: text(50) }, answers<FriendList>()),
  /** The other way round than above: "1" searches the fans, "2" whom the user follows. */
  doGetMyFriendByName: get(
    { userId: me, friendType: kind, name: text(50) },
    answers<{ list: (FriendEntry & { groupName: string })[] }>(),
  ),
  /** Fans of today ("1"), of this month ("2") or all. */
  newFans: get({ userId: me, type: optional(oneOf('1', '2')) }, answers<{ list: FriendEntry[] }>()),
  /** New fans of today, under its odd name, and of this month, and all. */
  doGetMyFansHome: get(
    { userId: me },
    answers<{ head: string; yesterday: number; month: number; total: number }>(),
  ),
  doGetGroupUser: get(
    { userId: me, groupId: id },
    answers<{ list: { userId: string; head: string; name: string }[] }>(),
  ),
  /** `num`: those of today. */
  doGetNewFans: get({ userId: me }, answers<{ num: number }>()),
  followUser: post({ userId: me, friendUserId: id }),
  cancelFollowUser: post({ userId: me, friendUserId: id }),
  /** A mark beside somebody, by which the user knows them again. */
  addBlacklist: post({ userId: me, friendId: id }),
  deleteBlacklist: post({ userId: me, friendId: id }),

  /** `friendId`: whose group is `select`ed. */
  doGetMyGroupList: get(
    { userId: me, type: kind, friendId: optional(id) },
    answers<{ list: FriendGroupRow[] }>(),
    { moving: ['peopleNum', 'headList'] },
  ),
  /** `type` tells the default groups apart, which share their id. */
  jumpGroupSetting: get(
    { userId: me, groupId: id, type: optional(kind) },
    answers<FriendGroupSetting>(),
    {
      fills: ({ isDefault, list, ...group }) => ({
        ...group,
        members: isDefault ? undefined : list.map(({ followUserId }) => followUserId).sort(),
      }),
    },
  ),
  addGroupNameJson: postJson({ ...groupForm, type: kind }, undefined, { once: true }),
  /** Changes name, members and visible prices; of the default group of fans only the prices. */
  updateGroupInfoJson: postJson({ ...groupForm, groupId: id }, undefined, {
    edits: 'jumpGroupSetting',
  }),
  deleteGroupName: post({ userId: me, groupId: id }, undefined, {
    forgets: ['addGroupName', 'addGroupNameJson'],
  }),
  addGroupName: post({ userId: me, groupName, type: kind }, undefined, { once: true }),
  updateGroupName: post({ groupName, groupId: id }),
  updateGroupPrice: post(
    {
      userId: me,
      groupId: id,
      marketPrice: flag,
      agentPrice: flag,
      wholesalePrice: flag,
      packagePrice: flag,
      agencyPrice: flag,
    },
    undefined,
    { edits: 'doGetMyGroupList' },
  ),
  /** Puts somebody into a group; whoever is in none stands in the default one. */
  friendSettingGroup: post({ userId: me, type: kind, groupIds: id, friendId: id }),
  /** All people who could be in a group, the members `select`ed. */
  jumpGroupAddUser: get(
    { userId: me, type: kind, groupId: id },
    answers<{ list: { userId: string; head: string; name: string; select: boolean }[] }>(),
    { fills: ({ list }) => ({ members: userIdsOf(list.filter(({ select }) => select)) }) },
  ),
  updateGroupUser: post(
    { userId: me, type: kind, groupId: id, friendIds: ids(10_000) },
    undefined,
    { edits: 'jumpGroupAddUser' },
  ),

  doGetFriendNote: get({ userId: me, friendId: id }, answers<{ note: string }>()),
  updateFriendNote: post({ userId: me, friendId: id, note: text(50) }),
  doGetMyFriendAlbumPermissions: get({ userId: me, friendUserId: id }, answers<AlbumPermission>()),
  editAlbumPermissions: post(
    { userId: me, userFriendId: id, jurisdiction: oneOf('0', '1', '2', '3') },
    undefined,
    { edits: 'doGetMyFriendAlbumPermissions' },
  ),
}
