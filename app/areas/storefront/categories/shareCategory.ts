import type { MallProduct } from '@contract/families/shoppingMall/records'
import { shareQuery } from '@/areas/sharing/shareLinks'
import { firstFour, type ShopShareData } from '@/areas/sharing/shareRecords'
import { emitEvent } from '@/shell/events'
import { showPopup } from '@/shell/popup'

interface Shared {
  me: string
  shop: { id: string; name: string; head: string; new: number; all: number }
  /** Without an id these are several categories. */
  category: { id?: string; name: string }
  products: MallProduct[]
}

function categoryShare({ me, shop, category, products }: Shared): ShopShareData {
  const { id = '', name } = category
  return {
    userId: me,
    userName: shop.name,
    oneLabel: '',
    twoLabel: name,
    labelname: name,
    head: shop.head,
    newNum: shop.new,
    popularity: shop.all,
    image: firstFour(products, 'mainImage'),
    content: firstFour(products, 'content'),
    shareType: '3',
    version: 2,
    shareData: shareQuery('category', { id: me, bindId: shop.id, name, type: '0', labelIds: id }),
  }
}

export async function shareCategory(shared: Shared) {
  await showPopup('classifyShareNew')
  emitEvent('newShareData', categoryShare(shared))
}
