/*
 * Reads a team chat's history and members through the chat domain.
 */
import { teamRooms } from '@contract/families/teamApi'
import { answer } from '../../answer'
import { historyOf } from '../../domain/chat/groups'
import { membersOf } from '../../domain/chat/members'

export default answer(teamRooms, {
  // Search text, sender and offset are renamed for historyOf; offset becomes page with its value
  // unchanged.
  doGetTeamChat: ({ teamId, queryKey, sendUserId, limit, offset }, { caller, db }) =>
    historyOf(db, caller, teamId, { text: queryKey, senderId: sendUserId, limit, page: offset }),
  doGetTeamPeopleList: ({ teamId, ...which }, { caller, db }) =>
    membersOf(db, caller, teamId, which),
})
