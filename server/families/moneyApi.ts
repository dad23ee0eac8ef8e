import { moneyApi } from '@contract/families/moneyApi'
import { answer } from '../answer'

export default answer(moneyApi, {})
