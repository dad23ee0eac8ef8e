import { openOverlay } from './overlay'

export interface Place {
  name: string
  address: string
  /** In degrees; missing where neither the phone nor the user could tell. */
  latitude?: number
  longitude?: number
}

/** Where the phone is. Nothing: refused, too slow, or not told on plain http. */
export function currentPosition(): Promise<{ latitude: number; longitude: number } | undefined> {
  return new Promise((resolve) => {
    if (!isSecureContext || !navigator.geolocation) return resolve(undefined)
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ latitude: coords.latitude, longitude: coords.longitude }),
      () => resolve(undefined),
      { timeout: 8000, maximumAge: 60_000 },
    )
  })
}

/** Lets the user name a place; nothing when the window was left. */
export const choosePlace = (start: Partial<Place> = {}) => openOverlay<Place>('place', { start })

/** Opens the place in the phone's map, or on its web page. */
export function openPlace({ name, address, latitude, longitude }: Place) {
  const page =
    latitude !== undefined && longitude !== undefined
      ? `marker?${new URLSearchParams({ position: `${longitude},${latitude}`, name: name || address })}`
      : `search?${new URLSearchParams({ keyword: `${address}${name}` })}`
  window.open(`https://uri.amap.com/${page}`, '_blank', 'noopener')
}

/** Metres between two points, along the ground. */
export function distance(
  a: { latitude: number; longitude: number },
  b: { latitude: number; longitude: number },
) {
  const turn = Math.PI / 180
  const half = (angle: number) => Math.sin((angle * turn) / 2) ** 2
  const bow =
    half(b.latitude - a.latitude) +
    Math.cos(a.latitude * turn) * Math.cos(b.latitude * turn) * half(b.longitude - a.longitude)
  return 2 * 6_371_000 * Math.asin(Math.sqrt(bow))
}
