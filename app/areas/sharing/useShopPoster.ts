import { reactive } from 'vue'
import { config } from '@/shell/config'

export interface ShopPosterInfo {
  name: string
  mainImage: string
  userid: string
  /** Up to six of its products, or the app's sign alone. */
  imageList: string[]
}

/** Opens and closes the share panel of a shop's front. */
export const useShopPoster = () =>
  reactive({
    shown: false,
    info: undefined as ShopPosterInfo | undefined,
    open(shop: { id: string; name: string; head: string }, products: { mainImage: string }[]) {
      const pictures = products
        .map(({ mainImage }) => mainImage)
        .filter(Boolean)
        .slice(0, 6)
      this.info = {
        name: shop.name,
        mainImage: shop.head,
        userid: shop.id,
        imageList: pictures.length ? pictures : [`${config.siteUrl}/images/logo.png`],
      }
      this.shown = true
    },
    close() {
      this.shown = false
    },
  })
