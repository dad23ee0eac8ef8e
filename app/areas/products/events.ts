import type { ProductPost } from '@contract/families/productAlbumApi'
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
    /** Tells the album's lists: 1 a post has left, 2 one was edited, 3 read all again, 4 the head changed. */
    isRefreshByHome:
      { type: 1; id: string } | { type: 2; id: string; data: ProductPost } | { type: 3 | 4 }
    /** A post came among the favourites, or left them. */
    postMarked: Pick<ProductPost, 'id' | 'isCollection'>
    /** A size chart or an after-sale picture was added. */
    templateAdded: void
  }
}
