import { shareQuery } from './shareLinks'
import { firstFour, type ShopShareData } from './shareRecords'
import { useScreen } from '@/shell/screen'

interface Shared {
  /** Whose category it is. */
  shop: Pick<ShopShareData, 'userName' | 'head' | 'newNum' | 'popularity'>
  labels: Pick<ShopShareData, 'oneLabel' | 'twoLabel'>
  products: Record<'mainImage' | 'content', string>[]
  link: Record<'id' | 'bindId' | 'name' | 'type' | 'labelIds', string>
}

/** Opens the share window with a category of an album or a shop. */
export function useShareCategory() {
  const { askWindow } = useScreen()
  return ({ shop, labels, products, link }: Shared) => {
    const { userName, head, newNum, popularity } = shop
    const shared: ShopShareData = {
      userId: link.id,
      userName,
      head,
      newNum,
      popularity,
      ...labels,
      labelname: link.name,
      image: firstFour(products, 'mainImage'),
      content: firstFour(products, 'content'),
      shareType: '3',
      version: 2,
      shareData: shareQuery('category', link),
    }
    void askWindow('popups/classifyShareNew', { shop: shared })
  }
}
