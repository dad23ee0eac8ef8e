import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'

interface Owner {
  name: string
  head: string
  autograph: string
}

/** What WeChat's menu sends while an album stands open; nothing until its owner is known. */
export const albumCard = (id: string, owner?: Owner) =>
  owner && {
    title: `${owner.name}的相册\n${owner.autograph}`,
    image: owner.head,
    path: cardPath(shareQuery('album', { id, bindId: id })),
  }
