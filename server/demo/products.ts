import { photographed, type ProductPicture } from './art/covers'
import { sizesOf, type Design } from './art/products/things'
import type { Colour } from './colours'

interface ProductExtras {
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
  design: Design,
  colours: string,
  price: number,
  category: `${string}/${string}`,
  praise: string,
  extras?: ProductExtras,
]

export interface DemoProduct extends ProductExtras {
  code: string
  name: string
  design: Design
  colours: Colour[]
  sizes: string[]
  category: [string, string]
  content: string
  price: number
  pictures: ProductPicture[]
}

interface Seller {
  initials: string
  forChildren?: true
  products?: ProductRow[]
}

/** Lists are written by kind; in a shop the kinds alternate. */
const mixed = <T>(list: T[]) => list.map((_, i) => list[(i * 11) % list.length]!)

/** The products of a shop, the newest first. */
export function productsOf({ initials, forChildren, products = [] }: Seller): DemoProduct[] {
  const rows = products.map(([name, design, colours, price, category, praise, extras], i) => {
    const named = colours.split(' ') as Colour[]
    const sizes = sizesOf(design, forChildren)
    const code = `${initials}${2601 + i}`
    return {
      ...extras,
      code,
      name,
      design,
      colours: named,
      sizes,
      category: category.split('/') as [string, string],
      content: `【${name}】${praise}\n颜色：${named.join(' / ')}\n尺码：${sizes.join(' / ')}\n货号：${code}，现货当天发`,
      price,
    }
  })
  return photographed(initials, mixed(rows))
}
