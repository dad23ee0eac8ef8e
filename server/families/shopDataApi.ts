import { shopDataApi } from '@contract/families/shopDataApi'
import { answer } from '../answer'

export default answer(shopDataApi, {})
