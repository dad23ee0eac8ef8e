import { discountFault, type Discounts } from '@contract/rules/partner'
import { commissionRate } from '@contract/rules/price'
import { toast } from '@/shell/feedback'
import { request } from '@/server/request'
import { useSettingsForm } from '@/server/settingsForm'
import { readProgramme, type Programme } from './reads'
import { saveDiscounts } from './saveDiscounts'

export type DiscountForm = Discounts & Pick<Programme, 'commissionRateOne' | 'commissionRateTwo'>
export type Zone = 'one' | 'two'

const formOf = (kept: DiscountForm): DiscountForm => ({
  oneDiscountA: kept.oneDiscountA || '0',
  oneDiscountB: kept.oneDiscountB || '0',
  twoDiscountA: kept.twoDiscountA || '0',
  twoDiscountB: kept.twoDiscountB || '0',
  commissionRateOne: kept.commissionRateOne || '0',
  commissionRateTwo: kept.commissionRateTwo || '0',
})
const trimmed = (typed: DiscountForm) =>
  formOf({
    oneDiscountA: typed.oneDiscountA.trim(),
    oneDiscountB: typed.oneDiscountB.trim(),
    twoDiscountA: typed.twoDiscountA.trim(),
    twoDiscountB: typed.twoDiscountB.trim(),
    commissionRateOne: typed.commissionRateOne.trim(),
    commissionRateTwo: typed.commissionRateTwo.trim(),
  })

/** The form for the prices of the own goods, for buyers and for partners. */
export function useDiscounts(faultOf: (typed: DiscountForm, kept?: DiscountForm) => string) {
  const settings = useSettingsForm<Programme, DiscountForm>({
    read: readProgramme,
    formOf,
    faultOf,
    notice: '保存中',
    done: '修改成功',
    send: (typed) =>
      saveDiscounts((goods) => {
        const wish = { ...trimmed(typed), goods }
        return request.post('/api/shoppingMall/setCommissionProportion', wish)
      }),
  })

  /** The commission follows from the discounts, as long as these are possible. */
  function follow(zone: Zone, typed: string) {
    const fault = discountFault(typed)
    if (fault) return toast(fault)
    const now = settings.form.value!
    if (zone === 'one') now.commissionRateOne = commissionRate(now.oneDiscountA, now.oneDiscountB)
    else now.commissionRateTwo = commissionRate(now.twoDiscountA, now.twoDiscountB)
  }
  return { ...settings, follow }
}
