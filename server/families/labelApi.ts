import { labelApi } from '@contract/families/labelApi'
import { answer } from '../answer'

export default answer(labelApi, {})
