import type { PostPriceLine } from '@contract/families/productAlbumApi'
import type { Size, Specs } from './reads'

type Colours = Pick<Specs, 'colorList'>

/** A colour of a post and one of its sizes, with the prices of that size. */
export interface SpecChoice {
  color: string
  /** "" where none is chosen. A pack may bear the name of a single size. */
  size: string
  sizeType: Size['sizeType']
  lines: PostPriceLine[]
}

export const sizesOf = ({ colorList }: Colours, { color }: Pick<SpecChoice, 'color'>) =>
  colorList.find((one) => one.color === color)?.list ?? []

export const isChosen = (choice: SpecChoice, { size, sizeType }: Size) =>
  choice.size !== '' && choice.size === size && choice.sizeType === sizeType

/** A post without sizes tells what it costs as a whole. */
export function firstChoice({
  colorList: [first],
  priceList: lines,
}: Pick<Specs, 'colorList' | 'priceList'>): SpecChoice {
  const { size = '', sizeType = 'single', priceList = lines } = first?.list[0] ?? {}
  return { color: first?.color ?? '', size, sizeType, lines: priceList }
}

/** The prices stay where the other colour hasn't got the chosen size. */
export function chooseColour(specs: Colours, choice: SpecChoice, color: string): SpecChoice {
  const same = sizesOf(specs, { color }).find((row) => isChosen(choice, row))
  return { ...choice, color, lines: same?.priceList ?? choice.lines }
}

export const chooseSize = (
  { color }: SpecChoice,
  { size, sizeType, priceList }: Size,
): SpecChoice => ({ color, size, sizeType, lines: priceList })
