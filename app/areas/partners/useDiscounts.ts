import { ref, shallowRef } from 'vue'
import type { PartnerSettings } from '@contract/families/shoppingMall/partners'
import { discountFault, type Discounts } from '@contract/rules/partner'
import { commissionRate } from '@contract/rules/price'
import { toast, whileBusy } from '@/shell/feedback'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'

export type DiscountForm = Discounts &
  Pick<PartnerSettings, 'commissionRateOne' | 'commissionRateTwo'>
export type Zone = 'one' | 'two'

const formOf = (kept: DiscountForm): DiscountForm => ({
  oneDiscountA: kept.oneDiscountA || '0',
  oneDiscountB: kept.oneDiscountB || '0',
  twoDiscountA: kept.twoDiscountA || '0',
  twoDiscountB: kept.twoDiscountB || '0',
  commissionRateOne: kept.commissionRateOne || '0',
  commissionRateTwo: kept.commissionRateTwo || '0',
})

/** What the goods of the own shop cost, for buyers and for partners, and what is typed of it. */
export function useDiscounts() {
  const form = ref<DiscountForm>()
  /** As the server has it. */
  const kept = shallowRef<DiscountForm>()
  const reading = useReading(() => request.get('/api/shoppingMall/jumpDistributionSetting'), {
    onRead(settings) {
      kept.value = formOf(settings)
      form.value = formOf(settings)
    },
  })

  /** What partners earn follows from the discounts, as long as these can be. */
  function follow(zone: Zone, typed: string) {
    const fault = discountFault(typed)
    if (fault) return toast(fault)
    const now = form.value!
    if (zone === 'one') now.commissionRateOne = commissionRate(now.oneDiscountA, now.oneDiscountB)
    else now.commissionRateTwo = commissionRate(now.twoDiscountA, now.twoDiscountB)
  }

  /** Answers whether it was saved. */
  async function save(form: DiscountForm, notice?: string) {
    const fields = Object.fromEntries(
      Object.entries(form).map(([name, typed]) => [name, typed.trim() || '0']),
    ) as unknown as DiscountForm
    const path = '/api/shoppingMall/setCommissionProportion'
    if (!succeeded(await whileBusy(() => request.post(path, fields), notice))) return false
    await reading.load()
    toast('修改成功')
    return true
  }
  return { form, kept, reading, follow, save }
}
