import { loginApi } from '@contract/families/loginApi'
import { answer } from '../answer'

export default answer(loginApi, {})
