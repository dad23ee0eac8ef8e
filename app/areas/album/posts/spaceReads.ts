import type { SpaceAlbum } from '@contract/families/spaceAlbumApi'
import { spaceKinds, type SpaceKind } from '@contract/rules/space'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translatedRows } from '@/server/words'

const readSpace = (space: SpaceAlbum) => inWords(space, { jurisdiction: spaceKinds })
/** A space as lists show it. */
export type Space = ReturnType<typeof readSpace>

/** The spaces of somebody, with the number of all of their pictures. */
export async function readSpaces(friendId: string, options?: RequestOptions) {
  const path = '/api/spaceAlbumApi/doGetUserSpaceAlbumList'
  return translatedRows(await request.get(path, { friendId }, options), readSpace)
}

export const spaceKindNames: Record<SpaceKind, string> = {
  open: '公开',
  private: '私密',
  guarded: '回答问题可见',
}

export const countText = (count: number) => (count > 999 ? '999+' : String(count || 0))
