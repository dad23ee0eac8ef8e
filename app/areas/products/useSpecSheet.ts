import { reactive } from 'vue'
import { toast } from '@/shell/feedback'
import { succeeded } from '@/server/request'
import type { ProductDetail } from './reads'
import { readWholeProduct } from './reads'

/**
 * The spec sheet of a list of goods. The host shows it, best as a chunk of its own:
 *
 *     const specs = useSpecSheet()
 *     <MallSpecSheet v-if="specs.product" v-model:show="specs.shown" :product="specs.product" />
 *
 * `specs.open(shopProductId)` reads the product and opens it; `@added` tells that the cart has grown.
 */
export function useSpecSheet() {
  const sheet = reactive({
    shown: false,
    product: undefined as ProductDetail | undefined,
    async open(shopProductId: string) {
      const reply = await readWholeProduct(shopProductId)
      if (!succeeded(reply)) return
      if (!mayBuy(reply.data)) return
      sheet.product = reply.data
      sheet.shown = true
    },
  })
  return sheet
}

/** Says so where prices are hidden from the viewer: such goods aren't for sale to them. */
export function mayBuy({ isHide }: { isHide: boolean }) {
  if (isHide) toast('该商品价格未对您开放，暂不能购买')
  return !isHide
}
