import type { MallSkuRow } from '@contract/families/shoppingMall/records'
import type { ProductDetail } from './reads'
import { toCents, yuan } from '@contract/rules/money'
import { useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'

/** Some pieces of one size of one colour. */
type Pieces = MallSkuRow & { color: string; num: number }

/** Fills the mall cart or orders at once, credited to the shop in view. */
export function usePurchase() {
  const shop = useViewedShop()
  const { openScreen } = useScreen()

  /** The server knows whether this shop is that of staff, or an expert's, and for whom it counts. */
  const through = () => ({ staffId: shop.othersid, expertId: shop.othersid })

  return {
    /** Answers true once they are in the cart. */
    async add({ shopProductId: productId }: ProductDetail, pieces: Pieces) {
      const list = [{ ...pieces, productId, ...through() }]
      return succeeded(await request.postJson('/api/shoppingMall/insertShopCar', { list }))
    },
    /** Answers true once it is ordered; the checkout opens over the screen. */
    async buy({ shopProductId: productId }: ProductDetail, pieces: Pieces) {
      const order = { productId, ...through(), list: [pieces] }
      const reply = await request.postJson('/api/mallOrderApi/orderSubmit', order)
      if (!succeeded(reply)) return false
      const shown = yuan(toCents(pieces.price, 0) * pieces.num)
      openScreen('pages/shopMall/order/index', { id: reply.data.orderId, shown })
      return true
    },
  }
}
