import { ref } from 'vue'
import { copyText } from '@/platform/clipboard'
import { smallPicture, videoCover } from '@/platform/pictureAddress'
import { miniProgramCard, shareToWechat } from '@/platform/share'
import { emitEvent, onHostEvent } from '@/shell/events'
import { toast } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account } from '@/session/account'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { saveAndTell } from '@/session/album'
import { cardPath, productQuery } from './shareLinks'
import type { ShareWay } from './ShareOptions.vue'
import type { ProductShareData } from './shareRecords'

/** What the share window of a product does with the one that its screen has handed it. */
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
    toFriend(record.value!)
  })

  const isVideo = ({ albumType }: ProductShareData) => ['1', '3'].includes(String(albumType))

  function sendLink(product: ProductShareData) {
    const { id, content, name, shopName, imageList, video = '' } = product
    const ownName = shop.isOwn && account().kind === 'expert' && store.shopInfo.name
    const title = `${ownName || shopName || name}的店铺\n${content}`
    const image = isVideo(product) ? videoCover(video) : smallPicture(imageList[0] ?? '')
    return miniProgramCard({ title, image, path: cardPath(productQuery(id, shop.othersid)) })
  }

  function sendPictures({ content: text, imageList }: ProductShareData, scene: 'chat' | 'moments') {
    const images = stamped.length ? stamped : imageList
    return shareToWechat({ kind: images.length ? 'picture' : 'text', text, images, scene })
  }

  function toFriend(product: ProductShareData) {
    const { content: text, video: href } = product
    if (text) toast('文本已复制，请手动粘贴至输入框')
    if (isVideo(product)) return shareToWechat({ kind: 'video', text, href })
    return sendPictures(product, 'chat')
  }

  async function toMoments(product: ProductShareData) {
    if (!isVideo(product)) return sendPictures(product, 'moments')
    await saveAndTell([product.video ?? ''], '视频已保存至相册,请前往朋友圈发布')
  }

  function openPoster(path: 'pages/canvas' | 'pages/procanvas', product: ProductShareData) {
    openScreen(path, { product })
  }

  return async function share(way: ShareWay) {
    const product = record.value
    if (!product) return
    if (product.content) await copyText(product.content)
    if (way === 'link') await sendLink(product)
    else if (way === 'moments') await toMoments(product)
    else if (way === 'card') openPoster('pages/procanvas', product)
    else if (way === 'poster') openPoster('pages/canvas', product)
    else if (product.drawCanvas && !stamped.length && product.imageList.length) {
      waiting = true
      emitEvent('toDrawCanvas', product)
    } else await toFriend(product)
  }
}
