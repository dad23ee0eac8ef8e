import { productAlbumApi } from '@contract/families/productAlbumApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(
  productAlbumApi,
  soon(
    productAlbumApi,
    'doGetUseProductAlbumList',
    'doGetUserImageList',
    'doGetUserAlbumTopInfo',
    'doGetRemovalOfProducts',
    'doGetProductAlbumDetailByApp',
    'doGetProductAlbumDetail2',
    'doGetProductDetail',
    'doGetProductJurisdictionPeopleList',
    'doGetCommentsInfoByProductId',
    'addCommentsInfo',
    'updateProductLike',
    'collection',
    'updateAlbumState',
    'deleteProductAlbum',
    'doGetGroupHistory',
    'doGetGroupHistory2',
    'jumpUpdateProductAlbum',
    'addProduct',
    'editProduct',
    'doGetProCode',
  ),
)
