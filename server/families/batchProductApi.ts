import { batchProductApi } from '@contract/families/batchProductApi'
import { answer } from '../answer'

export default answer(batchProductApi, {})
