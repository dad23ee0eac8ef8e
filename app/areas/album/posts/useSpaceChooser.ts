import { reactive } from 'vue'
import type { SpaceAlbum } from '@contract/families/spaceAlbumApi'
import { toast, whileBusy } from '@/shell/feedback'
import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'

const ways = {
  copy: { path: '/api/batchProductApi/batchCopy', done: '复制成功' },
  move: { path: '/api/batchProductApi/batchMove', done: '移动成功' },
} as const

/**
 * Posts go into one of the own spaces, beside the album or in its place:
 *
 *     const spaces = useSpaceChooser()
 *     <choseAlbum v-bind="spaces.sheet" @closemask="spaces.close" @surechos="spaces.put" />
 */
export function useSpaceChooser({ onDone }: { onDone?: () => void } = {}) {
  const sheet = reactive({ albumlist: [] as SpaceAlbum[], chosphoto: false })
  let chosen = { way: 'copy' as keyof typeof ways, productIds: [] as string[] }
  const close = () => (sheet.chosphoto = false)

  return {
    sheet,
    close,
    async open(way: keyof typeof ways, productIds: string[]) {
      const fields = { friendId: store.userInfo.userId }
      const path = '/api/spaceAlbumApi/doGetUserSpaceAlbumList'
      const reply = await whileBusy(() => request.get(path, fields))
      if (!succeeded(reply)) return
      chosen = { way, productIds }
      Object.assign(sheet, { albumlist: reply.data.list, chosphoto: true })
    },
    /** A refused one leaves the sheet open for another space. */
    async put({ spaceAlbumId }: SpaceAlbum) {
      const { path, done } = ways[chosen.way]
      const fields = { productIds: chosen.productIds, spaceAlbumId }
      if (!succeeded(await whileBusy(() => request.postJson(path, fields)))) return
      close()
      toast(done, { icon: 'success' })
      onDone?.()
    },
  }
}
