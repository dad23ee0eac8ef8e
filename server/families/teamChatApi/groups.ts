import { groupChats } from '@contract/families/teamChatApi'
import { answer } from '../../answer'
import { groupsOf, makeGroup } from '../../domain/chat/groups'
import { addFans } from '../../domain/chat/members'

export default answer(groupChats, {
  doGetMyTeamChatList: (_, { caller, db }) => groupsOf(db, caller),
  doGetMyCreateTeamChatList: ({ createUserId }, { caller, db }) =>
    groupsOf(db, caller, createUserId),
  addTeamChat: async ({ list }, context) => ({ teamId: await makeGroup(context, list) }),
  addTeamChatPeople: ({ teamId, list }, context) =>
    addFans(
      context,
      teamId,
      list.map(({ id }) => id),
    ),
})
