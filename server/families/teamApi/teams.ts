/*
 * Creates teams and reads their lists and home pages for the caller.
 */
import { teams } from '@contract/families/teamApi'
import { answer } from '../../answer'
import { changeOwn } from '../../domain/chat/settings'
import { homeOf, makeTeam, teamsOf } from '../../domain/teams/teams'

export default answer(teams, {
  addTeam: (wish, context) => makeTeam(context, wish),
  doGetMyTeamList: (which, { caller, db }) => teamsOf(db, caller, which),
  // Syncing is saved with changeOwn, like pinning and the note name, as the caller's own setting.
  updateTeamSync: ({ teamId, isSync }, { caller, db }) =>
    changeOwn(db, caller, teamId, { synced: isSync }),
  doGetTeamHome: ({ teamId }, { caller, db }) => homeOf(db, caller, teamId),
})
