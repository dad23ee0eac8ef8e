import { openOrderApi } from '@contract/families/openOrderApi'
import { answer } from '../answer'

export default answer(openOrderApi, {})
