/*
 * Reads up to 1000 coupons for an order and works out from them how many there are, how many save
 * something and what the best one saves, before the buyer goes to choose.
 */
import { computed } from 'vue'
import { yuan } from '@contract/rules/money'
import { savedBy } from '@/areas/marketing/coupons/couponTexts'
import { readCouponsFor } from '@/areas/marketing/reads'
import { useReading } from '@/server/reading'
import { toast } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/** What the buyer's coupons could save on an order, whose goods cost `price`. */
export function useOrderCoupons(orderId: string, price: () => string) {
  const { openScreen } = useScreen()
  const { data: owned, load } = useReading((options) =>
    readCouponsFor(orderId, { limit: 1000, offset: 1 }, options),
  )
  const coupons = computed(() => {
    // Savings of 0, 300 and 500 give a total of 3, 2 usable and 500 as the best. The 0 in
    // `Math.max` keeps an empty list from giving -Infinity.
    const savings = (owned.value?.list ?? []).map((one) => savedBy(one, price()))
    return {
      total: savings.length,
      usable: savings.filter(Boolean).length,
      /** By the best of them. */
      saves: yuan(Math.max(0, ...savings)),
    }
  })
  return {
    coupons,
    readCoupons: () => load({ quiet: true }),
    chooseCoupon() {
      if (!coupons.value.usable) return toast('暂无可用优惠券')
      openScreen('pages/shopMall/person/chooseCoupon', { id: orderId, price: price() })
    },
  }
}
