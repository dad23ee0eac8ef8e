import { shopCarApi } from '@contract/families/shopCarApi'
import { answer } from '../answer'

export default answer(shopCarApi, {})
