import { store } from './store'
import { useViewedShop } from './viewedShop'

const most = 20

/**
 * What a screen showed last, by account and shop in view: it stands there at once, until newer
 * things have come. `seen` lives as long as the app does.
 */
export function useLastSeen<Shown>(seen: Map<string, Shown>) {
  const key = `${store.userInfo.userId} ${useViewedShop().othersid}`
  return {
    last: seen.get(key),
    keep(shown: Shown) {
      seen.delete(key)
      seen.set(key, shown)
      if (seen.size > most) seen.delete(seen.keys().next().value!)
    },
  }
}
