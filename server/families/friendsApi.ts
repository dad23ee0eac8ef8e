import { friendsApi } from '@contract/families/friendsApi'
import { answer } from '../answer'
import { soon } from '../soon'
import { now } from '../clock'
import { opinion } from '../db/schema'
import { startFollowing } from '../domain/people/follows'
import { fansSince, friendList, friendsNamed, userWithPhone } from '../domain/people/friends'
import { noteVisit } from '../domain/storefront/shops'
import { newId } from '../ids'
import { refuse } from '../refusal'

export default answer(friendsApi, {
  ...soon(
    friendsApi,
    'doGetNewFans',
    'cancelFollowUser',
    'doGetMyGroupList',
    'jumpGroupSetting',
    'addGroupNameJson',
    'updateGroupInfoJson',
    'deleteGroupName',
    'addGroupName',
    'updateGroupName',
    'updateGroupPrice',
    'friendSettingGroup',
    'jumpGroupAddUser',
    'updateGroupUser',
    'doGetFriendNote',
    'updateFriendNote',
    'doGetMyFriendAlbumPermissions',
    'editAlbumPermissions',
  ),
  addPopularity: ({ interviewee, type = '1' }, context) => noteVisit(context, interviewee, type),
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
    friendList(db, caller.userId, type === '2' ? 'fans' : 'follows', queryName),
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
})
