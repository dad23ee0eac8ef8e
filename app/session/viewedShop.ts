import { computed, hasInjectionContext, inject, reactive } from 'vue'
import type { Opening, ScreenPath } from '@/shell/routes'
import { depthOf, openInShop, restartAt, screenKey, screens, type Screen } from '@/shell/stack'
import { signedIn, store } from './store'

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
