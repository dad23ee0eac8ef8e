import { request, type RequestOptions } from '@/server/request'

/** Colours, sizes, stock and the prices that the viewer may know, of a post or a mall product. */
export const readSpecs = (productAlbumId: string, options?: RequestOptions) =>
  request.get('/api/productAlbumApi/doGetProductAlbumDetail2', { productAlbumId }, options)
