import { teamApi } from '@contract/families/teamApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(teamApi, soon(teamApi, 'doGetMyTeamList', 'doGetTeamLabelList'))
