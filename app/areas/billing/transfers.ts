/*
 * Prepares transfer orders for display: one function makes the lines of an order in a list, the
 * other turns its goods into a table for each article, with sums by row, by size and in all.
 */
import type { TransferGoods } from '@contract/families/openOrderApi'
import { toCents } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { shortTime } from '@/shell/formatDate'
import type { RecordLines } from './columns'
import type { transferOf } from './reads'

/**
 * Expects an order that has been through `transferOf`, since it compares the state's word. Any
 * state but `received` reads as 待接收.
 */
export const transferLines = (row: ReturnType<typeof transferOf>): RecordLines => ({
  name: row.goods ?? '调拨单',
  facts: [
    `${row.pushNum}件`,
    `发送 ${shortTime(row.createTime)}`,
    row.updateTime && `接收 ${shortTime(row.updateTime)}`,
  ],
  state: row.state === 'received' ? '已接收' : '待接收',
  isDone: row.state === 'received',
})

/**
 * Each size counts at its own price: two at 10 yuan and three at 12 make 2000 + 3600 = 5600 cents.
 */
const amountOf = ({ sizeList }: TransferGoods) =>
  sum(sizeList, ({ num, price }) => num * toCents(price, 0))
const piecesOf = ({ sizeList }: TransferGoods) => sum(sizeList, ({ num }) => num)

/** A table for each article: its colours by size, each size at its own price. Amounts are cents. */
export function tablesOf(goods: TransferGoods[]) {
  // A `Set` keeps the order of first appearance, and so do the tables; rows of one article needn't
  // be adjacent.
  const codes = [...new Set(goods.map(({ productCode }) => productCode))]
  return codes.map((productCode) => {
    const rows = goods.filter((row) => row.productCode === productCode)
    // The sizes of all its colours together, which give the columns. With red in S 2 and M 3 and
    // black in M 1, the counts are [2, 3] and [0, 1], the totals [2, 4].
    const sizes = [...new Set(rows.flatMap(({ sizeList }) => sizeList.map(({ size }) => size)))]
    const countOf = ({ sizeList }: TransferGoods, size: string) =>
      sum(sizeList, (one) => (one.size === size ? one.num : 0))
    // `counts` and `totals` match `sizes` by position. `price` shows the first size's only, or
    // nothing without sizes, so `amount` can differ from price times pieces.
    return {
      productCode,
      sizes,
      rows: rows.map((row) => ({
        color: row.color,
        tagPrice: row.tagPrice,
        price: row.sizeList[0]?.price ?? '',
        counts: sizes.map((size) => countOf(row, size)),
        pieces: piecesOf(row),
        amount: amountOf(row),
      })),
      totals: sizes.map((size) => sum(rows, (row) => countOf(row, size))),
      pieces: sum(rows, piecesOf),
      amount: sum(rows, amountOf),
    }
  })
}
