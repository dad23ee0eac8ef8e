import { shopCarV2Api } from '@contract/families/shopCarV2Api'
import { answer } from '../answer'

export default answer(shopCarV2Api, {})
