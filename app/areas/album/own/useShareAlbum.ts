/*
 * Reads the first page of the own public posts that match the search, builds a card from them and
 * the owner's head figures, and opens the share window with it. A failed read ends it without
 * opening anything, and an empty result ends it with a toast.
 */
import type { AlbumTopInfo } from '@contract/families/productAlbumApi'
import { readPosts } from '../posts/reads'
import { shareQuery } from '@/areas/sharing/shareLinks'
import { firstFour, type ShopShareData } from '@/areas/sharing/shareRecords'
import { toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { succeeded } from '@/server/request'

/** Opens the share window with the own album, shown by its first public posts that match the search. */
export function useShareAlbum() {
  const { askWindow } = useScreen()
  return async (owner: Partial<AlbumTopInfo>, queryName: string) => {
    const wish = { queryName, forEverybody: true, limit: 10, offset: 1 }
    const reply = await whileBusy(() => readPosts(wish))
    if (!succeeded(reply)) return
    const { list } = reply.data
    if (!list.length) return toast('暂无商品可分享')
    const { userId } = store.userInfo
    // `owner` may be partly loaded, so missing names become "" and missing counts 0; the id comes
    // from the session instead.
    const shop: ShopShareData = {
      userId,
      userName: owner.name ?? '',
      oneLabel: '',
      twoLabel: '',
      head: owner.head ?? '',
      newNum: owner.new ?? 0,
      popularity: owner.popularity ?? 0,
      image: firstFour(list, 'mainImage'),
      content: firstFour(list, 'content'),
      shareType: '2',
      shareData: shareQuery('album', { bindId: userId }),
    }
    // Not awaited, so the returned promise settles without waiting for the window's answer.
    void askWindow('popups/shareNew', { shop })
  }
}
