import { chatApi } from '@contract/families/chatApi'
import { answer } from '../answer'

export default answer(chatApi, {})
