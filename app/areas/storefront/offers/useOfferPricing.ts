/*
 * Keeps the state of the sheet in which a product gets its offer prices, one row for each size.
 * Opening reads the product and prices its sizes by what was typed last; saving sends them and
 * tells the rest of the app. The pricing outlives both steps, which is how it reaches the next
 * product.
 */
import { reactive, toRefs } from 'vue'
import type { ProductDetail } from '@/areas/products/reads'
import { readWholeProduct } from '@/areas/products/reads'
import { emitEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import '@/areas/products/events'
import { byLast, noPricing, offerRows } from './offerPrices'

/** Puts one product after the other into the zone; the price for all stays from one to the next. */
export function useOfferPricing(saved: () => unknown) {
  const typed = useDraft('offer', () => ({
    shown: false,
    product: undefined as ProductDetail | undefined,
    pricing: noPricing(),
  }))
  // The refs tie the sheet to the draft, so writing sheet.pricing changes the draft itself.
  const sheet = reactive({
    ...toRefs(typed.value),

    async open(shopProductId: string) {
      const reply = await readWholeProduct(shopProductId)
      if (!succeeded(reply)) return
      sheet.product = reply.data
      sheet.pricing = byLast({ ...sheet.pricing, rows: offerRows(reply.data) })
      sheet.shown = true
    },

    save: useSubmitOnce(async () => {
      // Needs a product, so open must have succeeded before.
      const { shopProductId: shopProId, marketPrice } = sheet.product!
      const list = sheet.pricing.rows.map(({ size, price }) => ({ size, marketPrice, price }))
      const fields = { shopProId, list }
      const reply = await whileBusy(
        () => request.postJson('/api/shoppingMall/addShopDiscountProductA', fields),
        '设置中',
      )
      // After a failure the sheet stays open with its prices.
      if (!succeeded(reply)) return
      sheet.shown = false
      toast('设置成功')
      emitEvent('offerAdded')
      saved()
    }),
  })
  return sheet
}
