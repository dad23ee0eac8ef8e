/*
 * Maps group administration onto the chat settings. Changes to the group itself receive the whole
 * context, while a member's own settings, pinning and note name, go through changeOwn with only db
 * and caller.
 */
import { teamAdministration } from '@contract/families/teamApi'
import { answer } from '../../answer'
import { mediaOf } from '../../domain/chat/groups'
import {
  changeGroup,
  changeOwn,
  changeRole,
  dissolve,
  leaveGroup,
  removeMembers,
  groupSettingsOf,
} from '../../domain/chat/settings'

export default answer(teamAdministration, {
  doGetMyTeamDetail: ({ teamId }, { caller, db }) => groupSettingsOf(db, caller, teamId),
  // teamId is split off, so what remains is just the change.
  updateTeam: ({ teamId, ...change }, context) => changeGroup(context, teamId, change),
  updateTeamMemberRole: ({ teamId, memberUserId, role }, context) =>
    changeRole(context, teamId, memberUserId, role),
  teamMembersDeleted: ({ teamId, deletedUserIds }, context) =>
    removeMembers(context, teamId, deletedUserIds),
  closeTeam: ({ teamId }, context) => dissolve(context, teamId),
  exitTeam: ({ teamId }, context) => leaveGroup(context, teamId),
  updateTeamTop: ({ teamId, isTop }, { caller, db }) =>
    changeOwn(db, caller, teamId, { pinned: isTop }),
  // Surrounding blanks are cut: '  Family ' is kept as 'Family', and a name of blanks alone
  // becomes ''.
  updateTeamNoteName: ({ teamId, noteName }, { caller, db }) =>
    changeOwn(db, caller, teamId, { noteName: noteName.trim() }),
  async doGetTeamChatByImage({ teamId, limit, offset }, { caller, db }) {
    // offset is passed under the name page with its value unchanged; it isn't multiplied by limit
    // here.
    return { list: await mediaOf(db, caller, teamId, { limit, page: offset }) }
  },
})
