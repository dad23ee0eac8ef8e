import { ofRecord } from '@contract/rules/shareLinks'
import { copyText } from '@/platform/clipboard'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard, shareToWechat } from '@/platform/share'
import { toast } from '@/shell/feedback'
import { saveAndTell } from '@/session/album'
import { drawn, shopPoster } from './drawnByServer'
import { cardPath } from './shareLinks'
import type { ShareWay } from './ShareOptions.vue'
import type { ShopShareData } from './shareRecords'

/** Sends on the shop, album or category of a share window. */
export function useShopShare(shop: ShopShareData) {
  return async function share(way: ShareWay) {
    const text = ofRecord(shop.content).join('\n')
    if (text) await copyText(text)
    if (way === 'link') {
      const { userName, twoLabel, oneLabel, image, head, shareData } = shop
      const title = `${userName}的店铺\n${twoLabel || oneLabel}`.trimEnd()
      const picture = smallPicture(ofRecord(image)[0] ?? head)
      return miniProgramCard({ title, image: picture, path: cardPath(shareData) })
    }
    const image = shopPoster(shop)
    if (!(await drawn(image))) return
    if (way === 'poster')
      return saveAndTell([image], '保存成功', { tellFailure: () => toast('保存失败，请重试') })
    return shareToWechat({ kind: 'picture', image, scene: way === 'moments' ? 'moments' : 'chat' })
  }
}
