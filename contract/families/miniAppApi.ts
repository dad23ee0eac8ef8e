import { id } from '../fields'
import { answers, post } from '../operation'

export const miniAppApi = {
  /** The first picture of a post or mall product that the caller may see. */
  doGetImageUrl: post({ id }, answers<{ imageUrl: string }>(), { reads: true }),
}
