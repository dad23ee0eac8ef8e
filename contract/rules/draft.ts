/**
 * The product under edit, shared by the editors of album posts and mall goods and their sub-screens.
 * Colours, sizes, stock rows, stock grids and price rows must agree after every change; the
 * `follow…` functions make them agree, and keep all that was typed for what is still chosen.
 */

/** 1 a single size, 2 a whole-set pack: a named size that stands for several pieces. */
export type SizeKind = 1 | 2

export interface SizeEntry {
  size: string
  /** Pieces: 1, or those of a pack. */
  totle: number
  type: SizeKind
}

export interface SkuStockRow {
  color: string
  size: string
  /** The count as typed; '' while unset. */
  skuStock: string
  sizeType: SizeKind
  sizeTotal: number
  /** The count when the product was opened: an untouched one is not written back over new sales. */
  loadedStock?: string
}

export interface StockCell {
  color: string
  num: string
}

/** A row of a stock grid, one cell a colour. */
export interface StockMatrixRow {
  size: string
  totle: number
  list: StockCell[]
}

/** The prices of a size of an album post. */
export interface PriceRow {
  size: string
  type: SizeKind
  total: number
  marketPrice: string
  retailPrices?: string
  agentPrice: string
  wholesalePrice: string
  packagePrice: string
  agencyPrice: string
  customPrice: string
}

/** The prices of a size of mall goods by column; no cells yet means the product's own prices. */
export interface MallPriceRow {
  size: string
  list: string[]
}

export interface ProductInfo {
  name: string
  article_number: string
  /** Weight in kg; '0' when the seller gave none on purpose. */
  zhonglinag: string
  remark: string
}

/** The part of a draft that must agree. Names as the screens share them. */
export interface DraftStock {
  colorList: string[]
  sizeList: SizeEntry[]
  sizeListlm: SizeEntry[]
  eassyShopkucun: SkuStockRow[]
  /** Grid of the single sizes. */
  zuheKuCUn1: StockMatrixRow[]
  /** Grid of the packs. */
  zuheKuCUn2: StockMatrixRow[]
}

export const singleSize = (size: string): SizeEntry => ({ size, totle: 1, type: 1 })

const rowFor = (color: string, { size, totle, type }: SizeEntry, skuStock = '0'): SkuStockRow => ({
  color,
  size,
  skuStock,
  sizeType: type,
  sizeTotal: totle,
})

/** A single size and a pack may bear the same name. */
const isOf = (entry: SizeEntry) => (row: SkuStockRow) =>
  row.size === entry.size && row.sizeType === entry.type

/** One cell a colour in the order of the columns; counts stay with their colours. */
export const alignRow = (row: StockMatrixRow, colours: string[], unset = '0'): StockMatrixRow => ({
  ...row,
  list: colours.map(
    (color) => row.list.find((cell) => cell.color === color) ?? { color, num: unset },
  ),
})

/**
 * After the chosen colours changed. Mall goods get a row for every colour and size at once; posts
 * get rows for a new colour only through a stock grid that was saved before.
 */
export function followColours(draft: DraftStock, editor: 'album' | 'mall') {
  const { colorList, sizeList, sizeListlm } = draft
  const zuheKuCUn1 = draft.zuheKuCUn1.map((row) => alignRow(row, colorList))
  const zuheKuCUn2 = draft.zuheKuCUn2.map((row) => alignRow(row, colorList))
  const kept = draft.eassyShopkucun.filter((row) => colorList.includes(row.color))

  if (editor === 'mall') {
    const sizes = [...sizeList, ...sizeListlm]
    const eassyShopkucun = colorList.flatMap((color) =>
      sizes.map(
        (entry) =>
          kept.find((row) => row.color === color && isOf(entry)(row)) ?? rowFor(color, entry),
      ),
    )
    return { eassyShopkucun, zuheKuCUn1, zuheKuCUn2 }
  }

  const known = new Set(kept.map((row) => row.color))
  const gridSizes: SizeEntry[] = [
    ...zuheKuCUn1.map(({ size }) => singleSize(size)),
    ...zuheKuCUn2.map(({ size, totle }) => ({ size, totle, type: 2 as const })),
  ]
  const added = gridSizes.flatMap((entry) =>
    colorList.filter((color) => !known.has(color)).map((color) => rowFor(color, entry)),
  )
  return { eassyShopkucun: [...kept, ...added], zuheKuCUn1, zuheKuCUn2 }
}

/** After the chosen sizes or packs changed. Rows of new sizes join the grids when the grid opens. */
export function followSizes(draft: DraftStock) {
  const { colorList, sizeList, sizeListlm, eassyShopkucun: stock } = draft
  const sizes = [...sizeListlm, ...sizeList]
  const isChosen = (row: SkuStockRow) => sizes.some((entry) => isOf(entry)(row))
  const kept = [2, 1].flatMap((type) => stock.filter((r) => r.sizeType === type && isChosen(r)))
  const added = sizes
    .filter((entry) => !kept.some(isOf(entry)))
    .flatMap((entry) => colorList.map((color) => rowFor(color, entry)))
  const among = (entries: SizeEntry[]) => (row: StockMatrixRow) =>
    entries.some(({ size }) => size === row.size)
  return {
    eassyShopkucun: [...kept, ...added],
    zuheKuCUn1: draft.zuheKuCUn1.filter(among(sizeList)),
    zuheKuCUn2: draft.zuheKuCUn2.filter(among(sizeListlm)),
  }
}

/** A post's price rows after its sizes changed. */
export function followPostPrices(rows: PriceRow[], sizes: SizeEntry[]): PriceRow[] {
  const isOfSize = (entry: SizeEntry) => (row: PriceRow) =>
    row.size === entry.size && row.type === entry.type
  const added = sizes
    .filter((entry) => !rows.some(isOfSize(entry)))
    .map(({ size, type, totle }) => ({
      size,
      type,
      total: totle || 1,
      marketPrice: '0',
      agentPrice: '0',
      wholesalePrice: '0',
      packagePrice: '0',
      agencyPrice: '0',
      customPrice: '0',
    }))
  return [...rows.filter((row) => sizes.some((entry) => isOfSize(entry)(row))), ...added]
}

/** The price rows of mall goods after their sizes changed. */
export function followMallPrices(rows: MallPriceRow[], sizes: SizeEntry[]): MallPriceRow[] {
  const added = sizes
    .filter(({ size }) => !rows.some((row) => row.size === size))
    .map(({ size }) => ({ size, list: [] }))
  return [...rows.filter((row) => sizes.some(({ size }) => size === row.size)), ...added]
}
