import { shareApi } from '@contract/families/shareApi'
import { answer } from '../answer'

export default answer(shareApi, {})
