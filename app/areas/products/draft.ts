import { toCents } from '@contract/rules/money'

/**
 * The product under edit, of the mall and of the album alike. Prices and stock are cells, named by
 * size and colour; the rows that a table shows and a form sends are worked out from them, so that
 * nothing has to be kept in step. Cells of what was taken off stay: put on again, it has them back.
 */
export interface ProductDraft {
  /** The kinds of prices, which mall goods and posts name in their own ways. */
  columns: PriceColumn[]
  /** Sold in whole-set packs too. */
  packs: boolean
  info?: ProductInfo
  categories: { id: string; name: string }[]
  /** Pictures of the size chart and of the after-sale statement. */
  specs: string
  statement: string
  colours: string[]
  sizes: SizeEntry[]
  /** The seller's name for the `custom` price. */
  customName?: string
  /** Typed for all sizes. */
  prices: Prices
  /** By `keyOf` a size: where it differs. An emptied price is none, a missing one that for all. */
  sizePrices: Record<string, Prices>
  /** By `keyOf` a size, then by colour. */
  stock: Record<string, Record<string, StockCell>>
}

/** Words of our own: the records name one price by another's name, each in its own way. */
export type PriceKind =
  | 'tag'
  | 'discounted'
  | 'offer'
  | 'partner'
  | 'purchase'
  | 'agent'
  | 'wholesale'
  | 'packing'
  | 'dropShipping'
  | 'custom'
/** Amounts as they are typed. */
export type Prices = Partial<Record<PriceKind, string>>

export interface PriceColumn {
  kind: PriceKind
  label: string
  /** No size may be without it. */
  needed?: boolean
}

/** 1 a single size, 2 a whole-set pack: a named size that stands for several pieces. */
export type SizeKind = 1 | 2
export interface SizeEntry {
  size: string
  /** Pieces: 1, or those of a pack. */
  totle: number
  type: SizeKind
}

export interface StockCell {
  /** As typed; '' once it was emptied. */
  count: string
  /** As the product was opened: a count that nobody touched isn't written back. */
  loaded?: { skuId: string; count: string }
}

/** Open tabs have kept drafts with these names: renamed, a field would lose what was typed. */
export interface ProductInfo {
  name: string
  article_number: string
  /** Weight in kg; '0' when the seller gave none on purpose. */
  zhonglinag: string
  remark: string
}
/** Most goods are called by what their description begins with. */
export const nameIn = (description: string) => description.trim().split('\n')[0]!.slice(0, 50)
export const emptyInfo = (): ProductInfo => ({
  name: '',
  article_number: '',
  zhonglinag: '',
  remark: '',
})

export const emptyDraft = (columns: PriceColumn[], packs = false): ProductDraft => ({
  columns,
  packs,
  categories: [],
  specs: '',
  statement: '',
  colours: [],
  sizes: [],
  prices: {},
  sizePrices: {},
  stock: {},
})

type Size = Pick<SizeEntry, 'size' | 'type'>
/** A single size and a pack may bear the same name. */
export const keyOf = ({ size, type }: Size) => `${type} ${size}`

type Priced = Pick<ProductDraft, 'prices' | 'sizePrices'>
export const priceOf = ({ prices, sizePrices }: Priced, size: Size, kind: PriceKind) =>
  sizePrices[keyOf(size)]?.[kind] ?? prices[kind] ?? ''

export function setPrice({ sizePrices }: Priced, size: Size, kind: PriceKind, price: string) {
  sizePrices[keyOf(size)] = { ...sizePrices[keyOf(size)], [kind]: price }
}

/** A price typed for all is that of every size, until a size gets its own. A 0 is none: it may become 0.5 yet. */
export function setPriceForAll(draft: Priced, kind: PriceKind, price: string) {
  draft.prices[kind] = price
  if (price && !toCents(price)) return
  for (const [size, { [kind]: _, ...others }] of Object.entries(draft.sizePrices))
    draft.sizePrices[size] = others
}

/** The prices of each size, in the order of the sizes. */
export const priceRows = (draft: Priced & Pick<ProductDraft, 'sizes' | 'columns'>) =>
  draft.sizes.map((size) => ({
    ...size,
    prices: Object.fromEntries(
      draft.columns.map(({ kind }) => [kind, priceOf(draft, size, kind)]),
    ) as Prices,
  }))

export const hasNeededPrices = (draft: Parameters<typeof priceRows>[0]) =>
  priceRows(draft).every(({ prices }) =>
    draft.columns.every(({ kind, needed }) => !needed || toCents(prices[kind], 0) > 0),
  )

type Stock = ProductDraft['stock']
export const countOf = (stock: Stock, size: Size, colour: string) =>
  stock[keyOf(size)]?.[colour]?.count ?? '0'

export function setCount(stock: Stock, size: Size, colour: string, count: string) {
  const row = stock[keyOf(size)]
  stock[keyOf(size)] = { ...row, [colour]: { ...row?.[colour], count } }
}

/** Counts of `mine` that were made beside another stock than the one of `now` are to be made anew. */
export function countedBeside(mine: Stock, now: Stock): Stock {
  const cells = Object.values(now).flatMap((row) => Object.values(row))
  const loaded = new Map(cells.map((cell) => [cell.loaded?.skuId, cell.count]))
  const holds = (cell: StockCell) =>
    !cell.loaded || loaded.get(cell.loaded.skuId) === cell.loaded.count
  const rowOf = (row: Stock[string]) =>
    Object.fromEntries(
      Object.entries(row).map(([colour, cell]) => [
        colour,
        holds(cell) ? cell : { ...cell, count: cell.loaded!.count },
      ]),
    )
  return Object.fromEntries(Object.entries(mine).map(([size, row]) => [size, rowOf(row)]))
}

/** How many there are of each colour in each size. */
export const stockRows = ({
  colours,
  sizes,
  stock,
}: Pick<ProductDraft, 'colours' | 'sizes' | 'stock'>) =>
  colours.flatMap((color) =>
    sizes.map((size) => ({
      ...size,
      color,
      count: countOf(stock, size, color),
      loaded: stock[keyOf(size)]?.[color]?.loaded,
    })),
  )

/** The stock as forms send it. */
export const sentStock = (product: Parameters<typeof stockRows>[0]) =>
  stockRows(product).map(({ color, size, type, totle, count, loaded }) => ({
    color,
    size,
    sizeType: type,
    sizeTotal: totle,
    skuStock: count,
    skuId: loaded?.skuId,
    loadedStock: loaded?.count,
  }))

/** What bore the new name before was taken off, and isn't it. */
function renamed<Cells>(all: Record<string, Cells>, from: string, to: string) {
  if (from === to) return all
  const { [from]: own, [to]: _, ...others } = all
  return own ? { ...others, [to]: own } : others
}

/** A colour that got another name keeps its place and stock. */
export function renameColour(draft: ProductDraft, old: string, now: string) {
  draft.colours = draft.colours.map((colour) => (colour === old ? now : colour))
  for (const [size, cells] of Object.entries(draft.stock))
    draft.stock[size] = renamed(cells, old, now)
}

/** A size that got another name, or a pack of other pieces, keeps its place, prices and stock. */
export function changeSize(draft: ProductDraft, old: Size, now: SizeEntry) {
  const [from, to] = [keyOf(old), keyOf(now)]
  draft.sizes = draft.sizes.map((entry) => (keyOf(entry) === from ? now : entry))
  draft.sizePrices = renamed(draft.sizePrices, from, to)
  draft.stock = renamed(draft.stock, from, to)
}
