import { couponApi } from '@contract/families/couponApi'
import { answer } from '../answer'

export default answer(couponApi, {})
