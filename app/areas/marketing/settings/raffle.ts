import type { BlindBoxRow, BlindBoxSetting } from '@contract/families/couponApi'
import { toCents } from '@contract/rules/money'

export const boxes = 6
export const emptyRow = (): BlindBoxRow => ({
  timeType: '2',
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

/** What keeps the boxes from being saved; "" for nothing. */
export function raffleFault(form: BlindBoxSetting) {
  const rows = rowsOf(form)
  const isNegative = ({ minCondition, coupAmount }: BlindBoxRow) =>
    [minCondition, coupAmount].some((amount) => toCents(amount, 0) < 0)
  if (rows.some(isNegative)) return '输入的值不能为负数'
  const sum = rows.reduce((all, { num }) => all + Number(num || 0), Number(form.emptyBox || 0))
  return sum === boxes ? '' : `盲盒数需要为${boxes}`
}

/** Rows without a count aren't sent; "2" with a threshold, "1" without, "3" nothing in them. */
export function boxesToSend({ conditionList, unconditionalList, emptyBox }: BlindBoxSetting) {
  const counted = (type: '1' | '2', rows: BlindBoxRow[]) =>
    rows
      .filter(({ num }) => num)
      .map((row) => ({
        ...row,
        type,
        timeType: row.timeType === '1' ? ('1' as const) : ('2' as const),
      }))
  return [
    ...counted('2', conditionList),
    ...counted('1', unconditionalList),
    ...(emptyBox ? [{ type: '3' as const, num: emptyBox }] : []),
  ]
}
