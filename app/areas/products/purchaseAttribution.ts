import { purchaseAttribution } from '@contract/rules/purchase'
import { store } from '@/store'
import { useViewedShop } from '@/store/viewedShop'

/** Asked at the moment of the purchase, since the shop's header may come late. */
export function usePurchaseAttribution() {
  const shop = useViewedShop()
  return (owner: string) =>
    purchaseAttribution(
      { shop: shop.othersid, seller: shop.nowShopId(), experts: store.expertList },
      owner,
    )
}
