import { computed, shallowRef } from 'vue'
import type { RegionUser } from '@contract/families/regionUserApi'
import { distance } from '@contract/rules/china/position'
import { entryKinds, entryStates, rankColours, type RankLetter } from '@contract/rules/goodsMap'
import { cityAt, findPlaces, type FoundPlace } from '@/components/map/china'
import type { MapCircle, MapMarker } from '@/components/map/stores'
import { currentPosition, type Position } from '@/platform/location'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'
import { ownMarker, placeMarker, storeMarker } from './icons'

function nearestFirst(shops: RegionUser[], from?: Position) {
  if (!from) return shops
  const away = new Map(shops.map((shop) => [shop, distance(from, shop)]))
  return [...shops].sort((a, b) => away.get(a)! - away.get(b)!)
}

/** The nearest stores that a search has found are listed, up to this number. */
const mostFound = 100

/**
 * The dealers' stores on the map: which is looked at, and what a search has found. `refused` hears that
 * they aren't shown any more.
 */
export function useDealers(refused: () => void) {
  const shopList = shallowRef<RegionUser[]>([])
  const shopInfo = shallowRef<RegionUser>()
  const searchList = shallowRef<RegionUser[]>([])
  const places = shallowRef<FoundPlace[]>([])
  const self = shallowRef<Position>()
  const center = shallowRef<Position>()

  /** The last one lies on top of its neighbours. */
  const shown = computed(() => {
    const isChosen = ({ id }: RegionUser) => Number(id === shopInfo.value?.id)
    return [...shopList.value].sort((a, b) => isChosen(a) - isChosen(b))
  })
  const markers = computed((): MapMarker[] => {
    const chosen = shopInfo.value?.id
    const stores = shown.value.map((shop) => ({
      ...storeMarker(shop.rank, shop.id === chosen),
      id: shop.id,
      latitude: shop.latitude,
      longitude: shop.longitude,
    }))
    return [
      ...(self.value ? [{ id: 'self', ...ownMarker, ...self.value }] : []),
      ...stores,
      ...places.value.map(({ code, latitude, longitude }) => ({
        id: `place ${code}`,
        ...placeMarker,
        latitude,
        longitude,
      })),
    ]
  })
  const circles = computed((): MapCircle[] =>
    shown.value
      .filter(({ rank }) => rank)
      .map(({ latitude, longitude, rank, rankDiameter }) => ({
        latitude,
        longitude,
        radius: 1000 * Number(rankDiameter),
        color: rankColours[rank as RankLetter],
      })),
  )

  async function ask(queryKey?: string) {
    const wish = { type: entryKinds.store, state: entryStates.open, queryKey }
    const reply = await request.get('/api/regionUserApi/doGetUserList', wish)
    if (!succeeded(reply) && reply.code) refused()
    return reply
  }

  function clear() {
    shopList.value = []
    searchList.value = []
    places.value = []
    shopInfo.value = undefined
  }
  /** Shows the stores once it is known where the phone is, or that it takes longer. */
  async function load(located?: Promise<unknown>) {
    const reply = await ask()
    if (!succeeded(reply)) return reply
    await located
    clear()
    shopList.value = nearestFirst(reply.data.list, self.value)
    shopInfo.value = shopList.value[0]
    center.value ??= shopInfo.value
    return reply
  }
  /** The phone has found its place; whoever looks at a store by then isn't moved away. */
  function standAt(position: Position) {
    const isUntouched = shopInfo.value === shopList.value[0] && !searchList.value.length
    self.value = position
    shopList.value = nearestFirst(shopList.value, position)
    if (!isUntouched) return
    shopInfo.value = shopList.value[0]
    center.value = position
  }
  function choose(shop: RegionUser | undefined) {
    shopInfo.value = shop
    places.value = []
  }
  /** Stores in one house hide one another: a tap on the chosen one brings up the next. */
  function tap(id: MapMarker['id']) {
    const tapped = shopList.value.find((shop) => shop.id === id)
    if (!tapped || tapped.id !== shopInfo.value?.id) return choose(tapped)
    const house = shopList.value.filter((shop) => distance(tapped, shop) < 10)
    choose(house[(house.indexOf(tapped) + 1) % house.length])
  }
  /** The chosen one has been changed. */
  function replace(shop: RegionUser) {
    shopList.value = shopList.value.map((one) => (one.id === shop.id ? shop : one))
    if (shopInfo.value?.id === shop.id) shopInfo.value = shop
  }
  function goTo(shop: RegionUser) {
    choose(shop)
    searchList.value = []
    center.value = { latitude: shop.latitude, longitude: shop.longitude }
  }
  let sought = ''
  async function search(text: string) {
    // A search that is taken back leaves the map as it was; an empty one from the start finds all.
    const isTakenBack = !text && sought
    sought = text
    if (isTakenBack) return (searchList.value = places.value = [])
    const reply = await ask(text)
    if (!succeeded(reply)) return
    const list = nearestFirst(reply.data.list, center.value)
    searchList.value = []
    if (list.length === 1) return goTo(list[0]!)
    if (list.length) return (searchList.value = list.slice(0, mostFound))
    const position = self.value ?? (await currentPosition())
    const found = await findPlaces(text, position && (await cityAt(position))?.code)
    if (!found.length) return toast('暂无对应门店或地址')
    places.value = found
    center.value = found[0]
  }
  /** In kilometres, from the phone to the chosen store. */
  const away = computed(() =>
    self.value && shopInfo.value ? (distance(self.value, shopInfo.value) / 1000).toFixed(1) : '',
  )
  return {
    shopInfo,
    searchList,
    away,
    center,
    markers,
    circles,
    load,
    standAt,
    clear,
    goTo,
    tap,
    replace,
    search: (text: string) => whileBusy(() => search(text)),
  }
}
