/*
 * Mounts the map alone on a page and puts its state and the place functions on window as phone. A
 * script outside replaces the lists in the state, the map is drawn anew from them, and tapped
 * markers gather in tapped.
 */
import { createApp, h, reactive } from 'vue'
import MapView from '@/components/map/MapView.vue'
import type { MapCircle, MapMarker } from '@/components/map/stores'
import { cityAt, findPlaces } from '@/components/map/china'
import { asMeasured, currentPosition, distance, type Position } from '@/platform/location'
import '@/theme.css'

/**
 * The encoding is needed for the # of the colour, which would otherwise end the data address.
 */
const icon = (colour: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 30"><path fill="${colour}" stroke="#fff" stroke-width="2" d="M12 29C6 21 2 17 2 11a10 10 0 0 1 20 0c0 6-4 10-10 18z"/></svg>`)}`

/** A map by itself, with its properties and what it tells within the test's reach. */
const state = reactive({
  markers: [] as MapMarker[],
  circles: [] as MapCircle[],
  center: undefined as Position | undefined,
  tapped: [] as unknown[],
})
/** Stores around a place, the first one right there. */
function stores(count: number, { latitude, longitude }: Position, wide = 1) {
  // A fixed seed gives the same places on every call. Each number lies between -0.5 and 0.5 times
  // wide; the first is about -0.4998.
  let seed = 11
  const random = () => ((seed = (seed * 48271) % 2147483647) / 2147483647 - 0.5) * wide
  const places = Array.from({ length: count }, (_, i) => ({
    latitude: latitude + (i ? random() : 0),
    longitude: longitude + (i ? random() : 0),
  }))
  const pin = { width: 24, height: 30 }
  state.markers = places.map((at, i) => ({
    ...at,
    ...pin,
    id: i + 1,
    iconPath: icon(i ? '#547e7e' : '#f66606'),
  }))
  state.circles = places.map((at) => ({ ...at, radius: 2000, color: '#ffaa00' }))
}
Object.assign(window, {
  phone: { state, stores, cityAt, findPlaces, asMeasured, currentPosition, distance },
})

const root = document.getElementById('phone')!
// The height is set before mounting, so the map finds a box with a size.
root.style.height = '100dvh'
createApp(() =>
  h(MapView, { ...state, onMarkertap: (id: unknown) => void state.tapped.push(id) }),
).mount(root)
