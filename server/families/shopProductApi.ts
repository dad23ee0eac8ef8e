import { shopProductApi } from '@contract/families/shopProductApi'
import { answer } from '../answer'

export default answer(shopProductApi, {})
