import type { Post } from './reads'

/** A post as far as its date is concerned. */
export type Dated = Pick<Post, 'mon' | 'day' | 'state'>

const isTop = ({ state }: Dated) => state === 'pinned'

/** A post like the one before it stands under the same date. */
export const alike = (post: Dated, before?: Dated) =>
  before !== undefined &&
  isTop(post) === isTop(before) &&
  (isTop(post) || (post.mon === before.mon && post.day === before.day))
