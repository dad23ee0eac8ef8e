import { teamApi } from '@contract/families/teamApi'
import { answer } from '../answer'

export default answer(teamApi, {})
