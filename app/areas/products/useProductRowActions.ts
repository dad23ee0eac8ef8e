import type { MallProduct } from '@contract/families/shoppingMall/records'
import { copyText } from '@/platform/clipboard'
import { emitEvent } from '@/shell/events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { toShareRecord } from '@/areas/sharing/shareRecords'
import { savaImg } from '@/session/album'
import { request, succeeded } from '@/server/request'
import './events'
import { useSellForShop } from './useSellForShop'
import { useSpecSheet } from './useSpecSheet'
import { readWholeProduct } from './reads'

interface ProductList {
  rows: MallProduct[]
  reload: () => unknown
}

interface Options {
  /** After pinning the row moves to the top, or the list is asked for again. */
  afterPin?: 'move' | 'reload'
  /** After unpinning it stays, or the list is asked for again. */
  afterUnpin?: 'stay' | 'reload'
  /** After copying, the list is asked for again a second later. */
  afterCopy?: 'reload'
}

/**
 * What the buttons of a product in a list do. Nothing but pinning, unlisting, editing and selling
 * for somebody works where the price is hidden from the viewer.
 */
export function useProductRowActions(list: ProductList, options: Options = {}) {
  const { afterPin = 'move', afterUnpin = 'stay', afterCopy } = options
  const { askWindow, openScreen } = useScreen()
  const specs = useSpecSheet()
  const sellForShop = useSellForShop()

  /** One tap at a time for each button of a row. */
  const running = new Set<string>()
  const action =
    (name: string, run: (row: MallProduct) => Promise<unknown>, { hiddenToo = false } = {}) =>
    async (row: MallProduct) => {
      const key = name + row.shopProductId
      if (running.has(key) || (row.isHide === '1' && !hiddenToo)) return
      running.add(key)
      await run(row).finally(() => running.delete(key))
    }

  function setState({ shopProductId: shopProId }: MallProduct, state: '0' | '1' | '2') {
    const fields = { shopProId, state }
    return whileBusy(() => request.post('/api/shoppingMall/updateProductState', fields))
  }
  const without = (row: MallProduct) =>
    list.rows.filter(({ shopProductId }) => shopProductId !== row.shopProductId)

  return {
    /** The spec sheet that `addcar` opens; the screen shows it. */
    specs,
    addcar: action('cart', (row) => specs.open(row.shopProductId)),

    zhiding: action(
      'pin',
      async (row) => {
        const pin = row.state === '1'
        if (!succeeded(await setState(row, pin ? '2' : '1'))) return
        toast(pin ? '置顶成功' : '取顶成功')
        row.state = pin ? '2' : '1'
        if ((pin ? afterPin : afterUnpin) === 'reload') await list.reload()
        else if (pin) list.rows = [row, ...without(row)]
      },
      { hiddenToo: true },
    ),

    updateProductState: action(
      'unlist',
      async (row) => {
        if (!(await ask(`是否下架${row.productName || row.productCode}`))) return
        if (!succeeded(await setState(row, '0'))) return
        toast('修改成功', { icon: 'success' })
        emitEvent('unlistProduct', row.shopProductId)
      },
      { hiddenToo: true },
    ),

    editpro: (row: MallProduct) =>
      openScreen('pages/shopMall/creatpro/creatproduct', { id: row.shopProductId }),

    savepro: action('save', async (row) => {
      await copyText(row.content)
      await whileBusy(() => savaImg(row.images), '保存中')
    }),

    sharepro: action('share', async (row) => {
      const reply = await readWholeProduct(row.shopProductId)
      if (!succeeded(reply)) return
      void askWindow('popups/share', { product: toShareRecord(reply.data), stamps: true })
    }),

    /** Shown at once, and taken back when the server refuses. */
    changeLike: action('like', async (row) => {
      const liked = row.isLike === '0'
      row.isLike = liked ? '1' : '0'
      const reply = await request.post('/api/shoppingMall/collection', {
        productId: row.shopProductId,
        type: liked ? '1' : '2',
      })
      if (succeeded(reply)) toast(liked ? "已添加到个人中心'我的收藏'中" : '已取消收藏')
      else row.isLike = liked ? '0' : '1'
    }),

    /** A partner takes the product into the own shop, to sell it for its supplier. */
    helpta: action('sell', (row) => sellForShop(row.shopProductId), { hiddenToo: true }),

    /** A company's store copies the product into its own shop. */
    copypro: action('copy', async (row) => {
      if (row.isSync) return
      const fields = { productId: row.shopProductId }
      const copy = () => request.post('/api/shoppingMall/copyProductToShop', fields)
      if (!succeeded(await whileBusy(copy))) return
      row.isSync = '1'
      emitEvent('copypro')
      toast('同步成功')
      if (afterCopy) setTimeout(list.reload, 1000)
    }),
  }
}
