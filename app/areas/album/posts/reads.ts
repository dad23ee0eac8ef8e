import type { SentTo } from '@contract/api'
import type { PostSize, PostSpecDetail, ProductPost } from '@contract/families/productAlbumApi'
import { postTabs, postMedia, shownMedia, shownPeriods } from '@contract/rules/album'
import { audiences, shelfStates } from '@contract/rules/shelf'
import { sizeKinds } from '@contract/rules/sizeKinds'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

/** A post as screens know it. */
export type Post = ReturnType<typeof readPost>
export const readPost = ({ isLike, isCollection, ...post }: ProductPost) => ({
  ...inWords(post, { albumType: postMedia, jurisdiction: audiences, state: shelfStates }),
  isLike: isLike === 1,
  isCollection: isCollection === 1,
})

export type AlbumTab = keyof typeof postTabs
/** The kinds of posts, and the days, to which a filter keeps. */
export interface AlbumFilter {
  medium: keyof typeof shownMedia
  period: keyof typeof shownPeriods
}

type SentQuery = SentTo<'/api/productAlbumApi/doGetUseProductAlbumList'>
export interface AlbumQuery
  extends
    Partial<AlbumFilter>,
    Omit<SentQuery, 'albumType' | 'imageType' | 'queryTimeType' | 'userId'> {
  tab?: AlbumTab
}

/** The posts of an album; without a `friendUserId` it is the own one. */
export async function readPosts(query: AlbumQuery, options?: RequestOptions) {
  const { tab = 'all', medium = 'all', period = 'all', ...others } = query
  const fields = {
    ...others,
    albumType: postTabs[tab],
    imageType: shownMedia[medium],
    queryTimeType: shownPeriods[period],
  }
  const path = '/api/productAlbumApi/doGetUseProductAlbumList'
  return translatedRows(await request.get(path, fields, options), readPost)
}

export async function readRemovedPosts(page: object, options?: RequestOptions) {
  const path = '/api/productAlbumApi/doGetRemovalOfProducts'
  return translatedRows(await request.get(path, page, options), readPost)
}

export async function readOnePost(productAlbumId: string) {
  const path = '/api/productAlbumApi/doGetProductAlbumDetailByApp'
  return translated(await request.get(path, { productAlbumId }), readPost)
}

const readSize = (size: PostSize) => inWords(size, { sizeType: sizeKinds })
/** One size of a post in one colour, with its stock and its prices. */
export type Size = ReturnType<typeof readSize>

const readSpecDetail = (specs: PostSpecDetail) => ({
  ...specs,
  colorList: specs.colorList.map(({ color, list }) => ({ color, list: list.map(readSize) })),
})
export type Specs = ReturnType<typeof readSpecDetail>

/**
 * Colours, sizes, stock and the prices that the viewer may know, of a post or a mall product. Asked for
 * the `mall`, the server refuses a post that stands there already.
 */
export async function readSpecs(
  productAlbumId: string,
  { mall, ...options }: RequestOptions & { mall?: true } = {},
) {
  const path = '/api/productAlbumApi/doGetProductAlbumDetail2'
  return translated(await request.get(path, { productAlbumId, mall }, options), readSpecDetail)
}
