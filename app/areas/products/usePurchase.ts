import type { MallSkuRow } from '@contract/families/shoppingMall/records'
import type { ProductDetail } from './reads'
import { toCents, yuan } from '@contract/rules/money'
import { purchaseAttribution } from './purchaseAttribution'
import { useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'

/** Some pieces of one size of one colour. */
type Pieces = MallSkuRow & { color: string; num: number }

/** Fills the mall cart or orders at once, credited to the shop in view. */
export function usePurchase() {
  const shop = useViewedShop()
  const { openScreen } = useScreen()

  /** Asked at the moment of the purchase, since the shop's header may come late. */
  const attribution = (owner: string) =>
    purchaseAttribution(
      { shop: shop.othersid, seller: shop.nowShopId(), experts: store.expertList },
      owner,
    )

  return {
    /** Answers true once they are in the cart. */
    async add({ shopProductId: productId, productUserId }: ProductDetail, pieces: Pieces) {
      const { userId } = store.userInfo
      const list = [{ ...pieces, productId, userId, ...attribution(productUserId) }]
      return succeeded(await request.postJson('/api/shoppingMall/insertShopCar', { list }))
    },
    /** Answers true once it is ordered; the checkout opens over the screen. */
    async buy({ shopProductId: productId, productUserId }: ProductDetail, pieces: Pieces) {
      const { sellerId: sellerUserId, ...through } = attribution(productUserId)
      const { userId } = store.userInfo
      const list = [{ ...pieces, productId, userId, sellerId: productUserId }]
      const order = { productId, sellerUserId, ...through, list }
      const reply = await request.postJson('/api/mallOrderApi/orderSubmit', order)
      if (!succeeded(reply)) return false
      const shown = yuan(toCents(pieces.price, 0) * pieces.num)
      openScreen('pages/shopMall/order/index', { id: reply.data.orderId, shown })
      return true
    },
  }
}
