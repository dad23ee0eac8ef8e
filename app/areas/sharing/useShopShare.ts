import { ref } from 'vue'
import { copyText } from '@/platform/clipboard'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard, shareToWechat } from '@/platform/share'
import { onHostEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { useDrawnPictures } from './drawnPictures'
import { savePoster } from './savePoster'
import { cardPath, codeText } from './shareLinks'
import type { ShareWay } from './ShareOptions.vue'
import type { ShopShareData } from './shareRecords'
import { shortName } from './useShopPoster'

/** Many chosen categories have a name too long for a code that a phone can read. */
const longestCode = 400
const ofRecord = (joined: string) => joined.split('tzrw_jc_tzrw').filter(Boolean)

/** What the share window of a shop, an album or a category does with the one that it was handed. */
export function useShopShare() {
  const addressOf = useDrawnPictures()
  const record = ref<ShopShareData>()
  let poster: Promise<string> | undefined

  onHostEvent('newShareData', (given) => {
    record.value = given
    poster = undefined
  })

  async function draw({ userName, head, image, oneLabel, twoLabel, shareData }: ShopShareData) {
    const { shopPoster } = await import('./posters')
    const shorter = () => codeText(shareData.replace(/&name=[^&]*/, '&name='))
    const link = codeText(shareData)
    const label = twoLabel || oneLabel
    const file = await shopPoster({
      shop: { name: userName, head },
      title: `${shortName(userName, 10)}的店铺`,
      greeting: `${label && `【${label}】`}来逛逛我的店铺，肯定有你收藏的宝贝，看上联系我喔~`,
      pictures: ofRecord(image),
      link: link.length > longestCode ? shorter() : link,
    })
    return addressOf(file)
  }
  async function drawn(shop: ShopShareData) {
    poster ??= draw(shop)
    const address = await whileBusy(() => poster!, '图片生成中').catch(() => undefined)
    if (!address) poster = undefined
    return address
  }

  return async function share(way: ShareWay) {
    const shop = record.value
    if (!shop) return
    const text = ofRecord(shop.content).join('\n')
    if (text) await copyText(text)
    if (way === 'link') {
      const { userName, twoLabel, oneLabel, image, head, shareData } = shop
      const title = `${userName}的店铺\n${twoLabel || oneLabel}`.trimEnd()
      const picture = smallPicture(ofRecord(image)[0] ?? head)
      return miniProgramCard({ title, image: picture, path: cardPath(shareData) })
    }
    const address = await drawn(shop)
    if (!address) return toast('分享失败,请重试')
    if (way === 'poster') return savePoster(address)
    const scene = way === 'moments' ? 'moments' : 'chat'
    return shareToWechat({ kind: 'picture', image: address, scene })
  }
}
