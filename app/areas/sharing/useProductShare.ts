import { ref } from 'vue'
import { copyText } from '@/platform/clipboard'
import { miniProgramCard } from '@/platform/share'
import { emitEvent, onHostEvent } from '@/shell/events'
import { useScreen } from '@/shell/screen'
import { account } from '@/session/account'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { cardCover, toFriend, toMoments } from './sendGoods'
import { cardPath, linkOf } from './shareLinks'
import type { ShareWay } from './ShareOptions.vue'
import type { ProductShareData } from './shareRecords'

/** Sends on the product that the share window was handed by its screen. */
export function useProductShare() {
  const shop = useViewedShop()
  const { openScreen } = useScreen()
  const record = ref<ProductShareData>()
  /** Its pictures with the QR code on them, once they have been asked for. */
  let stamped: string[] = []
  let waiting = false

  onHostEvent('toShareData', (given) => {
    record.value = given
    stamped = []
    waiting = false
  })
  onHostEvent('getDrawList', (pictures) => {
    if (!waiting) return
    waiting = false
    stamped = pictures
    toFriend(record.value!, stamped)
  })

  function sendLink(product: ProductShareData) {
    const { content, name, shopName } = product
    const ownName = shop.isOwn && account().kind === 'expert' && store.shopInfo.name
    const title = `${ownName || shopName || name}的店铺\n${content}`
    const path = cardPath(linkOf(product, shop.othersid))
    return miniProgramCard({ title, image: cardCover(product), path })
  }
  const pictures = () => (stamped.length ? stamped : undefined)

  function openPoster(path: 'pages/canvas' | 'pages/procanvas', product: ProductShareData) {
    openScreen(path, { product })
  }

  return async function share(way: ShareWay) {
    const product = record.value
    if (!product) return
    if (product.content) await copyText(product.content)
    if (way === 'link') await sendLink(product)
    else if (way === 'moments') await toMoments(product, pictures())
    else if (way === 'card') openPoster('pages/procanvas', product)
    else if (way === 'poster') openPoster('pages/canvas', product)
    else if (product.drawCanvas && !stamped.length && product.imageList.length) {
      waiting = true
      emitEvent('toDrawCanvas', product)
    } else await toFriend(product, pictures())
  }
}
