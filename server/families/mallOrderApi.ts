import { mallOrderApi } from '@contract/families/mallOrderApi'
import { answer } from '../answer'

export default answer(mallOrderApi, {})
