import type { SpaceProduct } from '@contract/families/spaceAlbumApi'
import { usePostSheet } from '@/areas/album/posts/usePostSheet'
import { readWholeProduct } from '@/areas/products/reads'
import { useSpecSheet } from '@/areas/products/useSpecSheet'
import { toShareRecord } from '@/areas/sharing/shareRecords'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { onEvent } from '@/shell/events'
import { useScreen } from '@/shell/screen'
import { saveAndTell } from '@/session/album'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'
import { reactive } from 'vue'
import './events'

/** The goods of a space with what can be done about them. `changed`: its counts may be others now. */
export function useSpaceGoods(spaceAlbumId: string, changed: () => unknown) {
  const { askWindow, openScreen } = useScreen()
  const wish = reactive({ queryKey: '', sort: '1' as '1' | '2' })
  const list = usePagedList<SpaceProduct>(
    (page, options) => {
      const fields = { spaceAlbumId, ...wish, ...page }
      return request.get('/api/spaceAlbumApi/doGetSpaceProductList', fields, options)
    },
    { key: 'id', endText: '没有更多了', later: true },
  )
  const buying = useSpecSheet()
  const specs = usePostSheet()

  onEvent('spaceGoodsChanged', () => void list.restart())
  onEvent('removeShop', () => {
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
      wish.sort = wish.sort === '1' ? '2' : '1'
      void list.restart()
    },
    async pin(row: SpaceProduct) {
      const up = row.state === '1'
      const fields = { shopProId: row.shopProductId, state: up ? '2' : '1' } as const
      const path = '/api/shoppingMall/updateProductState'
      if (!succeeded(await whileBusy(() => request.post(path, fields)))) return
      toast(up ? '置顶成功' : '取顶成功')
      row.state = fields.state
      if (up) list.rows = [row, ...list.rows.filter(({ id }) => id !== row.id)]
    },
    edit: ({ id }: SpaceProduct) =>
      openScreen('pages/shopMall/creatpro/creatproduct', { id, spaceAlbumId }),
    save: ({ imageList }: SpaceProduct) =>
      whileBusy(() => saveAndTell(imageList, '已保存至相册'), '保存中'),
    async share({ id }: SpaceProduct) {
      const reply = await readWholeProduct(id)
      if (!succeeded(reply)) return
      void askWindow('popups/share', { product: toShareRecord(reply.data), stamps: true })
    },
    async remove({ id: productId }: SpaceProduct) {
      if (!(await ask('确认删除', { ok: '删除' }))) return
      const path = '/api/spaceAlbumApi/deleteSpaceAlbumProduct'
      if (!succeeded(await whileBusy(() => request.post(path, { productId })))) return
      toast('操作成功')
      void list.restart()
      changed()
    },
  }
}
export type SpaceGoods = ReturnType<typeof useSpaceGoods>
