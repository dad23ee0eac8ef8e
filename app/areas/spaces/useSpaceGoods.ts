import { shelfStates } from '@contract/rules/shelf'
import { usePostSheet } from '@/areas/album/posts/usePostSheet'
import { readWholeProduct } from '@/areas/products/reads'
import { useShareProduct } from '@/areas/products/useShareProduct'
import { useSpecSheet } from '@/areas/products/useSpecSheet'
import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { onEvent } from '@/shell/events'
import { useScreen } from '@/shell/screen'
import { saveAndTell } from '@/session/album'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'
import { reactive } from 'vue'
import './events'
import { readSpaceGoods, type SpaceGoods } from './reads'

/** The goods of a space, and the deeds for them. `changed`: its counts may be others now. */
export function useSpaceGoods(spaceAlbumId: string, changed: () => unknown) {
  const { openScreen } = useScreen()
  const shareProduct = useShareProduct()
  const wish = reactive({ queryKey: '', order: 'newest' as 'newest' | 'oldest' })
  const list = usePagedList(
    (asked, options) => readSpaceGoods({ spaceAlbumId, ...asked }, options),
    { key: 'id', wish: () => wish, endText: '没有更多了', later: true },
  )
  const buying = useSpecSheet()
  const specs = usePostSheet()

  onEvent('spaceGoodsChanged', () => void list.restart())
  onEvent('spaceChanged', () => {
    void list.restart()
    changed()
  })

  return {
    wish,
    list,
    /** Sheets that the screen shows. */
    buying,
    specs,
    turn() {
      wish.order = wish.order === 'newest' ? 'oldest' : 'newest'
      void list.restart()
    },
    async pin(row: SpaceGoods) {
      const up = row.state === 'on'
      const state = up ? 'pinned' : 'on'
      const fields = { shopProId: row.shopProductId, state: shelfStates[state] }
      const path = '/api/shoppingMall/updateProductState'
      if (!succeeded(await whileBusy(() => request.post(path, fields)))) return
      toast(up ? '置顶成功' : '取顶成功')
      row.state = state
      if (up) list.rows = [row, ...list.rows.filter(({ id }) => id !== row.id)]
    },
    edit: ({ id }: SpaceGoods) =>
      openScreen('pages/shopMall/creatpro/creatproduct', { id, spaceAlbumId }),
    save: ({ imageList }: SpaceGoods) =>
      whileBusy(() => saveAndTell(imageList, '已保存至相册'), '保存中'),
    async share({ id }: SpaceGoods) {
      const reply = await readWholeProduct(id)
      if (succeeded(reply)) await shareProduct(reply.data)
    },
    async remove({ id: productId }: SpaceGoods) {
      if (!(await askDeletion())) return
      const path = '/api/spaceAlbumApi/deleteSpaceAlbumProduct'
      if (!succeeded(await whileBusy(() => request.post(path, { productId })))) return
      toast('操作成功')
      void list.restart()
      changed()
    },
  }
}
