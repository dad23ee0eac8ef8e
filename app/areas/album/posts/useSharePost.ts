import type { ProductPost } from '@contract/families/productAlbumApi'
import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { succeeded } from '@/server/request'
import { readSpecs } from './reads'

/** Opens the share window with an own post. */
export function useSharePost() {
  const { askWindow } = useScreen()
  return async (post: ProductPost) => {
    const reply = await whileBusy(() => readSpecs(post.id))
    if (!succeeded(reply)) return
    const { productCode, marketPrice, colorList } = reply.data
    const product = {
      ...post,
      shopId: post.createUserId,
      productCode,
      // Whoever gets it is a stranger, who sees public posts at their tag price.
      publicPrice: post.jurisdiction === '0' ? marketPrice : '',
      list: colorList.map(({ color, list }) => ({
        color,
        sizeList: list.map(({ size, stock }) => ({ size, skuStock: String(stock) })),
      })),
    }
    void askWindow('popups/share', { product })
  }
}
