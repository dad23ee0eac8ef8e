import { productAlbumApi } from '@contract/families/productAlbumApi'
import { answer } from '../answer'

export default answer(productAlbumApi, {})
