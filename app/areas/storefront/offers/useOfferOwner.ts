import type { Ref } from 'vue'
import { needs } from '@contract/rules/needs'
import '@/areas/products/events'
import { emitEvent } from '@/shell/events'
import { chooseAction, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account, mayI } from '@/session/account'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/** How a seller fills the own special-offer zone and empties it again. */
export function useOfferOwner(marked: Ref<Set<string>>) {
  const shop = useViewedShop()
  const { openScreen } = useScreen()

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

  async function addnew() {
    if (!mayI('manage') || !shop.isOwn) return toast('当前身份不能发布商品')
    const choice = await chooseAction([
      { text: '添加新商品', value: 'new' },
      { text: '添加店铺商品', value: 'own' },
    ])
    if (choice === 'own') openScreen('pages/shopMall/cheap/addpro')
    if (choice !== 'new') return
    // Stores of a company take their offers over from the company's zone.
    const { upperId } = account()
    if (upperId) shop.openShop(upperId, 'pages/shopMall/cheap/index')
    else openScreen('pages/shopMall/creatpro/creatproduct', { productType: 2 })
  }

  return { moveHome, addnew }
}
