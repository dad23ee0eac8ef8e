import type {
  BilledGoods,
  BillProduct,
  BillTerms,
  StockColour,
} from '@contract/families/billRecords'
import type {
  Agreed,
  BilledPieces,
  LevelPrices,
  PricedColour,
  Typed,
} from '@contract/rules/billSums'
import { sum } from '@contract/rules/sum'

/**
 * The goods on a bill: a grid of colours and sizes for each product. Its cells and rows have pieces, and
 * what somebody typed; `contract/rules/billSums.ts` says what that comes to.
 */

interface SizeCell {
  sizeName: string
  skuId: string
  /** Pieces on the bill. */
  num: number
  /** More than lay there when they were entered. */
  outStock: boolean
  /** Of a piece in kilograms, and the pieces of a pack; a bill that was parked long ago has neither. */
  weight?: string
  pieces?: number
}

export interface ColourRow {
  colorName: string
  allsizeList: SizeCell[]
  /** Of one piece. */
  price: Typed
  retailPrice: string
}

export interface BillLine extends LevelPrices {
  productId: string
  productCode: string
  brand: string
  type: string
  mainImage: string
  selectColorList: ColourRow[]
}

export const piecesOf = (row: ColourRow) => sum(row.allsizeList, ({ num }) => num)

/** The sizes of all its colours, each once, in their own order: one that a colour alone has stands between its neighbours. */
export function sizesOf({ selectColorList }: Pick<BillLine, 'selectColorList'>) {
  const sizes: string[] = []
  for (const { allsizeList } of selectColorList) {
    let place = 0
    for (const { sizeName } of allsizeList) {
      if (!sizes.includes(sizeName)) sizes.splice(place, 0, sizeName)
      place = sizes.indexOf(sizeName) + 1
    }
  }
  return sizes
}
export const cellOf = (row: ColourRow, size: string) =>
  row.allsizeList.find(({ sizeName }) => sizeName === size)

export function totalsOf({ selectColorList: rows }: Pick<BillLine, 'selectColorList'>) {
  return {
    sizes: sizesOf({ selectColorList: rows }).map((size) =>
      sum(rows, (row) => cellOf(row, size)?.num ?? 0),
    ),
    pieces: sum(rows, piecesOf),
  }
}

/** The pieces of a product as they were entered, with a price that was typed for them. */
export interface Entry {
  line: BillLine
  price: Typed
}

/**
 * Puts an entry on the bill: it sets the pieces of the sizes that the product has today, wherever they
 * stand, and billed ones that have left the shop stay. A typed price is that of the colours whose pieces
 * it changes, or of all where it changes none.
 */
export function withEntry(lines: BillLine[], { line: entry, price }: Entry): BillLine[] {
  const known = lines.find(({ productId }) => productId === entry.productId)
  const rows = coloursToday(known, entry).map((row) => {
    const today = entry.selectColorList.find(({ colorName }) => colorName === row.colorName)
    const gone = row.allsizeList.filter(({ skuId }) => !cellWith(entry, skuId))
    return { ...row, allsizeList: apart([...(today?.allsizeList ?? []), ...gone]) }
  })
  const added = entry.selectColorList
    .filter(({ colorName }) => rows.every((row) => row.colorName !== colorName))
    .filter(piecesOf)
  const all = [...rows, ...added]
  const changed = all.filter(({ allsizeList }) =>
    allsizeList.some(({ skuId, num }) => num !== piecesWith(known, skuId)),
  )
  if (!changed.length && (price === null || !known)) return lines
  const meant = changed.length ? changed : all
  const selectColorList = all.map((row) =>
    price !== null && meant.includes(row) ? { ...row, price } : row,
  )
  const merged = { ...entry, selectColorList }
  return known ? lines.map((line) => (line === known ? merged : line)) : [...lines, merged]
}

/** The same colour there, whatever it is called: it is known by its sizes. */
export const sameColour = (line: BillLine | undefined, { allsizeList }: ColourRow) =>
  line?.selectColorList.find((row) =>
    row.allsizeList.some(({ skuId }) => allsizeList.some((cell) => cell.skuId === skuId)),
  )

/** The colours of a line, called as a later one calls them and their sizes. */
function coloursToday(line: BillLine | undefined, later: BillLine | undefined): ColourRow[] {
  const rows = line?.selectColorList ?? []
  const nameOf = (row: ColourRow) => (sameColour(later, row) ?? row).colorName
  return [...new Set(rows.map(nameOf))].map((colorName) => {
    const same = rows.filter((row) => nameOf(row) === colorName)
    const allsizeList = same
      .flatMap((row) => row.allsizeList)
      .map((cell) => ({ ...cell, sizeName: (cellWith(later, cell.skuId) ?? cell).sizeName }))
    return { ...same[0]!, colorName, allsizeList }
  })
}
export const asToday = (lines: BillLine[], later: BillLine[]): BillLine[] =>
  lines.map((line) => {
    const now = later.find(({ productId }) => productId === line.productId)
    return { ...line, selectColorList: coloursToday(line, now) }
  })

/** A size that has left the shop may bear the name of one that is there: those come first. */
function apart(cells: SizeCell[]) {
  const names = new Set<string>()
  return cells.map((cell) => {
    let { sizeName } = cell
    while (names.has(sizeName)) sizeName += '(已下架)'
    names.add(sizeName)
    return { ...cell, sizeName }
  })
}

/** Takes a colour off; the last one takes its product along. */
export const withoutColour = (lines: BillLine[], productId: string, colorName: string) =>
  lines
    .map((line) => {
      if (line.productId !== productId) return line
      const rest = line.selectColorList.filter((row) => row.colorName !== colorName)
      return { ...line, selectColorList: rest }
    })
    .filter(({ selectColorList }) => selectColorList.length)

