import { reactive } from 'vue'
import { priceTypes, type PriceType } from '@contract/rules/priceTypes'
import { request, succeeded } from '@/server/request'
import { config } from '@/shell/config'
import { whileBusy } from '@/shell/feedback'

export interface ShopPosterInfo {
  name: string
  mainImage: string
  userid: string
  /** Up to six of its public products, or the app's sign alone. */
  imageList: string[]
}

/** Opens and closes the share panel of a shop's front, or of its special-offer zone. */
export const useShopPoster = (type: PriceType = 'regular') =>
  reactive({
    shown: false,
    info: undefined as ShopPosterInfo | undefined,
    async open({ id, name, head }: { id: string; name: string; head: string }) {
      const wish = { shopUserId: id, productType: priceTypes[type], forEverybody: true, limit: 6 }
      const reply = await whileBusy(() => request.get('/api/shoppingMall/doGetProductList', wish))
      if (!succeeded(reply)) return
      const pictures = reply.data.list.map(({ mainImage }) => mainImage).filter(Boolean)
      this.info = {
        name,
        mainImage: head,
        userid: id,
        imageList: pictures.length ? pictures : [`${config.siteUrl}/images/logo.png`],
      }
      this.shown = true
    },
    close() {
      this.shown = false
    },
  })
