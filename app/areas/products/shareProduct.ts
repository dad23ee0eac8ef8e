import type { ProductDetail } from './reads'
import { toShareRecord } from '@/areas/sharing/shareRecords'
import { emitEvent } from '@/shell/events'
import { showPopup } from '@/shell/popup'

/** Opens the share window of the current screen with a product; its `drawCanvas` has that `useType`. */
export async function shareProduct(product: ProductDetail, popup: string, useType?: string) {
  await showPopup(popup)
  emitEvent('toShareData', toShareRecord(product, useType))
}
