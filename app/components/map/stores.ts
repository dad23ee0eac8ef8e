import { asCounted, asMeasured, type Position } from '@/platform/location'
import { config } from '@/shell/config'
import type { View } from './canvasLayer'
import { meet, onMap, type Box } from '@contract/rules/china/outlines'

export interface MapMarker extends Position {
  id: number | string
  /** A picture of the app; its foot stands on the place. */
  iconPath: string
  width: number
  height: number
}
export interface MapCircle extends Position {
  /** In metres. */
  radius: number
  color: string
  strokeWidth?: number
}

/** The tiles of other map makers count positions as satellites do. */
export const shownAt = (at: Position) => (config.mapTiles ? asMeasured(at) : at)
export const meantBy = (at: Position) => (config.mapTiles ? asCounted(at) : at)

const placed = <T extends Position>(things: T[]) =>
  things.map((thing) => {
    const { latitude, longitude } = shownAt(thing)
    return { thing, at: onMap(longitude, latitude) }
  })
export const placedMarkers = (markers: MapMarker[]) => placed(markers)
/** A radius is counted in parts of the world's width: the flat map is the larger the further north. */
export const placedCircles = (circles: MapCircle[]) =>
  placed(circles).map((circle) => {
    const { radius, latitude } = circle.thing
    const around = 40_075_017 * Math.cos((latitude * Math.PI) / 180)
    return { ...circle, radius: radius / around }
  })
type Markers = ReturnType<typeof placedMarkers>
type Circles = ReturnType<typeof placedCircles>

/** From afar thousands lie on one another: of those within some pixels only the topmost is drawn. */
const pixels = 10
function topmost<T extends { at: [number, number] }>(things: T[], { scale }: View) {
  const taken = new Set<number>()
  const free = ({ at: [x, y] }: T) => {
    const place = Math.round((x * scale) / pixels) * 1e7 + Math.round((y * scale) / pixels)
    return !taken.has(place) && taken.add(place)
  }
  return things.reverse().filter(free).reverse()
}

export function paintCircles(pen: CanvasRenderingContext2D, circles: Circles, view: View) {
  const { scale, left, top, box } = view
  const seen = circles.filter(({ radius, at: [x, y] }) => {
    const around: Box = [x - radius, y - radius, x + radius, y + radius]
    return radius * scale > 3 && meet(around, box)
  })
  for (const { thing, radius, at } of topmost(seen, view)) {
    pen.strokeStyle = thing.color
    pen.lineWidth = thing.strokeWidth ?? 2
    pen.beginPath()
    pen.arc(at[0] * scale - left, at[1] * scale - top, radius * scale, 0, 2 * Math.PI)
    pen.stroke()
  }
}

const icons = new Map<string, Promise<ImageBitmap> | ImageBitmap>()

/** Drawn once in its size: to scale a drawing anew for each of thousands takes a second. */
async function drawIcon({ iconPath, width, height }: MapMarker) {
  const picture = new Image(width, height)
  picture.src = iconPath
  await picture.decode()
  const icon = document.createElement('canvas')
  icon.width = width * 2
  icon.height = height * 2
  icon.getContext('2d')!.drawImage(picture, 0, 0, icon.width, icon.height)
  return createImageBitmap(icon)
}

/**
 * Icons on their way are waited for together: to paint thousands of markers once more for each
 * takes long.
 */
let coming = 0
let haveCome = false

function iconOf(marker: MapMarker, ready: () => void) {
  const { iconPath } = marker
  const icon = icons.get(iconPath)
  if (icon instanceof ImageBitmap) return icon
  if (icon) return undefined
  const drawing = drawIcon(marker)
  icons.set(iconPath, drawing)
  coming++
  void drawing
    .then(
      (drawn) => {
        icons.set(iconPath, drawn)
        haveCome = true
      },
      // The icon is asked for again when the map is painted next.
      () => icons.delete(iconPath),
    )
    .then(() => {
      if (--coming || !haveCome) return
      haveCome = false
      ready()
    })
  return undefined
}

/** `ready` is called when a picture has come that was missing. */
export function paintMarkers(
  pen: CanvasRenderingContext2D,
  markers: Markers,
  view: View,
  ready: () => void,
) {
  const { scale, left, top, box } = view
  const edge = 100 / scale
  const wide: Box = [box[0] - edge, box[1] - edge, box[2] + edge, box[3] + edge]
  const seen = markers.filter(({ at }) => meet([...at, ...at], wide))
  for (const { thing, at } of topmost(seen, view)) {
    const icon = iconOf(thing, ready)
    const x = at[0] * scale - left - thing.width / 2
    const y = at[1] * scale - top - thing.height
    if (icon) pen.drawImage(icon, x, y, thing.width, thing.height)
  }
}

/** The topmost marker under a finger, which may miss a small one by some pixels. */
export const markerAt = (markers: Markers, [x, y]: [number, number], scale: number) =>
  markers.findLast(({ thing, at }) => {
    const across = Math.abs(x - at[0]) * scale
    const above = (at[1] - y) * scale
    return across < Math.max(20, thing.width / 2) && above > -6 && above < thing.height + 4
  })?.thing
