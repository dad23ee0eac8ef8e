import type { Colour } from './colours'
import { sizesOf, type ProductObject } from './objects'
import type { ProductPicture } from './pictures'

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
  object: ProductObject,
  colours: string,
  price: number,
  category: `${string}/${string}`,
  praise: string,
  extras?: ProductExtras,
]

export interface DemoProduct extends ProductExtras {
  code: string
  name: string
  colours: Colour[]
  sizes: string[]
  category: [string, string]
  content: string
  price: number
  pictures: ProductPicture[]
}

function picturesOf(object: ProductObject, named: Colour[], seed: number): ProductPicture[] {
  const [colour, second] = named as [Colour, Colour?]
  return [
    ...named.slice(0, 3).map((one) => ({ object, colour: one, view: 1 as const, seed })),
    ...(second ? [{ object, colour, second, view: 3 as const, seed }] : []),
    { object, colour, view: 2, seed },
  ]
}

interface Seller {
  initials: string
  forChildren?: true
  products?: ProductRow[]
}

export const productsOf = ({ initials, forChildren, products = [] }: Seller) =>
  products.map(([name, object, colours, price, category, praise, extras], i): DemoProduct => {
    const named = colours.split(' ') as Colour[]
    const sizes = sizesOf(object, forChildren)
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
      pictures: picturesOf(object, named, i),
    }
  })
