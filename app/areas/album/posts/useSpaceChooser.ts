import { reactive } from 'vue'
import { readSpaces, type Space } from './spaceReads'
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
 *     <SpaceChooser v-bind="spaces.sheet" @close="spaces.close" @choose="spaces.put" />
 */
export function useSpaceChooser({ onDone }: { onDone?: () => void } = {}) {
  const sheet = reactive({ spaces: [] as Space[], show: false })
  let chosen = { way: 'copy' as keyof typeof ways, productIds: [] as string[] }
  const close = () => (sheet.show = false)

  return {
    sheet,
    close,
    async open(way: keyof typeof ways, productIds: string[]) {
      const reply = await whileBusy(() => readSpaces(store.userInfo.userId))
      if (!succeeded(reply)) return
      chosen = { way, productIds }
      sheet.spaces = reply.data.list
      sheet.show = true
    },
    /** A refused one leaves the sheet open for another space. */
    async put({ spaceAlbumId }: Space) {
      const { path, done } = ways[chosen.way]
      const fields = { productIds: chosen.productIds, spaceAlbumId }
      if (!succeeded(await whileBusy(() => request.postJson(path, fields)))) return
      close()
      toast(done, { icon: 'success' })
      onDone?.()
    },
  }
}
