import type { Ref } from 'vue'
import { needs } from '@contract/rules/needs'
import { leadToFriends } from '@/areas/people/friendsGoods'
import '@/areas/products/events'
import { emitEvent } from '@/shell/events'
import { chooseAction, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account, mayI } from '@/session/account'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/** New goods for the zone, or products of the shop's own, in the words of the screen. */
export function useOfferAdding(ownProducts: string) {
  const shop = useViewedShop()
  const { openScreen } = useScreen()
  return async () => {
    if (!mayI('manage') || !shop.isOwn) return leadToFriends('当前身份不能发布商品')
    const choice = await chooseAction([
      { text: '添加新商品', value: 'new' },
      { text: ownProducts, value: 'own' },
    ])
    if (choice === 'own') openScreen('pages/shopMall/cheap/addpro')
    if (choice !== 'new') return
    // Stores of a company take their offers over from the company's zone.
    const { upperId } = account()
    if (upperId) shop.openShop(upperId, 'pages/shopMall/cheap/index')
    else openScreen('pages/shopMall/creatpro/creatproduct', { productType: 'offer' })
  }
}

/** How a seller fills the own special-offer zone and empties it again. */
export function useOfferOwner(marked: Ref<Set<string>>) {
  const moveHome = useSubmitOnce(async () => {
    const list = [...marked.value]
    if (!list.length) return toast(needs.movedOffers.list)
    const fields = { list }
    const reply = await whileBusy(() =>
      request.postJson('/api/shoppingMall/batchCheapMoveHome', fields),
    )
    if (!succeeded(reply)) return
    toast('移到首页成功')
    emitEvent('addProduct')
  })

  return { moveHome, addNew: useOfferAdding('添加店铺商品') }
}
