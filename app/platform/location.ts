import gcoord, { type CRSTypes } from 'gcoord'
import type { Position } from '@contract/rules/china/position'
import { device } from './device'
import { openOverlay } from './overlay'

export { distance, type Position } from '@contract/rules/china/position'

export interface Place extends Partial<Position> {
  name: string
  address: string
}

function converted({ latitude, longitude }: Position, from: CRSTypes, to: CRSTypes): Position {
  const [x, y] = gcoord.transform([longitude, latitude], from, to)
  return { latitude: y, longitude: x }
}
/** As phones measure them, and maps outside of China count. */
export const asMeasured = (position: Position) => converted(position, gcoord.GCJ02, gcoord.WGS84)
/** The way back. */
export const asCounted = (position: Position) => converted(position, gcoord.WGS84, gcoord.GCJ02)

/** Where the phone is. Nothing: refused, too slow, or not told on plain http. */
export function currentPosition(): Promise<Position | undefined> {
  return new Promise((resolve) => {
    if (!isSecureContext || !navigator.geolocation) return resolve(undefined)
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(asCounted(coords)),
      () => resolve(undefined),
      { timeout: 8000, maximumAge: 60_000 },
    )
  })
}

/** Lets the user find a place on the map; nothing when the window was left. */
export const choosePlace = (start: Partial<Place> = {}) =>
  openOverlay<Place & Position>('place', { start })

/** Opens the place in the phone's map, or on its web page. */
export function openPlace({ name, address, latitude, longitude }: Place) {
  const page =
    latitude !== undefined && longitude !== undefined
      ? `marker?${new URLSearchParams({ position: `${longitude},${latitude}`, name: name || address })}`
      : `search?${new URLSearchParams({ keyword: `${address}${name}` })}`
  window.open(`https://uri.amap.com/${page}`, '_blank', 'noopener')
}

/**
 * Opens an app of the phone by its link. False: none has come within two seconds, so there is none,
 * or the browser has kept it away.
 */
export async function openMapApp(link: string): Promise<boolean> {
  if (device.system === 'web') return false
  const left = new Promise<boolean>((resolve) => {
    document.addEventListener('visibilitychange', () => resolve(true), { once: true })
    setTimeout(resolve, 2000, false)
  })
  location.href = link
  return left
}
