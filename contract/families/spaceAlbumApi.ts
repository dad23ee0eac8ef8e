import { id, me, optional, paging, text } from '../fields'
import { answers, get } from '../operation'

/** A place for goods apart from the album and the mall front. */
export interface SpaceAlbum {
  spaceAlbumId: string
  cover: string
  albumName: string
  imageNum: number
  /** "0" public, "1" private, "2" for who answers a question. */
  jurisdiction: string
}

export interface SpaceProduct {
  id: string
  mainImage: string
  imageList: string[]
  createTime: string
}

export const spaceAlbumApi = {
  /** The spaces of `friendId`, by default the caller's own. */
  doGetUserSpaceAlbumList: get(
    { userId: me, friendId: optional(id) },
    answers<{ list: SpaceAlbum[] }>(),
  ),
  doGetSpaceProductList: get(
    { userId: me, spaceAlbumId: id, queryKey: text(200), ...paging },
    answers<{ list: SpaceProduct[] }>(),
  ),
}
