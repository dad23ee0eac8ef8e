import type { MallProduct } from '@contract/families/shoppingMall/records'
import type { SpecNames } from '@contract/families/shopProductApi'

declare module '@/shell/events' {
  interface AppEvents {
    /** Goods were edited: the row as its owner sees it. */
    changeProductInfo: MallProduct
    /** Goods were published. */
    addProduct: void
    /** Goods of a space were published or edited. */
    changeSpase: void
    /** Goods left the shelf, by their id. */
    unlistProduct: string
    /** Goods were put into the special-offer zone. */
    addCheapProcudt: void
    /** Goods of another shop were taken into the own one. */
    copypro: void
    updateSpecsName: SpecNames
    /** A size chart or an after-sale picture was added. */
    addtemplate: void
  }
}
