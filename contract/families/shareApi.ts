import { id, ids, oneOf, text } from '../fields'
import { answers, get, post, postJson } from '../operation'

/** A product or a post as whoever opens a link may see it. */
export interface SharedGoods {
  id: string
  /** Of the mall; otherwise a post. */
  isMall: boolean
  /** In whose shop or album it was shared. */
  ownerId: string
  name: string
  text: string
  pictures: string[]
  /** The cover is the first of `pictures`. */
  video: string
  /** "" where the price isn't this viewer's to know. */
  price: string
}

/** What a link opens: goods of somebody, or a group with its members. */
export interface Shared {
  ownerId: string
  name: string
  head: string
  goods: SharedGoods[]
  /** Of a group. */
  members: number
  /** The viewer is in the group already. */
  joined: boolean
}

export const shareApi = {
  /** Keeps a list of posts and mall products under an id, for a card that opens it. */
  shareMyCollection: postJson({ list: ids(500) }, answers<{ shareId: string }>(), { once: true }),
  /**
   * What a shared link leads to, also for who hasn't signed in; null where they may not see it. `id`
   * names goods, the owner of a mall front, its offers or an album, a shared list, a group, a team or
   * a space, of which its cover is told; `category` narrows a front or an album by names.
   */
  doGetShared: get(
    {
      kind: oneOf('goods', 'front', 'offers', 'ranking', 'album', 'list', 'group', 'team', 'space'),
      id,
      category: text(2000),
    },
    answers<Shared | null>(),
    { open: true },
  ),
  /** Whoever was invited into a group by one of its members joins it. */
  joinGroup: post({ teamId: id, userId: id }),
}
