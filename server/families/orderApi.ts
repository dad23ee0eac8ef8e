import { orderApi } from '@contract/families/orderApi'
import { answer } from '../answer'

export default answer(orderApi, {})
