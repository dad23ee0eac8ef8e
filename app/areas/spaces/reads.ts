import type { SentTo } from '@contract/api'
import type { SpaceDetail as DetailRecord, SpaceProduct } from '@contract/families/spaceAlbumApi'
import { shelfStates } from '@contract/rules/shelf'
import { goodsOrders, guestKinds, spaceKinds } from '@contract/rules/space'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

const readDetail = ({ openShare, ...space }: DetailRecord) => ({
  ...inWords(space, { jurisdiction: spaceKinds }),
  /** Visitors may keep and share its goods. */
  isShared: openShare === '1',
})
export type SpaceDetail = ReturnType<typeof readDetail>

export async function readSpace(spaceAlbumId: string, options?: RequestOptions) {
  const path = '/api/spaceAlbumApi/doGetSpaceAlbumInfo'
  return translated(await request.get(path, { spaceAlbumId }, options), readDetail)
}

const readGoods = (row: SpaceProduct) => inWords(row, { state: shelfStates })
/** A product as it stands in a space. */
export type SpaceGoods = ReturnType<typeof readGoods>

type GoodsQuery = Omit<SentTo<'/api/spaceAlbumApi/doGetSpaceProductList'>, 'sort'>
export async function readSpaceGoods(
  { order = 'newest', ...query }: GoodsQuery & { order?: keyof typeof goodsOrders },
  options?: RequestOptions,
) {
  const path = '/api/spaceAlbumApi/doGetSpaceProductList'
  const fields = { ...query, sort: goodsOrders[order] }
  return translatedRows(await request.get(path, fields, options), readGoods)
}

type GuestQuery = Omit<SentTo<'/api/spaceAlbumApi/doGetSpaceAlbumVisitorList'>, 'type'>
export function readGuests(
  { kind, ...query }: GuestQuery & { kind: keyof typeof guestKinds },
  options?: RequestOptions,
) {
  const path = '/api/spaceAlbumApi/doGetSpaceAlbumVisitorList'
  return request.get(path, { ...query, type: guestKinds[kind] }, options)
}
