import { teamApi } from '@contract/families/teamApi'
import { answer } from '../answer'

/** Nobody belongs to a team yet. */
export default answer(teamApi, {
  doGetMyTeamList: async () => ({ list: [] }),
  doGetTeamLabelList: async () => ({ list: [] }),
})
