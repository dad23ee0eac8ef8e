import type { Position } from './position'

/** Left, top, right and bottom, in parts of the world's width on a flat map. */
export type Box = [number, number, number, number]
export interface Line {
  /** x and y in turn. */
  points: Float64Array
  box: Box
  /** The border of provinces, or of cities on a map of districts. */
  strong: boolean
}
export interface Region {
  code: string
  name: string
  at: [number, number]
  rings: Float64Array[]
  box: Box
}
export interface Outlines {
  lines: Line[]
  regions: Region[]
}

/** Lines as steps on a grid; shapes as lists of rings, each of the lines along it, ~n backwards. */
export interface OutlineFile {
  grid: [number, number, number, number]
  lines: number[][]
  regions: { code: string; name: string; at?: [number, number]; shapes: number[][][] }[]
}

/** Where a position lies on the flat map of the whole world. */
export const onMap = (longitude: number, latitude: number): [number, number] => [
  longitude / 360 + 0.5,
  0.5 - Math.log(Math.tan(Math.PI / 4 + (latitude * Math.PI) / 360)) / (2 * Math.PI),
]

function boxOf(lists: Float64Array[]): Box {
  const box: Box = [1, 1, 0, 0]
  for (const points of lists)
    for (let i = 0; i < points.length; i += 2) {
      const [x, y] = [points[i]!, points[i + 1]!]
      if (x < box[0]) box[0] = x
      if (y < box[1]) box[1] = y
      if (x > box[2]) box[2] = x
      if (y > box[3]) box[3] = y
    }
  return box
}
export const meet = (a: Box, b: Box) => a[0] < b[2] && b[0] < a[2] && a[1] < b[3] && b[1] < a[3]

function pointsOf(line: number[], [width, height, left, bottom]: OutlineFile['grid']) {
  const points = new Float64Array(line.length)
  let [x, y] = [0, 0]
  for (let i = 0; i < line.length; i += 2) {
    x += line[i]!
    y += line[i + 1]!
    points.set(onMap(left + x * width, bottom + y * height), i)
  }
  return points
}

function ringOf(along: number[], lines: Float64Array[]) {
  const ring: number[] = []
  for (const n of along) {
    const line = lines[n < 0 ? ~n : n]!
    for (let i = 0; i < line.length; i += 2) {
      const from = n < 0 ? line.length - 2 - i : i
      ring.push(line[from]!, line[from + 1]!)
    }
  }
  return Float64Array.from(ring)
}

/** `digits` of a code name what a strong line parts. */
export function outlinesIn({ grid, lines, regions }: OutlineFile, digits: 2 | 4): Outlines {
  const points = lines.map((line) => pointsOf(line, grid))
  const sides = points.map(() => new Set<string>())
  for (const { code, shapes } of regions)
    for (const n of shapes.flat(2)) sides[n < 0 ? ~n : n]!.add(code.slice(0, digits))
  return {
    lines: points.map((line, n) => ({
      points: line,
      box: boxOf([line]),
      strong: sides[n]!.size > 1,
    })),
    regions: regions.map(({ code, name, at, shapes }) => {
      const rings = shapes.flat().map((along) => ringOf(along, points))
      const box = boxOf(rings)
      const middle: [number, number] = [(box[0] + box[2]) / 2, (box[1] + box[3]) / 2]
      return { code, name, at: at ? onMap(...at) : middle, rings, box }
    }),
  }
}

function holds({ rings, box }: Region, x: number, y: number) {
  if (x < box[0] || x > box[2] || y < box[1] || y > box[3]) return false
  let inside = false
  for (const ring of rings)
    for (let i = 0, k = ring.length - 2; i < ring.length; k = i, i += 2) {
      const [ax, ay, bx, by] = [ring[i]!, ring[i + 1]!, ring[k]!, ring[k + 1]!]
      if (ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax) inside = !inside
    }
  return inside
}

/** The region in which a position lies; nothing outside of all. */
export function regionAt({ regions }: Outlines, { latitude, longitude }: Position) {
  const [x, y] = onMap(longitude, latitude)
  return regions.find((region) => holds(region, x, y))
}
