import { spaceAlbumApi } from '@contract/families/spaceAlbumApi'
import { answer } from '../answer'
import { spaceProducts, spacesOf } from '../domain/spaces/spaces'

export default answer(spaceAlbumApi, {
  async doGetUserSpaceAlbumList({ friendId }, { caller, db }) {
    return { list: await spacesOf(db, caller, friendId ?? caller.userId) }
  },
  async doGetSpaceProductList({ spaceAlbumId, queryKey, ...page }, { caller, db }) {
    return { list: await spaceProducts(db, caller, spaceAlbumId, { ...page, text: queryKey }) }
  },
})
