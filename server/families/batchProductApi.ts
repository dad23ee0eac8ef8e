import { batchProductApi } from '@contract/families/batchProductApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(
  batchProductApi,
  soon(
    batchProductApi,
    'batchCopy',
    'batchMove',
    'batchSyncTeam',
    'doGetMyProductStockList',
    'doGetMyProductDetailStock',
    'updateProductSkuStockBySkuList',
    'exportMyProductStock',
  ),
)
