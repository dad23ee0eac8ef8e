import { reactive } from 'vue'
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
      sheet.product = reply.data
      sheet.shown = true
    },
  })
  return sheet
}
