import { demandGoodsOrderApi } from '@contract/families/demandGoodsOrderApi'
import { answer } from '../answer'

/** Nobody has published an allocation post yet. */
export default answer(demandGoodsOrderApi, {
  doGetDemandGoodsOrderNum: async () => ({ newOrder: 0, publishNum: 0, grabOrderNum: 0 }),
  doGetUserDemandGoodsOrder: async () => ({ obj: null }),
})
