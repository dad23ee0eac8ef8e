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

/** The other end of a link: goods of somebody, or a group with its members. */
export interface Shared {
  /** "" of a group. */
  ownerId: string
  name: string
  head: string
  goods: SharedGoods[]
  /** Of a group. */
  members: number
  /** The viewer is in the group already. */
  joined: boolean
  /** The link's invitation into the group lets the viewer in. */
  invited: boolean
}

export const shareApi = {
  /** Keeps a list of posts and mall products under an id, for a card that opens it. */
  shareMyCollection: postJson({ list: ids(500) }, answers<{ shareId: string }>(), { once: true }),
  /**
   * The other end of a shared link, for guests too; null where they may not see it. `id`
   * names goods, the owner of a mall front, its offers or an album, a shared list, a group, a team or
   * a space, of which its cover is told; `category` narrows a front or an album by names. `key` is that
   * of the invitation into a group.
   */
  doGetShared: get(
    {
      kind: oneOf('goods', 'front', 'offers', 'ranking', 'album', 'list', 'group', 'team', 'space'),
      id,
      category: text(2000),
      key: text(40),
    },
    answers<Shared | null>(),
    { open: true },
  ),
  /** The key of the user's own invitations into a group. They hold as long as the user may invite. */
  doGetInvitation: get({ teamId: id }, answers<{ key: string }>(), { writes: true }),
  /** Whoever has such a key joins the group. */
  joinGroup: post({ teamId: id, key: text(40) }),
}
