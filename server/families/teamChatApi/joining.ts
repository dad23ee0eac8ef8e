/*
 * Handles applications to join groups from the applicant's request to the count shown to the
 * caller. Its applyToGroups comes from the chat domain, not from the storefront function of the
 * same name.
 */
import { joining } from '@contract/families/teamChatApi'
import { answer } from '../../answer'
import { applicationState, applyToGroups, applicationsToJoin } from '../../domain/chat/applications'

export default answer(joining, {
  doGetFriendGroupChatList: ({ friendUserId }, { caller, db }) =>
    applicationState(db, caller, friendUserId),
  applyJoinGroup: ({ friendUserId, remark }, { caller, db }) =>
    applyToGroups(db, caller, friendUserId, remark),
  async doGetMyApplyJoinGroupTotal(_, { caller, db }) {
    return { num: await applicationsToJoin(db, caller) }
  },
})
