import type { SpecNames } from '@contract/families/shopProductApi'
import type { Product } from './productWords'

declare module '@/shell/events' {
  interface AppEvents {
    /** Goods were edited: the row as its owner sees it. */
    changeProductInfo: Product
    /** Goods were published. */
    addProduct: void
    /** Goods of a space were published or edited. */
    spaceGoodsChanged: void
    /** Goods left the shelf, by their id. */
    unlistProduct: string
    /** Goods were put into the special-offer zone. */
    offerAdded: void
    /** Goods of another shop were taken into the own one. */
    productTaken: void
    updateSpecsName: SpecNames
    /** A size chart or an after-sale picture was added. */
    templateAdded: void
  }
}
