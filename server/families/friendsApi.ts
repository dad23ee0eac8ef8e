import { friendsApi } from '@contract/families/friendsApi'
import { answer } from '../answer'

export default answer(friendsApi, {})
