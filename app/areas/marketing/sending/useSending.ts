import { ref } from 'vue'
import { pushTargets, type PushTarget } from '@contract/rules/coupon'
import { couponPicture } from '../coupons/couponPicture'
import { conditionText } from '../coupons/couponTexts'
import { periodText } from '../coupons/validity'
import type { CouponTemplate } from '../reads'
import { useDrawnPictures } from '@/areas/sharing/drawnPictures'
import { cardPath, codeText, shareQuery } from '@/areas/sharing/shareLinks'
import { miniProgramCard, shareToWechat } from '@/platform/share'
import { toast, whileBusy } from '@/shell/feedback'
import { saveAndTell } from '@/session/album'
import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'

export type SendWay = 'friend' | 'moments' | 'poster'
export interface Wish {
  target: PushTarget
  phone: string
  num: string
}

/**
 * Sends coupons out by a way. The same wish is one sending with one link, by however many ways that goes out.
 * Answers true once a friend has the card.
 */
export function useSending() {
  const addressOf = useDrawnPictures()
  const busy = ref(false)
  let sent = { wish: '', pushId: '' }

  async function prepare(template: CouponTemplate, { target, phone, num }: Wish) {
    const fields = {
      id: template.id,
      target: pushTargets[target],
      num,
      phone: target === 'phone' ? phone : '',
    }
    const asked = JSON.stringify(fields)
    if (sent.wish !== asked) {
      const reply = await request.post('/api/couponApi/pushCoupon', fields)
      if (!succeeded(reply)) return undefined
      sent = { wish: asked, pushId: reply.data.pushId }
    }
    const query = shareQuery('sentCoupon', { id: store.userInfo.userId, pushId: sent.pushId })
    const picture = await couponPicture({
      amount: template.coupAmount,
      condition: conditionText(template.minCondition),
      period: periodText(template),
      link: codeText(query),
    })
    return { query, image: await addressOf(picture) }
  }

  async function send(template: CouponTemplate, wish: Wish, way: SendWay) {
    if (busy.value) return false
    busy.value = true
    const made = await whileBusy(() => prepare(template, wish), '开始赠送').finally(
      () => (busy.value = false),
    )
    if (!made) return false
    const { query, image } = made
    if (way === 'poster') await saveAndTell([image], '图片已保存至相册')
    else if (way === 'friend') {
      const card = { title: '赠送优惠券', image, path: cardPath(query) }
      if (await miniProgramCard(card)) toast('赠送成功')
      return true
    } else await shareToWechat({ kind: 'picture', image, scene: 'moments' })
    return false
  }
  return Object.defineProperty(send, 'busy', { get: () => busy.value }) as typeof send & {
    readonly busy: boolean
  }
}
