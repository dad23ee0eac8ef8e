import type { MallSkuRow } from '@contract/families/shoppingMall/records'
import { sum } from '@contract/rules/sum'
import type { ProductDetail } from './reads'

type Colours = ProductDetail['list']

/** The choice of a buyer: at most one size of one colour. */
export interface SpecChoice {
  /** The colour whose sizes are on offer. */
  offered: string
  color: string
  /** "" until a size is chosen. */
  skuId: string
  /** Stays when another colour is tapped, until a size tells its own. */
  price: string
  count: number
}

const stockOf = (row: MallSkuRow) => Number(row.skuStock) || 0
const inStock = (row: MallSkuRow) => stockOf(row) > 0

export const coloursInStock = (colours: Colours) =>
  colours.filter(({ sizeList }) => sizeList.some(inStock))

export const sizesOffered = (colours: Colours, { offered }: SpecChoice) =>
  colours.find(({ color }) => color === offered)?.sizeList.filter(inStock) ?? []

export const chosenSize = (colours: Colours, { color, skuId }: SpecChoice) =>
  colours.find((one) => one.color === color)?.sizeList.find((row) => row.skuId === skuId)

/** The most that can be bought of what is chosen. */
export function stockLimit(colours: Colours, choice: SpecChoice) {
  const row = chosenSize(colours, choice)
  return row ? stockOf(row) : 0
}

/** The stock of all sizes on offer, until one is chosen. */
export const stockShown = (colours: Colours, choice: SpecChoice) =>
  choice.skuId ? stockLimit(colours, choice) : sum(sizesOffered(colours, choice), stockOf)

/** With `chosen` the first colour in stock is taken, and its first size where there is any. */
export function firstChoice(colours: Colours, chosen = false): SpecChoice {
  const [colour] = coloursInStock(colours)
  const size = colour?.sizeList[0]
  const offered = colour?.color ?? ''
  const taken = chosen && size && inStock(size) ? size.skuId : ''
  return {
    offered,
    color: chosen ? offered : '',
    skuId: taken,
    price: size?.price ?? '',
    count: taken ? 1 : 0,
  }
}

/** Another colour begins without a size; a second tap on the same one changes nothing. */
export const chooseColour = (choice: SpecChoice, color: string): SpecChoice =>
  color === choice.color ? choice : { ...choice, offered: color, color, skuId: '' }

/** The count that stands there is kept, as far as the stock goes. */
export const chooseSize = (choice: SpecChoice, row: MallSkuRow): SpecChoice => ({
  ...choice,
  skuId: row.skuId,
  price: row.price,
  count: Math.min(choice.count || 1, stockOf(row)),
})

/** The pieces that would be bought: a count without a size is none. */
export const chosenPieces = ({ skuId, count }: SpecChoice) => (skuId ? count : 0)
