/*
 * Lists and creates group chats and adds people to them.
 */
import { groupChats } from '@contract/families/teamChatApi'
import { answer } from '../../answer'
import { groupChatsOf, makeGroup } from '../../domain/chat/groups'
import { addFans } from '../../domain/chat/members'

export default answer(groupChats, {
  doGetMyTeamChatList: (_, { caller, db }) => groupChatsOf(db, caller),
  // Same read as above, narrowed by the creator's id.
  doGetMyCreateTeamChatList: ({ createUserId }, { caller, db }) =>
    groupChatsOf(db, caller, createUserId),
  addTeamChat: async ({ list }, context) => ({ teamId: await makeGroup(context, list) }),
  // addFans takes bare ids, so [{ id: 'a' }, { id: 'b' }] is sent on as ['a', 'b'].
  addTeamChatPeople: ({ teamId, list }, context) =>
    addFans(
      context,
      teamId,
      list.map(({ id }) => id),
    ),
})
