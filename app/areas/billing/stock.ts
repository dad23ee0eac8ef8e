import type { StockColour } from '@contract/families/billRecords'
import { sum } from '@contract/rules/sum'

/** The stock of a colour in a warehouse, in one size or (−1) in all of them. */
export function stockOfChoice(colours: StockColour[], colour: number, size: number) {
  const sizes = colours[colour]?.sizeList ?? []
  if (size >= 0) return sizes[size]?.stock ?? 0
  return sum(sizes, ({ stock }) => stock)
}
