import type { MallProduct } from '@contract/families/shoppingMall/records'
import type { SpecNames } from '@contract/families/shopProductApi'

declare module '@/shell/events' {
  interface AppEvents {
    /** Goods were edited: the row as its owner sees it. */
    changeProductInfo: MallProduct
    /** Goods were published. */
    addProduct: void
    /** Goods of another shop were taken into the own one. */
    copypro: void
    /** Goods of a space may have changed. */
    changeSpase: void
    updateSpecsName: SpecNames
    /** A size chart or an after-sale picture was added. */
    addtemplate: void
  }
}
