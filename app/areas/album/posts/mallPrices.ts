import { percentOf, toCents, yuan } from '@contract/rules/money'
import type { Specs } from './reads'
import type { PricedSize } from '@/areas/products/typedPrice'

/**
 * The single sizes of a post, which the mall sells. None where something is missing: the mall wants
 * colours, sizes, and the tag price of each.
 */
export function sizesToList({ colorList }: Pick<Specs, 'colorList'>): PricedSize[] {
  const sizes = (colorList[0]?.list ?? [])
    .filter(({ sizeType }) => sizeType === 'single')
    .map(({ size, priceList }) => {
      const tagPrice = priceList.find(({ name }) => name === '吊牌价')?.price ?? ''
      return { size, tagPrice, price: '' }
    })
  return sizes.every(({ tagPrice }) => tagPrice) ? sizes : []
}

/** In whole percent of the tag price: "85" of 199 is 169.15. */
export const discounted = (tagPrice: string, percent: string) =>
  yuan(percentOf(toCents(tagPrice, 0), (Number(percent) / 100).toFixed(2).replace('.', '')))
