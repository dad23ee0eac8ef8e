import type { MallProduct } from '@contract/families/shoppingMall/records'
import type { SpecNames } from '@contract/families/shopProductApi'

declare module '@/shell/events' {
  interface AppEvents {
    /** Goods were edited: the row as its owner sees it. */
    changeProductInfo: MallProduct
    /** Goods were published. */
    addProduct: void
    /** Goods left the shelf, by their id. */
    unlistProduct: string
    /** Goods were put into the special-offer zone. */
    addCheapProcudt: void
    /** Goods of another shop were taken into the own one. */
    copypro: void
    /** Goods of a space may have changed. */
    changeSpase: void
    updateSpecsName: SpecNames
    /** Tells the album's screens what to read again: 1 and 2 a post, 3 the posts, 4 the head. */
    isRefreshByHome: { type: number }
    /** A size chart or an after-sale picture was added. */
    addtemplate: void
  }
}
