import type { MallProductDetail } from '@contract/families/shoppingMall/records'
import { emitEvent } from '@/shell/events'
import { showPopup } from '@/shell/popup'

type Colour = MallProductDetail['list'][number]

/** A product on its way into the share window. */
export type SharedProduct = Omit<MallProductDetail, 'list'> & {
  list: (Colour & { list: Colour['sizeList'] })[]
  createUserId: string
  albumType: 0
  /** Its pictures get the QR code stamped on before they are shared. */
  drawCanvas: true
  /** Which screen stamps them. */
  useType: string
}

declare module '@/shell/events' {
  interface AppEvents {
    /** Feeds the share window of a product. */
    toShareData: SharedProduct
  }
}

/** Opens the share window of the current screen with a product. */
export async function shareProduct(product: MallProductDetail, popup: string, useType: string) {
  await showPopup(popup)
  emitEvent('toShareData', {
    ...product,
    list: product.list.map((colour) => ({ ...colour, list: colour.sizeList })),
    createUserId: product.sourceUserId,
    albumType: 0,
    drawCanvas: true,
    useType,
  })
}
