import type { CollectedPost } from '@contract/families/userInfoApi'
import { postMedia } from '@contract/rules/album'
import { shelfStates } from '@contract/rules/shelf'
import type { PageAsked } from '@/server/pagedList'
import { request } from '@/server/request'
import { inWords, translatedRows } from '@/server/words'

const readFavourite = ({ productDeleted, ...row }: CollectedPost) => {
  const read = inWords(row, { albumType: postMedia, state: shelfStates })
  /** One that was taken down stays among the favourites, and says so. */
  return { ...read, isGone: productDeleted === 1 || read.state === 'off' }
}
/** A post or a mall product that somebody has marked. */
export type Favourite = ReturnType<typeof readFavourite>

export const readFavourites = async (page: PageAsked) =>
  translatedRows(await request.get('/api/userInfoApi/doGetMyCollection', page), readFavourite)
/** Only those of mall fronts. */
export const readMallFavourites = async (page: PageAsked) =>
  translatedRows(await request.get('/api/shoppingMall/collectionList', page), readFavourite)
