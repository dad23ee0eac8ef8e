import { computed, hasInjectionContext, inject, reactive } from 'vue'
import type { ShopHeader } from '@contract/families/shoppingMall/records'
import { accountOf } from '@contract/rules/account'
import { storage } from '@/platform/storage'
import type { Opening, ScreenPath } from '@/shell/routes'
import { depthOf, openInShop, restartAt, screenKey, screens, type Screen } from '@/shell/stack'
import { account } from './account'
import { signedIn, store } from './store'

/** The company whose goods a shop lists: staff sell their company's. */
const staffShops = reactive<Record<string, string>>(storage.get('staffShops') ?? {})

const shopOf = (screen: Screen | undefined) => screen?.shop || store.userInfo.userId

/**
 * The shop that a screen shows. It belongs to the screen and goes with it: a covered screen keeps
 * its own, and going back brings back the shop that was in view there.
 */
export function useViewedShop() {
  const own = hasInjectionContext() ? inject(screenKey, undefined) : undefined
  const screen = () => own ?? screens.value.at(-1)
  const othersid = computed(() => shopOf(screen()))

  return reactive({
    /** User id of the shop in view; the own id by default. */
    othersid,
    isOwn: computed(() => othersid.value === store.userInfo.userId),
    /** The shops that one came through, the last one at the end. */
    userIds: computed(() => {
      const shops = screens.value.slice(0, depthOf(screen()!) + 1).map(shopOf)
      return shops.filter((shop, index) => index < shops.length - 1 && shop !== shops[index + 1])
    }),
    /** The owner of the goods, categories and sizes in that shop: staff list their company's. */
    nowShopId(): string {
      const shop = othersid.value
      return shop === store.userInfo.userId ? account().shopId : staffShops[shop] || shop
    },
    /** Another shop's header has told whether it is a staff member's, or an expert's. */
    noteHeader(header: Pick<ShopHeader, 'shopSysLevel' | 'shopCompanyId' | 'isExpert'>) {
      const shop = othersid.value
      if (shop === store.userInfo.userId) return
      const { shopSysLevel: sysLevel, shopCompanyId: companyId, isExpert } = header
      staffShops[shop] = accountOf({ userId: shop, sysLevel, companyId }).shopId
      storage.set('staffShops', staffShops)
      if (isExpert && !store.expertList.includes(shop))
        store.expertList = [...store.expertList, shop]
    },
    /** Opens another shop's home, or another of its screens. Going back returns to this one. */
    openShop<P extends ScreenPath = 'pages/shopMall/index'>(
      id: string | number,
      path = 'pages/shopMall/index' as P,
      ...query: Opening<P>
    ) {
      openInShop(String(id), path, ...query)
    },
    backToMyShop() {
      restartAt(signedIn() ? 'pages/shopMall/index' : 'pages/login/login')
    },
  })
}
