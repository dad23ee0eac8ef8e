import { expertApi } from '@contract/families/expertApi'
import { answer } from '../answer'

export default answer(expertApi, {})
