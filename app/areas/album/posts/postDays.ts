import type { ProductPost } from '@contract/families/productAlbumApi'

type Dated = Pick<ProductPost, 'mon' | 'day' | 'state'>

const isTop = ({ state }: Dated) => state === '2'

/** Whether a post stands under the date of the one before it. */
export const alike = (post: Dated, before?: Dated) =>
  before !== undefined &&
  isTop(post) === isTop(before) &&
  (isTop(post) || (post.mon === before.mon && post.day === before.day))
