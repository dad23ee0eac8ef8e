import type { BlindBoxRow, BlindBoxSetting } from '@contract/families/couponApi'
import { boxKinds, validityKinds, type SentKindCode } from '@contract/rules/coupon'
import { toCents } from '@contract/rules/money'
import { validityOf } from '../coupons/validity'

export const boxes = 6
export const newBox = (): BlindBoxRow => ({
  timeType: validityKinds.thatDay,
  startTime: '',
  endTime: '',
  num: '',
  minCondition: '',
  coupAmount: '',
})

const rowsOf = ({ conditionList, unconditionalList }: BlindBoxSetting) => [
  ...conditionList,
  ...unconditionalList,
]

/** The first fault of the boxes; "" for none. */
export function raffleFault(form: BlindBoxSetting) {
  const rows = rowsOf(form)
  const isNegative = ({ minCondition, coupAmount }: BlindBoxRow) =>
    [minCondition, coupAmount].some((amount) => toCents(amount, 0) < 0)
  if (rows.some(isNegative)) return '输入的值不能为负数'
  const sum = rows.reduce((all, { num }) => all + Number(num || 0), Number(form.emptyBox || 0))
  return sum === boxes ? '' : `盲盒数需要为${boxes}`
}

/** Rows without a count aren't sent. */
export function boxesToSend({ conditionList, unconditionalList, emptyBox }: BlindBoxSetting) {
  const counted = (type: SentKindCode, rows: BlindBoxRow[]) =>
    rows.filter(({ num }) => num).map((row) => ({ ...row, type, timeType: validityOf(row) }))
  return [
    ...counted(boxKinds.fromAmount, conditionList),
    ...counted(boxKinds.always, unconditionalList),
    ...(emptyBox ? [{ type: boxKinds.empty, num: emptyBox }] : []),
  ]
}
