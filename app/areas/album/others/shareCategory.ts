/*
 * Opens the share window for one category of somebody's album and then hands it the data by an
 * event. The album's head figures and posts fill the card, while the query built by `shareQuery`
 * carries the category itself.
 */
import type { ProductPost } from '@contract/families/productAlbumApi'
import { shareQuery } from '@/areas/sharing/shareLinks'
import { firstFour } from '@/areas/sharing/shareRecords'
import { emitEvent } from '@/shell/events'
import { showPopup } from '@/shell/popup'
import { store } from '@/session/store'

interface Shared {
  /** Whose album it is. */
  id: string
  name: string
  /**
   * 1 puts the name into `oneLabel`, 2 into `twoLabel`; with another number both stay empty.
   */
  type: number
  /** Of its categories, comma-joined. */
  labelIds: string
}

/** Opens the share window with a category of an album. */
export async function shareCategory(
  { id, name, type, labelIds }: Shared,
  album: {
    list: ProductPost[]
    userName: string
    head: string
    newNum: number
    popularity: number
  },
) {
  const { list, userName, head, newNum, popularity } = album
  // The one who shares, sent as `bindId`; the album's owner goes separately as `id`.
  const me = store.userInfo.userId
  await showPopup('classifyShareNew')
  emitEvent('newShareData', {
    ...{ userId: id, userName, head, newNum, popularity },
    oneLabel: type === 1 ? name : '',
    twoLabel: type === 2 ? name : '',
    labelname: name,
    image: firstFour(list, 'mainImage'),
    content: firstFour(list, 'content'),
    shareType: '3',
    version: 2,
    shareData: shareQuery('category', { id, bindId: me, name, type: String(type), labelIds }),
  })
}
