import type { AlbumCartGroup } from '@contract/families/shopCarApi'
import type { MallCartGroup } from '@contract/families/shoppingMall/cart'
import { request } from '@/server/request'
import { translated, translatedRows } from '@/server/words'

/** Goods that can't be bought any more are only taken out. */
const itemOf = <Item extends { state: string }>({ state, ...item }: Item) => ({
  ...item,
  gone: state === '0',
})

const groupOf = ({ list, ...seller }: MallCartGroup) => ({
  ...seller,
  list: list.map((item) => itemOf(item)),
})
/** The goods of one seller in a cart. */
export type ReadGroup = ReturnType<typeof groupOf>

export const readMallCart = async () =>
  translatedRows(await request.get('/api/shoppingMall/doGetShopList'), groupOf)

/** The album's cart as every cart is shown. Single sizes come first; a pack may bear the same name. */
const albumGroupOf = ({ list, ...seller }: AlbumCartGroup) => ({
  ...seller,
  staffId: '',
  list: list.map((item) => ({
    ...itemOf(item),
    shopProId: item.productId,
    num: 0,
    list: item.list
      .map((size) => ({
        ...size,
        skuId: `${size.sizeType} ${size.size}`,
        skuStock: String(size.skuStock),
      }))
      .sort((a, b) => Number(a.sizeType) - Number(b.sizeType)),
  })),
})

export const readAlbumCart = async () =>
  translated(await request.get('/api/shopCarApi/doGetMyShopCarList'), ({ list }) => ({
    allTotal: 0,
    list: list.map(albumGroupOf),
  }))
