import { request, type RequestOptions } from '@/server/request'

export const readSpaces = (friendId: string, options?: RequestOptions) =>
  request.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList', { friendId }, options)
