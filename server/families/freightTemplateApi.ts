import { freightTemplateApi } from '@contract/families/freightTemplateApi'
import { answer } from '../answer'

export default answer(freightTemplateApi, {})
