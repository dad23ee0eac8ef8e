import { teamChatApi } from '@contract/families/teamChatApi'
import { answer } from '../answer'

export default answer(teamChatApi, {})
