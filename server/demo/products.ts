import type { Film } from './gallery'

const sizeRuns = {
  letters: ['S', 'M', 'L', 'XL'],
  womensShoes: ['35', '36', '37', '38', '39'],
  mensShoes: ['39', '40', '41', '42', '43', '44'],
  rings: ['12号', '13号', '14号', '15号'],
  one: ['均码'],
}
const childrensSizes = ['100', '110', '120', '130', '140']

/** In tenths of the tag price: what buyers pay, and partners. */
export const discounts = {
  regular: { paid: 8, partner: 6 },
  offer: { paid: 5.3, partner: 4.5 },
}

/** In yuan; a price without the odd cents. */
export function tagPriceOf(price: number) {
  const tag = (price * 10) / discounts.regular.paid
  return tag > 20 ? Math.round(tag) : tag
}

interface ProductExtras {
  /** A few seconds that show it. */
  film?: Film

  /** Price in the special-offer zone, in yuan. */
  offer?: number
  pinned?: true
  hidden?: true
  off?: true
  soldOut?: true
}

/** Colours stand apart by blanks; the price is the discounted one, in yuan; a category has two levels. */
export type ProductRow = [
  name: string,
  sizes: keyof typeof sizeRuns,
  colours: string,
  price: number,
  category: `${string}/${string}`,
  praise: string,
  extras?: ProductExtras,
]

export interface DemoProduct extends ProductExtras {
  code: string
  name: string
  colours: string[]
  sizes: string[]
  category: [string, string]
  content: string
  price: number
}

interface Seller {
  initials: string
  forChildren?: true
  products?: ProductRow[]
}

/** Lists are written by kind; in a shop the kinds alternate. */
const mixed = <T>(list: T[]) => list.map((_, i) => list[(i * 11) % list.length]!)

/** The products of a shop, the newest first. */
export function demoProductsOf({ initials, forChildren, products = [] }: Seller): DemoProduct[] {
  const rows = products.map(([name, run, colours, price, category, praise, extras], i) => {
    const named = colours.split(' ')
    const sizes = forChildren && run === 'letters' ? childrensSizes : sizeRuns[run]
    const code = `${initials}${2601 + i}`
    return {
      ...extras,
      code,
      name,
      colours: named,
      sizes,
      category: category.split('/') as [string, string],
      content: `【${name}】${praise}\n颜色：${named.join(' / ')}\n尺码：${sizes.join(' / ')}\n货号：${code}，现货当天发`,
      price,
    }
  })
  return mixed(rows)
}
