import { spaceAlbumApi } from '@contract/families/spaceAlbumApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(
  spaceAlbumApi,
  soon(spaceAlbumApi, 'doGetUserSpaceAlbumList', 'doGetSpaceProductList'),
)
