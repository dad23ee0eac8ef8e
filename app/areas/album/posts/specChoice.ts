import type { PostPriceLine, PostSize, PostSpecDetail } from '@contract/families/productAlbumApi'

type Specs = Pick<PostSpecDetail, 'colorList'>

/** What is looked at of a post: a colour and one of its sizes, with the prices of that size. */
export interface SpecChoice {
  color: string
  /** "" where none is chosen. A pack may bear the name of a single size. */
  size: string
  sizeType: PostSize['sizeType']
  lines: PostPriceLine[]
}

export const sizesOf = ({ colorList }: Specs, { color }: Pick<SpecChoice, 'color'>) =>
  colorList.find((one) => one.color === color)?.list ?? []

export const isChosen = (choice: SpecChoice, { size, sizeType }: PostSize) =>
  choice.size !== '' && choice.size === size && choice.sizeType === sizeType

/** A post without sizes tells what it costs as a whole. */
export function firstChoice({
  colorList: [first],
  priceList: lines,
}: Specs & Pick<PostSpecDetail, 'priceList'>): SpecChoice {
  const { size = '', sizeType = '1', priceList = lines } = first?.list[0] ?? {}
  return { color: first?.color ?? '', size, sizeType, lines: priceList }
}

/** The prices stay where the other colour hasn't got the chosen size. */
export function chooseColour(specs: Specs, choice: SpecChoice, color: string): SpecChoice {
  const same = sizesOf(specs, { color }).find((row) => isChosen(choice, row))
  return { ...choice, color, lines: same?.priceList ?? choice.lines }
}

export const chooseSize = (
  { color }: SpecChoice,
  { size, sizeType, priceList }: PostSize,
): SpecChoice => ({ color, size, sizeType, lines: priceList })
