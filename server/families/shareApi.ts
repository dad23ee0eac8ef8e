import { shareApi } from '@contract/families/shareApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(shareApi, soon(shareApi, 'shareMyCollection'))
