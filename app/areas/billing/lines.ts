import type {
  BilledGoods,
  BillProduct,
  LevelPrices,
  StockColour,
} from '@contract/families/billRecords'
import { toCents, yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'

/**
 * The goods on a bill: a grid of colours and sizes for each product. Pieces and prices stand in the
 * cells and rows alone; every sum follows from them.
 */

interface SizeCell {
  sizeName: string
  skuId: string
  /** Pieces on the bill. */
  num: number
  /** Pieces that a saved bill has taken out of the stock already. */
  taken?: number
  /** More than lay there when they were entered. */
  outStock: boolean
}

export interface ColourRow {
  colorName: string
  allsizeList: SizeCell[]
  /** Of one piece, as it is typed. */
  price: string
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
/** In cents, like all sums here. */
export const amountOf = (row: ColourRow) => piecesOf(row) * toCents(row.price, 0)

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
    amount: sum(rows, amountOf),
  }
}

export const billTotals = (lines: BillLine[]) => ({
  pieces: sum(lines, (line) => totalsOf(line).pieces),
  amount: sum(lines, (line) => totalsOf(line).amount),
})

/**
 * Puts an entered product on the bill. A colour that stood there already gives way to the new one, the
 * others stay with their own prices.
 */
export function withEntry(lines: BillLine[], entry: BillLine): BillLine[] {
  if (!entry.selectColorList.length) return lines
  const known = lines.find(({ productId }) => productId === entry.productId)
  if (!known) return [...lines, entry]
  const fresh = new Map(entry.selectColorList.map((row) => [row.colorName, row]))
  const kept = known.selectColorList.map((row) => {
    const next = fresh.get(row.colorName)
    fresh.delete(row.colorName)
    return next ?? row
  })
  const merged = { ...entry, selectColorList: [...kept, ...fresh.values()] }
  return lines.map((line) => (line === known ? merged : line))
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

/** The price of a customer's level, without its decimals; whoever has none buys at the fourth. */
export function levelPrice(prices: LevelPrices, priceKey: string) {
  const { priceOne, priceTwo, priceThree, priceFour } = prices
  const price = { '1': priceOne, '2': priceTwo, '3': priceThree }[priceKey] ?? priceFour
  return yuan(Math.floor(toCents(price, 0) / 100) * 100)
}

export const repriced = (lines: BillLine[], priceKey: string) =>
  lines.map((line) => {
    const price = levelPrice(line, priceKey)
    return { ...line, selectColorList: line.selectColorList.map((row) => ({ ...row, price })) }
  })

/** The name of a product, colour, size or customer, by which a changed row is known again. */
export const nameOnBill = (row: Record<string, unknown>) =>
  row.productId ?? row.colorName ?? row.skuId ?? row.buyId

/** The sizes with pieces on the bill, as they are sent. */
export const goodsOf = (lines: BillLine[]) =>
  lines.flatMap(({ selectColorList }) =>
    selectColorList.flatMap(({ allsizeList, price }) =>
      allsizeList
        .filter(({ num }) => num > 0)
        .map(({ skuId, num }) => ({ skuId, num, price: yuan(toCents(price, 0)) })),
    ),
  )

/** The grid of a saved bill. */
export function linesOf(goods: BilledGoods[]): BillLine[] {
  const lines = new Map<string, BillLine>()
  for (const { color, sizeList, tagPrice, ...product } of goods) {
    const line = lines.get(product.productId) ?? { ...product, selectColorList: [] }
    line.selectColorList.push({
      colorName: color,
      price: sizeList[0]?.price ?? '',
      retailPrice: tagPrice,
      allsizeList: sizeList.map(({ skuId, sizeName, num }) => {
        return {
          skuId,
          sizeName,
          num,
          taken: num,
          outStock: false,
        }
      }),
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
    price: '',
    retailPrice: product.tagPrice,
    allsizeList: sizeList.map(({ sizeName, skuId }) => {
      return {
        sizeName,
        skuId,
        num: piecesWith(billed, skuId),
        taken: cellWith(billed, skuId)?.taken,
        outStock: false,
      }
    }),
  })),
})

export const stockIn = (colours: StockColour[], colorName: string, sizeName: string) =>
  colours
    .find((colour) => colour.colorName === colorName)
    ?.sizeList.find((size) => size.sizeName === sizeName)?.stock ?? 0

/** No more pieces than before are never too many, also where more were sold than there were. */
export const isShort = ({ num, taken = 0 }: SizeCell, left: number) =>
  num - taken > Math.max(0, left)

/**
 * What an entry changes on the bill: the colours whose pieces are others now, or all of them where the
 * price was typed anew. They are marked where the stock is short.
 */
export function entered(
  entry: BillLine,
  price: string,
  stock: StockColour[],
  billed?: BillLine,
): BillLine {
  const before = billed?.selectColorList ?? []
  const samePrice = price === before[0]?.price
  const changed = entry.selectColorList.filter(
    (row) =>
      (!samePrice && piecesOf(row)) ||
      row.allsizeList.some(({ skuId, num }) => num !== piecesWith(billed, skuId)),
  )
  const priceOf = ({ colorName }: ColourRow) =>
    (samePrice && before.find((row) => row.colorName === colorName)?.price) || price
  const selectColorList = changed.map((row) => ({
    ...row,
    price: priceOf(row),
    allsizeList: row.allsizeList.map((cell) => {
      const left = stockIn(stock, row.colorName, cell.sizeName)
      return { ...cell, outStock: isShort(cell, left) }
    }),
  }))
  return { ...entry, selectColorList }
}
