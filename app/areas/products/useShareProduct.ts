import { askOpening } from '@/areas/sharing/askOpening'
import { toShareRecord } from '@/areas/sharing/shareRecords'
import { toast } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import type { ProductDetail } from './reads'

/** Opens the share window with a mall product, if it may go out; `stamps`: its pictures get the QR code. */
export function useShareProduct() {
  const { askWindow } = useScreen()
  return async (product: ProductDetail, { stamps = true } = {}) => {
    // A space may forbid it, whatever way leads to its goods.
    if (!product.mayShare) return toast('卖家未开放分享该商品')
    if (product.forSome && !(await askOpening())) return
    void askWindow('popups/share', { product: toShareRecord(product), stamps })
  }
}
