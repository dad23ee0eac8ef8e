import type { PartnerSettings } from '@contract/families/shoppingMall/partners'
import { discountFault, type Discounts } from '@contract/rules/partner'
import { commissionRate } from '@contract/rules/price'
import { toast } from '@/shell/feedback'
import { request } from '@/server/request'
import { useSettingsForm } from '@/server/settingsForm'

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
const filled = (typed: DiscountForm) =>
  Object.fromEntries(
    Object.entries(typed).map(([name, text]) => [name, text.trim() || '0']),
  ) as unknown as DiscountForm

/** What the goods of the own shop cost, for buyers and for partners, and what is typed of it. */
export function useDiscounts(faultOf: (typed: DiscountForm, kept?: DiscountForm) => string) {
  const settings = useSettingsForm<PartnerSettings, DiscountForm>({
    read: () => request.get('/api/shoppingMall/jumpDistributionSetting'),
    formOf,
    faultOf,
    notice: '保存中',
    done: '修改成功',
    send: (typed) => request.post('/api/shoppingMall/setCommissionProportion', filled(typed)),
  })

  /** What partners earn follows from the discounts, as long as these can be. */
  function follow(zone: Zone, typed: string) {
    const fault = discountFault(typed)
    if (fault) return toast(fault)
    const now = settings.form.value!
    if (zone === 'one') now.commissionRateOne = commissionRate(now.oneDiscountA, now.oneDiscountB)
    else now.commissionRateTwo = commissionRate(now.twoDiscountA, now.twoDiscountB)
  }
  return { ...settings, follow }
}
