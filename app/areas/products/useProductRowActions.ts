import type { Product } from './productWords'
import { markings } from '@contract/rules/album'
import { shelfStates, type ShelfState } from '@contract/rules/shelf'
import { copyText } from '@/platform/clipboard'
import { emitEvent } from '@/shell/events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { savaImg } from '@/session/album'
import { request, succeeded } from '@/server/request'
import './events'
import { useSellForShop } from './useSellForShop'
import { useShareProduct } from './useShareProduct'
import { useSpecSheet } from './useSpecSheet'
import { readWholeProduct } from './reads'

interface ProductList {
  rows: Product[]
  reload: () => unknown
}

interface Options {
  /** After pinning the row moves to the top, stays, or the list is asked for again. */
  afterPin?: 'move' | 'stay' | 'reload'
  afterUnpin?: 'stay' | 'reload'
  /** After copying, the list is asked for again a second later. */
  afterCopy?: 'reload'
}

/**
 * The buttons of a product in a list. Where the price is hidden from the viewer, only pinning, unlisting,
 * editing and selling for somebody work, and the cart says how to learn it.
 */
export function useProductRowActions(list: ProductList, options: Options = {}) {
  const { afterPin = 'move', afterUnpin = 'stay', afterCopy } = options
  const { openScreen } = useScreen()
  const shareProduct = useShareProduct()
  const specs = useSpecSheet()
  const sellForShop = useSellForShop()

  /** One tap at a time for each button of a row. */
  const running = new Set<string>()
  const action =
    (name: string, run: (row: Product) => Promise<unknown>, { hiddenToo = false } = {}) =>
    async (row: Product) => {
      const key = name + row.shopProductId
      if (running.has(key) || (row.isHide && !hiddenToo)) return
      running.add(key)
      await run(row).finally(() => running.delete(key))
    }

  function setState({ shopProductId: shopProId }: Product, state: ShelfState) {
    const fields = { shopProId, state: shelfStates[state] }
    return whileBusy(() => request.post('/api/shoppingMall/updateProductState', fields))
  }
  const without = (row: Product) =>
    list.rows.filter(({ shopProductId }) => shopProductId !== row.shopProductId)

  return {
    /** The spec sheet that `addToCart` opens; the screen shows it. */
    specs,
    addToCart: action('cart', (row) => specs.open(row.shopProductId), { hiddenToo: true }),

    pin: action(
      'pin',
      async (row) => {
        const pin = row.state !== 'pinned'
        const state = pin ? 'pinned' : 'on'
        if (!succeeded(await setState(row, state))) return
        toast(pin ? '置顶成功' : '取顶成功')
        row.state = state
        const next = pin ? afterPin : afterUnpin
        if (next === 'reload') await list.reload()
        if (next === 'move') list.rows = [row, ...without(row)]
      },
      { hiddenToo: true },
    ),

    unlist: action(
      'unlist',
      async (row) => {
        if (!(await ask(`是否下架${row.productName || row.productCode}`))) return
        if (!succeeded(await setState(row, 'off'))) return
        toast('修改成功', { icon: 'success' })
        emitEvent('unlistProduct', row.shopProductId)
      },
      { hiddenToo: true },
    ),

    edit: (row: Product) =>
      openScreen('pages/shopMall/creatpro/creatproduct', { id: row.shopProductId }),

    save: action('save', async (row) => {
      await copyText(row.content)
      await whileBusy(() => savaImg(row.images), '保存中')
    }),

    share: action('share', async (row) => {
      const reply = await readWholeProduct(row.shopProductId)
      if (succeeded(reply)) await shareProduct(reply.data)
    }),

    /** Shown at once, and taken back when the server refuses. */
    like: action('like', async (row) => {
      const liked = !row.isLike
      row.isLike = liked
      const reply = await request.post('/api/shoppingMall/collection', {
        productId: row.shopProductId,
        type: liked ? markings.add : markings.remove,
      })
      if (succeeded(reply)) toast(liked ? "已添加到个人中心'我的收藏'中" : '已取消收藏')
      else row.isLike = !liked
    }),

    /** A partner takes the product into the own shop, to sell it for its supplier. */
    sellFor: action(
      'sell',
      async (row) => {
        if (succeeded(await sellForShop(row.shopProductId))) row.isSync = true
      },
      { hiddenToo: true },
    ),

    /** A company's store copies the product into its own shop. */
    copy: action('copy', async (row) => {
      if (row.isSync) return
      const fields = { productId: row.shopProductId }
      const copy = () => request.post('/api/shoppingMall/copyProductToShop', fields)
      if (!succeeded(await whileBusy(copy))) return
      row.isSync = true
      emitEvent('productTaken')
      toast('同步成功')
      if (afterCopy) setTimeout(list.reload, 1000)
    }),
  }
}
