import type { MallProductDetail } from '@contract/families/shoppingMall/records'
import '@/areas/sharing/shareRecords'
import { emitEvent } from '@/shell/events'
import { showPopup } from '@/shell/popup'

/**
 * Opens the share window of the current screen with a product. A screen that puts codes on its pictures
 * has a `drawCanvas` with that `useType`.
 */
export async function shareProduct(product: MallProductDetail, popup: string, useType = '') {
  await showPopup(popup)
  emitEvent('toShareData', {
    ...product,
    createUserId: product.sourceUserId,
    albumType: 0,
    drawCanvas: useType !== '',
    useType,
  })
}
