import type { Ref } from 'vue'
import type { ShopCoupon, ShopHeader } from '@contract/families/shoppingMall/records'
import { ownerOf, refusalOf } from '@contract/rules/account'
import { useContactCard } from '@/areas/people/contactCard'
import { useSellerGroups } from '@/areas/people/useSellerGroups'
import { tell, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account, mayI } from '@/session/account'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'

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
    if (!succeeded(reply)) return false
    toast('领取成功', { icon: 'success' })
    return true
  }

  function joinPartners() {
    if (header.value?.shopObj.openDistribution === '0') return toast('卖家未开通合伙人功能')
    if (shop.isOwn) {
      if (account().kind === 'staff') return toast('当前员工状态,无法修改合伙人设置')
      return openScreen('pages/shopMall/wantjoin', { types: 'own' })
    }
    if (!mayI('join')) return tell(refusalOf(account().kind, 'join'))
    if (header.value?.shopIsCompany !== '1') return toast('该店铺尚未开通此功能')
    if (ownerOf(header.value).kind === 'staff') return toast('当前员工状态,无法申请合伙人')
    const { othersid } = shop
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
