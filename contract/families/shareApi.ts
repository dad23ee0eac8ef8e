import { ids } from '../fields'
import { answers, postJson } from '../operation'

export const shareApi = {
  /** Keeps a list of posts and mall products under an id, for a card that opens it. */
  shareMyCollection: postJson({ list: ids(500) }, answers<{ shareId: string }>(), { once: true }),
}
