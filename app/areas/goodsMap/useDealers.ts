import { computed, shallowRef } from 'vue'
import type { RegionUser } from '@contract/families/regionUserApi'
import { rankColours } from '@contract/rules/goodsMap'
import { cityAt, findPlaces, type FoundPlace } from '@/components/map/china'
import type { MapCircle, MapMarker } from '@/components/map/stores'
import { currentPosition, type Position } from '@/platform/location'
import { request, succeeded } from '@/server/request'
import { toast } from '@/shell/feedback'
import { ownMarker, placeMarker, storeMarker } from './icons'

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

  const markers = computed((): MapMarker[] => {
    const chosen = shopInfo.value?.id
    const stores = shopList.value.map((shop) => ({
      ...storeMarker(shop.rank, shop.id === chosen),
      ...{ id: shop.id, latitude: shop.latitude, longitude: shop.longitude },
    }))
    // The last one lies on top of its neighbours.
    stores.sort((a, b) => Number(a.id === chosen) - Number(b.id === chosen))
    return [
      ...(self.value ? [{ id: 'self', ...ownMarker, ...self.value }] : []),
      ...stores,
      ...places.value.map(({ code, latitude, longitude }) => ({
        ...{ id: `place ${code}`, ...placeMarker, latitude, longitude },
      })),
    ]
  })
  const circles = computed((): MapCircle[] =>
    shopList.value.flatMap(({ latitude, longitude, rank, rankDiameter }) =>
      rank
        ? { latitude, longitude, radius: 1000 * Number(rankDiameter), color: rankColours[rank] }
        : [],
    ),
  )

  async function ask(from?: Position, queryKey?: string) {
    const reply = await request.get('/api/regionUserApi/doGetUserList', {
      ...{ type: '1', state: '1', queryKey, lng: from?.longitude, lat: from?.latitude },
    })
    if (!succeeded(reply) && reply.code) refused()
    return reply
  }

  function clear() {
    shopList.value = []
    searchList.value = []
    places.value = []
    shopInfo.value = undefined
  }
  /** False: nobody could be reached. */
  async function load() {
    const reply = await ask(self.value)
    if (!succeeded(reply)) return reply.code !== ''
    clear()
    shopList.value = reply.data.list
    shopInfo.value = reply.data.list[0]
    return true
  }
  function choose(shop: RegionUser | undefined) {
    shopInfo.value = shop
    places.value = []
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
  async function search(text: string) {
    const reply = await ask(center.value, text)
    if (!succeeded(reply)) return
    const { list } = reply.data
    searchList.value = []
    if (list.length === 1) return goTo(list[0]!)
    if (list.length) return (searchList.value = list)
    const position = self.value ?? (await currentPosition())
    const found = await findPlaces(text, position && (await cityAt(position))?.code)
    if (!found.length) return toast('暂无对应门店或地址')
    places.value = found
    center.value = found[0]
  }
  return {
    ...{ shopInfo, searchList, self, center, markers, circles },
    ...{ load, clear, search, goTo, replace },
    tap: (id: MapMarker['id']) => choose(shopList.value.find((shop) => shop.id === id)),
  }
}
