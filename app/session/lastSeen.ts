import { storage } from '@/platform/storage'
import { store } from './store'
import { useViewedShop } from './viewedShop'

const most = 20

/**
 * Keeps what a screen showed last, by account and shop in view: it stands there at once, until
 * newer things have come. `seen` lives as long as the app does; with the `name` of a storage key
 * the own shop is there on the next day too, and goes when somebody must sign in.
 */
export function useLastSeen<Shown>(seen: Map<string, Shown>, name = '') {
  const shop = useViewedShop()
  const key = `${store.userInfo.userId} ${shop.othersid}`
  const kept = name && shop.isOwn && !seen.size && storage.get<[string, Shown]>(name)
  if (kept) seen.set(...kept)
  return {
    last: seen.get(key),
    keep(shown: Shown) {
      seen.delete(key)
      seen.set(key, shown)
      if (name && shop.isOwn) storage.set(name, [key, shown])
      if (seen.size > most) seen.delete(seen.keys().next().value!)
    },
  }
}
