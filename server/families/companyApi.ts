import { companyApi } from '@contract/families/companyApi'
import { answer } from '../answer'

export default answer(companyApi, {})
