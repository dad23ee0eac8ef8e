import { copyText } from '@/platform/clipboard'
import { miniProgramCard } from '@/platform/share'
import { toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account } from '@/session/account'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { useDrawnPictures } from './drawnPictures'
import { cardCover, toFriend, toMoments } from './sendGoods'
import { cardPath, codeText, linkOf, productQuery } from './shareLinks'
import type { ShareWay } from './ShareOptions.vue'
import type { ProductShareData } from './shareRecords'

/** A product as its link shows it in a chat; `shopId` is the shop in view. */
export function productCard(product: ProductShareData, shopId: string) {
  const { content, name, shopName } = product
  const isOwn = shopId === store.userInfo.userId
  const ownName = isOwn && account().kind === 'expert' && store.shopInfo.name
  const title = `${ownName || shopName || name}的店铺\n${content}`
  return { title, image: cardCover(product), path: cardPath(linkOf(product, shopId)) }
}

/** Sends on the product of a share window; `stamps`: its pictures go to a friend with the QR code. */
export function useProductShare(product: ProductShareData, stamps: boolean) {
  const shop = useViewedShop()
  const { openScreen } = useScreen()
  const addressOf = useDrawnPictures()
  /** Its pictures with the QR code on them, once they have been asked for. */
  let stamped: string[] | undefined

  async function stamp() {
    const link = codeText(productQuery(product.id, shop.othersid))
    const drawn = await whileBusy(async () => {
      const { stampedPicture } = await import('./posters')
      const files = product.imageList.map((picture) => stampedPicture(picture, link))
      return Promise.all((await Promise.all(files)).filter((file) => !!file).map(addressOf))
    }, '图片生成中').catch(() => [])
    if (drawn.length) stamped = drawn
    else toast('图片无法读取，请稍后重试')
  }
  async function sendToFriend() {
    const wanted = stamps && product.imageList.length > 0
    if (wanted && !stamped) await stamp()
    if (stamped || !wanted) await toFriend(product, stamped)
  }
  const sendLink = () => miniProgramCard(productCard(product, shop.othersid))

  return async function share(way: ShareWay) {
    if (product.content) await copyText(product.content)
    if (way === 'link') await sendLink()
    else if (way === 'moments') await toMoments(product, stamped)
    else if (way === 'card') openScreen('pages/procanvas', { product })
    else if (way === 'poster') openScreen('pages/canvas', { product })
    else await sendToFriend()
  }
}
