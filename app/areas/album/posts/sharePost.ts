import type { ProductPost } from '@contract/families/productAlbumApi'
import '@/areas/sharing/shareRecords'
import { emitEvent } from '@/shell/events'
import { whileBusy } from '@/shell/feedback'
import { showPopup } from '@/shell/popup'
import { succeeded } from '@/server/request'
import { readSpecs } from './reads'

/** Opens the share window of the current screen, `popup` in its route row, with an own post. */
export async function sharePost(post: ProductPost, popup: string) {
  const reply = await whileBusy(() => readSpecs(post.id))
  if (!succeeded(reply)) return
  const { productCode, marketPrice, colorList } = reply.data
  await showPopup(popup)
  emitEvent('toShareData', {
    ...post,
    shopId: post.createUserId,
    productCode,
    // Whoever gets it is a stranger, who sees public posts at their tag price.
    publicPrice: post.jurisdiction === '0' ? marketPrice : '',
    list: colorList.map(({ color, list }) => ({
      color,
      sizeList: list.map(({ size, stock }) => ({ size, skuStock: String(stock) })),
    })),
  })
}
