import type { LevelRow } from '@contract/rules/company'
import { isFilled, levelCodeAt, numerals } from '@contract/rules/company'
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

/** A row that says which place it is: two people may fill them at once. */
export type PlacedRow = LevelRow & { levelCode: string }
const nothing: LevelRow = { name: '', discount: '' }
export const emptyLevel = (side: LevelSide, place: number): PlacedRow => {
  return { ...nothing, levelCode: levelCodeAt(side, place) }
}
/** The places as they are typed; a new ladder begins with three. */
export const rowsOf = (side: LevelSide, levels: PlacedRow[]) =>
  levels.length
    ? levels.map(({ name, discount, levelCode }) => ({ name, discount, levelCode }))
    : [1, 2, 3].map((place) => emptyLevel(side, place))

/**
 * The rows without one of them. A place that is in use, or before one that is, only gets empty: the
 * levels behind it keep their codes.
 */
export function withoutRow<Row extends LevelRow>(rows: Row[], place: number) {
  const last = Math.max(0, rows.findLastIndex(isFilled))
  if (place > last) return rows.slice(0, -1)
  return rows.map((row, at) => (at === place ? { ...row, ...nothing } : row))
}

/** Up to the last filled row. To delete one of these changes what somebody pays. */
export const isInUse = (rows: LevelRow[], place: number) =>
  place <= Math.max(0, rows.findLastIndex(isFilled))

export const most = numerals.length
