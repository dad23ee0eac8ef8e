/*
 * Answers the operations on fans, followed people, their groups and what one person has settled
 * about another. Handlers that act for somebody take that person from the context, turn the
 * request's codes into the terms of the domain functions and leave the queries to them; only a
 * complaint is inserted here directly. Notes, album permissions and the lifting of a block all go
 * through groups.settle, each naming just its own fields.
 */
import { visitedSides } from '@contract/rules/visits'
import { friendsApi } from '@contract/families/friendsApi'
import { albumPermissionCode, albumPermissionsOf, relationOf } from '@contract/rules/relation'
import { answer } from '../answer'
import { now } from '../clock'
import { opinion } from '../db/schema'
import { bar } from '../domain/chat/talks'
import { startFollowing, stopFollowing } from '../domain/people/follows'
import {
  candidates,
  fansIn,
  fansSince,
  friendList,
  friendsNamed,
  groupSetting,
  userWithPhone,
} from '../domain/people/friends'
import * as groups from '../domain/people/groups'
import { readAccount } from '../domain/accounts/accounts'
import { daysAgo, figuresSince, periods } from '../domain/figures'
import { noteVisit } from '../domain/storefront/shops'
import { newId } from '../ids'
import { refuse } from '../refusal'

export default answer(friendsApi, {
  // Any type other than visitedSides.mall is noted as a visit to the album.
  addPopularity: ({ interviewee, type }, context) =>
    noteVisit(context, interviewee, type === visitedSides.mall ? 'mall' : 'album'),
  // The complaint is filed under the caller's own id; without a respondent an empty string is
  // stored.
  async complaintAlbum({ content, type, respondentUserId = '' }, { caller, db }) {
    await db.insert(opinion).values({
      id: newId(),
      userId: caller.userId,
      type,
      respondentUserId,
      content,
      createTime: now(),
    })
  },
  async doGetUserByPhone({ phone }, { db }) {
    return { userId: await userWithPhone(db, phone) }
  },
  doGetMyFriendList: ({ type, queryName }, { caller, db }) =>
    friendList(db, caller.userId, relationOf(type), queryName),
  // Type '1' searches the fans, anything else the followed. A name of blanks gives an empty list
  // without a query, and ' Li ' is searched as 'Li'.
  async doGetMyFriendByName({ friendType, name }, { caller, db }) {
    const kind = friendType === '1' ? 'fans' : 'follows'
    return { list: name.trim() ? await friendsNamed(db, caller.userId, kind, name.trim()) : [] }
  },
  async newFans({ type }, { caller, db }) {
    return { list: await fansSince(db, caller.userId, type) }
  },
  async followUser({ friendUserId }, { caller, db }) {
    if (friendUserId === caller.userId) refuse('不能关注自己')
    await startFollowing(db, caller.userId, friendUserId)
  },
  async cancelFollowUser({ friendUserId }, { caller, db }) {
    await stopFollowing(db, caller.userId, friendUserId)
  },
  // Blocking goes through bar of the chat domain, lifting the block only settles one flag, so the
  // two directions don't share a path.
  addBlacklist: ({ friendId }, { caller, db }) => bar(db, caller, friendId),
  deleteBlacklist: ({ friendId }, { caller, db }) =>
    groups.settle(db, caller.userId, friendId, { black: false }),
  // figuresSince resolves to a lookup by user id, hence the second call after the await. Its
  // result has the keys of the periods passed in: day, mon and all here, today in doGetNewFans.
  async doGetMyFansHome(_, { caller, db }) {
    const { head } = await readAccount(db, caller.userId)
    const { day, mon, all } = (await figuresSince(db, [caller.userId], periods()))(caller.userId)
    return { head, yesterday: day.fans, month: mon.fans, total: all.fans }
  },
  async doGetGroupUser({ groupId }, { caller, db }) {
    return { list: await fansIn(db, caller.userId, groupId) }
  },
  async doGetNewFans(_, { caller, db }) {
    const { today } = (await figuresSince(db, [caller.userId], { today: daysAgo(0) }))(
      caller.userId,
    )
    return { num: today.fans }
  },

  async doGetMyGroupList({ type, friendId }, { caller, db }) {
    return { list: await groups.groupRows(db, caller.userId, relationOf(type), friendId) }
  },
  // An omitted type counts as '2' before relationOf translates it.
  jumpGroupSetting: ({ groupId, type = '2' }, { caller, db }) =>
    groupSetting(db, caller.userId, groupId, relationOf(type)),
  addGroupNameJson: ({ type, ...form }, { caller, db }) =>
    groups.addGroup(db, caller.userId, relationOf(type), form),
  updateGroupInfoJson: ({ groupId, ...form }, { caller, db }) =>
    groups.changeFriendGroup(db, caller.userId, groupId, form),
  deleteGroupName: ({ groupId }, { caller, db }) => groups.deleteGroup(db, caller.userId, groupId),
  // addGroup takes a whole form, so a group made from a name alone starts with no members and with
  // pricePermissions '1'.
  addGroupName: ({ groupName, type }, { caller, db }) =>
    groups.addGroup(db, caller.userId, relationOf(type), {
      groupName,
      friendIds: [],
      pricePermissions: '1',
    }),
  updateGroupName: ({ groupName, groupId }, { caller, db }) =>
    groups.renameGroup(db, caller.userId, groupId, groupName),
  // Everything in the request besides groupId is taken as a flag, and flaggedCodes turns the flags
  // into the codes that showPrices expects.
  updateGroupPrice: ({ groupId, ...flags }, { caller, db }) =>
    groups.showPrices(db, caller.userId, groupId, groups.flaggedCodes(flags)),
  friendSettingGroup: ({ type, groupIds, friendId }, { caller, db }) =>
    groups.moveToGroup(db, caller.userId, relationOf(type), groupIds, friendId),
  async jumpGroupAddUser({ type, groupId }, { caller, db }) {
    return { list: await candidates(db, caller.userId, relationOf(type), groupId) }
  },
  updateGroupUser: ({ groupId, friendIds }, { caller, db }) =>
    groups.changeMembers(db, caller.userId, groupId, friendIds),

  // Where nothing has been settled with this friend yet, the note is an empty string, not
  // undefined.
  async doGetFriendNote({ friendId }, { caller, db }) {
    return { note: (await groups.settledWith(db, caller.userId, friendId))?.note ?? '' }
  },
  updateFriendNote: ({ friendId, note }, { caller, db }) =>
    groups.settle(db, caller.userId, friendId, { note }),
  // With nothing settled, the code is worked out from both flags being false. editAlbumPermissions
  // goes the opposite way: albumPermissionsOf turns a code back into the fields that settle
  // stores.
  async doGetMyFriendAlbumPermissions({ friendUserId }, { caller, db }) {
    const settled = await groups.settledWith(db, caller.userId, friendUserId)
    return {
      userFriendId: friendUserId,
      jurisdiction: albumPermissionCode(settled ?? { muted: false, shutOut: false }),
    }
  },
  editAlbumPermissions: ({ userFriendId, jurisdiction }, { caller, db }) =>
    groups.settle(db, caller.userId, userFriendId, albumPermissionsOf(jurisdiction)),
})
