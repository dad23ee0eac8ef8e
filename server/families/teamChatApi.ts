/*
 * Tells the caller how an application to a friend's groups stands, and hands in a new one with a
 * remark.
 */
import { teamChatApi } from '@contract/families/teamChatApi'
import { answer } from '../answer'
import { applyToGroups, groupApplicationState } from '../domain/storefront/shops'

export default answer(teamChatApi, {
  async doGetFriendGroupChatList({ friendUserId }, { caller, db }) {
    return { state: await groupApplicationState(db, caller, friendUserId) }
  },
  applyJoinGroup: ({ friendUserId, remark }, { caller, db }) =>
    applyToGroups(db, caller, friendUserId, remark),
})
