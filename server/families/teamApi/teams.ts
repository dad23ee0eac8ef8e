import { teams } from '@contract/families/teamApi'
import { answer } from '../../answer'
import { changeOwn } from '../../domain/chat/settings'
import { makeTeam, teamsOf } from '../../domain/chat/teams'

export default answer(teams, {
  addTeam: (wish, context) => makeTeam(context, wish),
  doGetMyTeamList: (which, { caller, db }) => teamsOf(db, caller, which),
  updateTeamSync: ({ teamId, isSync }, { caller, db }) =>
    changeOwn(db, caller, teamId, { synced: isSync }),
  /** No post has been put into a team yet. */
  doGetTeamLabelList: async () => ({ list: [] }),
})
