import { postMedia } from '@contract/rules/album'
import { askOpening } from '@/areas/sharing/askOpening'
import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { succeeded } from '@/server/request'
import { readSpecs, type Post } from './reads'

/** Opens the share window with a post that may go out: everybody's, or an own one. */
export function useSharePost() {
  const { askWindow } = useScreen()
  return async (post: Post) => {
    const isForAll = post.jurisdiction === 'everybody'
    if (!isForAll && !(await askOpening())) return
    const reply = await whileBusy(() => readSpecs(post.id))
    if (!succeeded(reply)) return
    const { productCode, marketPrice, colorList } = reply.data
    const product = {
      ...post,
      albumType: postMedia[post.albumType],
      shopId: post.createUserId,
      productCode,
      // Whoever gets it is a stranger, who sees public posts at their tag price.
      publicPrice: isForAll ? marketPrice : '',
      list: colorList.map(({ color, list }) => ({
        color,
        sizeList: list.map(({ size, stock }) => ({ size, skuStock: String(stock) })),
      })),
    }
    void askWindow('popups/share', { product })
  }
}
