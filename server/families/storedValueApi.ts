import { storedValueApi } from '@contract/families/storedValueApi'
import { answer } from '../answer'

export default answer(storedValueApi, {})
