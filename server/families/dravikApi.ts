import { dravikApi } from '@contract/families/dravikApi'
import { answer } from '../answer'

export default answer(dravikApi, {})
