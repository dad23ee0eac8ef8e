/*
 * Paints land, borders and names of outline maps on a canvas, for the part of the world that a
 * `View` describes. Each painter skips what doesn't meet the view's box; land and borders go
 * through `trace`, which turns world places into pixels and only adds to a path that its caller
 * begins and ends.
 */
import { meet, type Outlines } from '@contract/rules/china/outlines'
import type { View } from './canvasLayer'

const colours = { land: '#fcfcfb', border: '#e3e7ec', strong: '#bcc5cf', name: '#667080' }

function trace(pen: CanvasRenderingContext2D, points: Float64Array, { scale, left, top }: View) {
  // Points that fall on the same pixel cost time and show nothing.
  let [lastX, lastY] = [Infinity, Infinity]
  for (let i = 0; i < points.length; i += 2) {
    const x = points[i]! * scale - left
    const y = points[i + 1]! * scale - top
    // The last point is drawn however near it is, so that a line ends where it should.
    if (i === 0) pen.moveTo(x, y)
    else if (Math.abs(x - lastX) + Math.abs(y - lastY) > 1 || i === points.length - 2)
      pen.lineTo(x, y)
    else continue
    // Only drawn points are remembered: steps of 0.4 pixels add up, and the third one is drawn at
    // 1.2.
    lastX = x
    lastY = y
  }
}

export function paintLand(pen: CanvasRenderingContext2D, maps: Outlines[], view: View) {
  pen.fillStyle = colours.land
  for (const { regions } of maps) {
    pen.beginPath()
    for (const { rings, box } of regions)
      if (meet(box, view.box)) for (const ring of rings) trace(pen, ring, view)
    pen.fill()
  }
}

export function paintBorders(pen: CanvasRenderingContext2D, maps: Outlines[], view: View) {
  const lines = maps.flatMap((map) => map.lines)
  pen.lineJoin = 'round'
  // Strong lines come second, so they lie over the weak ones where both meet.
  for (const strong of [false, true]) {
    pen.strokeStyle = strong ? colours.strong : colours.border
    pen.lineWidth = strong ? 1.2 : 1
    pen.beginPath()
    for (const line of lines)
      if (line.strong === strong && meet(line.box, view.box)) trace(pen, line.points, view)
    pen.stroke()
  }
}

/** The first city of a province; what has only one stands beside a larger neighbour. */
const seat = /^[1-7].0100$/

/** Names that have room, seats of provinces first. */
export function paintNames(pen: CanvasRenderingContext2D, maps: Outlines[], view: View) {
  pen.font = '12px system-ui, sans-serif'
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.lineWidth = 3
  pen.strokeStyle = colours.land
  pen.fillStyle = colours.name
  const taken: [number, number, number, number][] = []
  const regions = maps
    .flatMap((map) => map.regions)
    .filter(({ at: [x, y], box }) => meet(box, view.box) && meet([x, y, x, y], view.box))
    .sort((a, b) => Number(seat.test(b.code)) - Number(seat.test(a.code)))
  for (const { name: whole, at } of regions) {
    // "杭州市" is written "杭州", and "广西壮族自治区" is written "广西".
    const name = whole.replace(/市$|(特别|壮族|回族|维吾尔).*$/, '')
    const x = at[0] * view.scale - view.left
    const y = at[1] * view.scale - view.top
    // Half of 12 pixels a letter, and 8 to spare: two letters reach 20 pixels to each side.
    const half = name.length * 6 + 8
    const box: [number, number, number, number] = [x - half, y - 12, x + half, y + 12]
    // Whoever comes first keeps the room, which is why the order of `regions` matters.
    if (taken.some((other) => meet(other, box))) continue
    taken.push(box)
    // The outline in the colour of land goes under the letters, and keeps them readable across
    // borders.
    pen.strokeText(name, x, y)
    pen.fillText(name, x, y)
  }
}
