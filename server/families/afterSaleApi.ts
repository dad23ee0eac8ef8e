import { afterSaleApi } from '@contract/families/afterSaleApi'
import { answer } from '../answer'

export default answer(afterSaleApi, {})
