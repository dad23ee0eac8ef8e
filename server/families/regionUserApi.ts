import { regionUserApi } from '@contract/families/regionUserApi'
import { answer } from '../answer'

export default answer(regionUserApi, {})
