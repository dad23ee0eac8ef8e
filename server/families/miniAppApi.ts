import { miniAppApi } from '@contract/families/miniAppApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(miniAppApi, soon(miniAppApi, 'doGetImageUrl'))
