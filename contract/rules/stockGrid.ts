import {
  alignRow,
  type DraftStock,
  type SizeEntry,
  type SkuStockRow,
  type StockMatrixRow,
} from './draft'

/** '007' is '7', '00' is '0'; anything but digits goes. */
export const cleanCount = (typed: string) => typed.replace(/\D/g, '').replace(/^0+(?=\d)/, '')

/**
 * The two grids as the stock screen opens them. Sizes without a row get one: with 0 where stock is
 * known already, else with empty cells that ask to be filled.
 */
export function openStockGrids(draft: DraftStock): [StockMatrixRow[], StockMatrixRow[]] {
  const { colorList, eassyShopkucun: stock, zuheKuCUn1: singles, zuheKuCUn2: packs } = draft
  const unset = singles.length + packs.length + stock.length > 0 ? '0' : ''
  const grid = (saved: StockMatrixRow[], sizes: SizeEntry[]) => [
    ...saved.map((row) => alignRow(row, colorList)),
    ...sizes
      .filter(({ size }) => !saved.some((row) => row.size === size))
      .map(({ size, totle, type }) => ({
        size,
        totle,
        list: colorList.map((color) => {
          const known = stock.find(
            (row) => row.color === color && row.size === size && row.sizeType === type,
          )
          return { color, num: known?.skuStock || unset }
        }),
      })),
  ]
  return [grid(singles, draft.sizeList), grid(packs, draft.sizeListlm)]
}

export const fillColour = (grid: StockMatrixRow[], color: string, num: string): StockMatrixRow[] =>
  grid.map((row) => ({
    ...row,
    list: row.list.map((cell) => (cell.color === color ? { color, num } : cell)),
  }))

const sum = (counts: string[]) => counts.reduce((total, count) => total + Number(count || 0), 0)

export function gridTotals(grid: StockMatrixRow[], colours: string[]) {
  const rows = grid.map((row) => sum(row.list.map((cell) => cell.num)))
  const columns = colours.map((_, at) => sum(grid.map((row) => row.list[at]?.num ?? '')))
  return { rows, columns, all: rows.reduce((total, count) => total + count, 0) }
}

/** Only the first row has to be complete; the server reads an empty count as 0. */
export const isGridFilled = (grid: StockMatrixRow[]) =>
  (grid[0]?.list ?? []).every((cell) => cell.num !== '')

/** The stock rows that the grids stand for. */
export function stockRowsOf(
  singles: StockMatrixRow[],
  packs: StockMatrixRow[],
  before: SkuStockRow[] = [],
): SkuStockRow[] {
  const rows = (grid: StockMatrixRow[], sizeType: 1 | 2) =>
    grid.flatMap(({ size, totle, list }) =>
      list.map(({ color, num }): SkuStockRow => {
        const old = before.find(
          (row) => row.color === color && row.size === size && row.sizeType === sizeType,
        )
        const row = { color, size, skuStock: num, sizeType, sizeTotal: sizeType === 1 ? 1 : totle }
        return old?.loadedStock === undefined ? row : { ...row, loadedStock: old.loadedStock }
      }),
    )
  return [...rows(singles, 1), ...rows(packs, 2)]
}
