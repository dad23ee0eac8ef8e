import { joining } from '@contract/families/teamChatApi'
import { answer } from '../../answer'
import {
  applyToGroups,
  groupApplicationState,
  waitingApplications,
} from '../../domain/storefront/shops'

export default answer(joining, {
  async doGetFriendGroupChatList({ friendUserId }, { caller, db }) {
    return { state: await groupApplicationState(db, caller, friendUserId) }
  },
  applyJoinGroup: ({ friendUserId, remark }, { caller, db }) =>
    applyToGroups(db, caller, friendUserId, remark),
  async doGetMyApplyJoinGroupTotal(_, { caller, db }) {
    return { num: await waitingApplications(db, caller.userId) }
  },
})
