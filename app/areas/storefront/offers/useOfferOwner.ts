import type { Ref } from 'vue'
import '@/areas/products/events'
import { emitEvent } from '@/shell/events'
import { chooseAction, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/** How a seller fills the own special-offer zone and empties it again. */
export function useOfferOwner(marked: Ref<Set<string>>) {
  const shop = useViewedShop()
  const { openScreen } = useScreen()

  const moveHome = useSubmitOnce(async () => {
    const list = [...marked.value]
    if (!list.length) return toast('请选择需要移到首页的商品')
    const fields = { list }
    const reply = await whileBusy(() =>
      request.postJson('/api/shoppingMall/batchCheapMoveHome', fields),
    )
    if (!succeeded(reply)) return
    toast('移到首页成功')
    emitEvent('addProduct')
  })

  async function addnew() {
    if (store.meShopTypes !== '1' || !shop.isOwn) return toast('当前身份不能发布商品')
    const choice = await chooseAction([
      { text: '添加新商品', value: 'new' },
      { text: '添加店铺商品', value: 'own' },
    ])
    if (choice === 'own') openScreen('pages/shopMall/cheap/addpro')
    if (choice !== 'new') return
    // Stores of a company take their offers over from the company's zone.
    if (store.isCompany === '0' || store.jumpShopId === store.userInfo.userId)
      openScreen('pages/shopMall/creatpro/creatproduct', { productType: 2 })
    else shop.openShop(store.jumpShopId, 'pages/shopMall/cheap/index')
  }

  return { moveHome, addnew }
}
