import type { LevelRow } from '@contract/rules/company'
import { isFilled, numerals } from '@contract/rules/company'
import type { LevelSide } from '@contract/rules/price'

/** The words of the two ladders of a company. */
export const ladders = {
  stores: {
    title: (numeral: string) => `${numeral}级店铺`,
    placeholder: (numeral: string) => `请输入${numeral}级名称`,
    longest: 4,
    deletes: false,
  },
  customers: {
    title: (numeral: string) => `可见价格${numeral}`,
    placeholder: () => '请先输入名称',
    longest: 6,
    deletes: true,
  },
} as const satisfies Record<LevelSide, object>

export const emptyRow = (): LevelRow => ({ name: '', discount: '' })

/**
 * The rows without one of them. A place that is in use, or before one that is, only gets empty: the
 * levels behind it keep their codes.
 */
export function withoutRow(rows: LevelRow[], place: number) {
  const last = Math.max(0, rows.findLastIndex(isFilled))
  return place > last ? rows.slice(0, -1) : rows.map((row, at) => (at === place ? emptyRow() : row))
}

/** Up to the last filled row. To delete one of these changes what somebody pays. */
export const isInUse = (rows: LevelRow[], place: number) =>
  place <= Math.max(0, rows.findLastIndex(isFilled))

export const most = numerals.length
