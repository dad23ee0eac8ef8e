/*
 * Answers no requests itself: the object of handlers is empty.
 */
import { userInfoApi } from '@contract/families/userInfoApi'
import { answer } from '../answer'

export default answer(userInfoApi, {})
