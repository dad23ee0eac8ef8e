import { demandGoodsOrderApi } from '@contract/families/demandGoodsOrderApi'
import { answer } from '../answer'

export default answer(demandGoodsOrderApi, {})
