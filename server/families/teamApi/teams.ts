import { teams } from '@contract/families/teamApi'
import { answer } from '../../answer'

/** Nobody belongs to a team yet. */
export default answer(teams, {
  doGetMyTeamList: async () => ({ list: [] }),
  doGetTeamLabelList: async () => ({ list: [] }),
})