/**
 * With the colours that a bill had before, now without pieces: whoever has changed one of their sizes
 * brings back no other.
 */
export function withEmptied(lines: BillLine[], before: BillLine[]): BillLine[] {
  const emptied = before.map((line) => ({
    ...line,
    selectColorList: line.selectColorList.map((row) => ({
      ...row,
      allsizeList: row.allsizeList.map((cell) => ({ ...cell, num: 0 })),
    })),
  }))
  const known = lines.map((line) => {
    const names = line.selectColorList.map(({ colorName }) => colorName)
    const had = emptied.find(({ productId }) => productId === line.productId)
    const gone = had?.selectColorList.filter(({ colorName }) => !names.includes(colorName)) ?? []
    return { ...line, selectColorList: [...line.selectColorList, ...gone] }
  })
  const others = emptied.filter(({ productId }) =>
    lines.every((line) => line.productId !== productId),
  )
  return [...known, ...others]
}

/** The name of a product, colour, size or customer, by which a changed row is known again. */
export const nameOnBill = (row: Record<string, unknown>) =>
  row.productId ?? row.colorName ?? row.skuId ?? row.buyId

export const colourOn = (line: BillLine, { allsizeList, price }: ColourRow): PricedColour => ({
  sizes: allsizeList.map(({ skuId }) => skuId),
  price,
  prices: line,
})

/** The sizes with pieces on the bill. */
export const billedPieces = (lines: BillLine[]): BilledPieces[] =>
  lines.flatMap((line) =>
    line.selectColorList.flatMap((row) =>
      row.allsizeList
        .filter(({ num }) => num > 0)
        .map(({ skuId, num, weight, pieces }) => ({
          ...colourOn(line, row),
          skuId,
          num,
          weight,
          pieces,
        })),
    ),
  )

/** The same goods, with what the shop says of them today. */
export const withTerms = (lines: BillLine[], goods: BillTerms['goods']): BillLine[] =>
  lines.map((line) => {
    const factsOf = ({ skuId }: SizeCell) => goods.find((size) => size.skuId === skuId)
    const cells = line.selectColorList.flatMap(({ allsizeList }) => allsizeList)
    const prices = cells.map(factsOf).find(Boolean) ?? line
    return {
      ...line,
      priceOne: prices.priceOne,
      priceTwo: prices.priceTwo,
      priceThree: prices.priceThree,
      priceFour: prices.priceFour,
      selectColorList: line.selectColorList.map((row) => ({
        ...row,
        allsizeList: row.allsizeList.map((cell) => {
          const { weight, pieces } = factsOf(cell) ?? cell
          return { ...cell, weight, pieces }
        }),
      })),
    }
  })

/** The grid of a saved bill. */
export function linesOf(goods: BilledGoods[]): BillLine[] {
  const lines = new Map<string, BillLine>()
  for (const { color, sizeList, tagPrice, typedPrice: price, ...product } of goods) {
    const line = lines.get(product.productId) ?? { ...product, selectColorList: [] }
    line.selectColorList.push({
      colorName: color,
      price,
      retailPrice: tagPrice,
      allsizeList: apart(
        sizeList.map(({ skuId, sizeName, num, weight, pieces }) => ({
          skuId,
          sizeName,
          num,
          outStock: false,
          weight,
          pieces,
        })),
      ),
    })
    lines.set(product.productId, line)
  }
  return [...lines.values()]
}

const cellWith = (line: BillLine | undefined, id: string) =>
  line?.selectColorList.flatMap((row) => row.allsizeList).find(({ skuId }) => skuId === id)
export const piecesWith = (line: BillLine | undefined, id: string) => cellWith(line, id)?.num ?? 0

/** The grid in which a product's pieces are entered; those that stand on the bill are there already. */
export const entryOf = (
  product: BillProduct,
  colours: StockColour[],
  billed?: BillLine,
): BillLine => ({
  productId: product.productId,
  productCode: product.productCode,
  brand: product.brand,
  type: product.type,
  mainImage: product.mainImage,
  priceOne: product.priceOne,
  priceTwo: product.priceTwo,
  priceThree: product.priceThree,
  priceFour: product.priceFour,
  selectColorList: colours.map(({ colorName, sizeList }) => ({
    colorName,
    price: null,
    retailPrice: product.tagPrice,
    allsizeList: sizeList.map(({ sizeName, skuId, weight, pieces }) => ({
      sizeName,
      skuId,
      num: piecesWith(billed, skuId),
      outStock: false,
      weight,
      pieces,
    })),
  })),
})

export const stockIn = (colours: StockColour[], colorName: string, sizeName: string) =>
  colours
    .find((colour) => colour.colorName === colorName)
    ?.sizeList.find((size) => size.sizeName === sizeName)?.stock ?? 0

/**
 * Whether there are fewer. What a saved bill has, it took out of the stock already: no more than that is
 * never too many, also where more were sold than there were.
 */
export const isShort = ({ skuId, num }: SizeCell, left: number, agreed?: Agreed | null) =>
  num - (agreed?.sizes[skuId]?.num ?? 0) > Math.max(0, left)

/** The entry with a mark at what is more than there is. */
export const marked = (
  entry: BillLine,
  stock: StockColour[],
  agreed?: Agreed | null,
): BillLine => ({
  ...entry,
  selectColorList: entry.selectColorList.map((row) => ({
    ...row,
    allsizeList: row.allsizeList.map((cell) => {
      const left = stockIn(stock, row.colorName, cell.sizeName)
      return { ...cell, outStock: isShort(cell, left, agreed) }
    }),
  })),
})
