import type { Ref } from 'vue'
import type { ShopCoupon, ShopHeader } from '@contract/families/shoppingMall/records'
import { useContactCard } from '@/areas/people/contactCard'
import { useSellerGroups } from '@/areas/people/useSellerGroups'
import { toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { isOfCompany } from './mallRoles'

/** The buttons around the products of a mall home. `open` shows one of its layers. */
export function useShopActions(
  header: Ref<ShopHeader | undefined>,
  open: (layer: 'groupApplication') => void,
) {
  const shop = useViewedShop()
  const { openScreen } = useScreen()
  const contact = useContactCard()
  const enterGroups = useSellerGroups()

  /** Shown at once, and taken back when it wasn't done. */
  async function follow() {
    header.value!.isFollow = true
    const fields = { friendUserId: shop.othersid }
    const reply = await request.post('/api/friendsApi/followUser', fields)
    if (!succeeded(reply)) header.value!.isFollow = false
  }

  async function chat() {
    if (shop.isOwn) return openScreen('pages/chat/grouplist')
    await enterGroups(shop.othersid, () => open('groupApplication'))
  }

  async function collectCoupon({ id }: ShopCoupon) {
    const fields = { shopUserId: shop.othersid, couponId: id }
    const reply = await whileBusy(() => request.post('/api/shoppingMall/collectCoupons', fields))
    if (!succeeded(reply)) {
      const { couponList } = header.value!
      // A refusal is final: there is none left, or another phone has collected it.
      if (reply.code) header.value!.couponList = couponList.filter((one) => one.id !== id)
      return false
    }
    toast('领取成功', { icon: 'success' })
    return true
  }

  function joinPartners() {
    if (shop.isOwn) return openScreen('pages/shopMall/person/distribution/setting')
    const { othersid } = shop
    // Whoever registers has a shop: the screens know who may still join, and say why others can't.
    if (!isOfCompany(header.value))
      return openScreen('pages/shopMall/wantjoin', { types: 'invited' })
    openScreen('pages/shopMall/tojoin', { inviteShopUserId: othersid, inviteUserId: othersid })
  }

  return {
    contact,
    follow,
    chat,
    collectCoupon,
    joinPartners,
    openContact: () => contact.open(shop.othersid),
  }
}
