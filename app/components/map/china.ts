import { areaList } from '@vant/area-data'
import type { Position } from '@/platform/location'
<<<<<<< HEAD
import cityOutlines from './data/cities.json?url&no-inline'
import placesFile from '@contract/rules/places.json?url&no-inline'

/** Left, top, right and bottom, in parts of the world's width on a flat map. */
export type Box = [number, number, number, number]
export interface Line {
  /** x and y in turn. */
  points: Float64Array
  box: Box
  /** It parts provinces, on a map of districts cities. */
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
interface File {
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

function pointsOf(line: number[], [width, height, left, bottom]: File['grid']) {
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
function outlinesIn({ grid, lines, regions }: File, digits: 2 | 4): Outlines {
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
=======
import cityOutlines from '@contract/rules/china/data/cities.json?url&no-inline'
import placesFile from '@contract/rules/china/data/places.json?url&no-inline'
import { outlinesIn, regionAt } from '@contract/rules/china/outlines'
import { regionNames } from '@contract/rules/region'
>>>>>>> main

/** What didn't come is asked for again the next time. */
function kept<T>(load: () => Promise<T>) {
  let loading: Promise<T> | undefined
  return () =>
    (loading ??= load().catch((error) => {
      loading = undefined
      throw error
    }))
}
const json = async (address: string) => (await fetch(address)).json()

export const cityMap = kept(async () => outlinesIn(await json(cityOutlines), 2))
const places = kept(() => json(placesFile) as Promise<Record<string, [number, number]>>)

const districtFiles = import.meta.glob<string>('@contract/rules/china/data/districts/*.json', {
  query: '?url&no-inline',
  import: 'default',
  eager: true,
})
const districtMaps = Object.fromEntries(
  Object.entries(districtFiles).map(([path, address]) => [
    path.slice(-7, -5),
    kept(async () => outlinesIn(await json(address), 4)),
  ]),
)
/** The districts of a province, named by the first two digits of its code. */
export const districtMap = (province: string) => districtMaps[province]?.()

/** The city in which a position lies; nothing outside of China, or when the map didn't come. */
export async function cityAt(position: Position) {
  const map = await cityMap().catch(() => undefined)
  const region = map && regionAt(map, position)
  if (!region) return undefined
  return { code: region.code, name: region.name }
}

/** The province, city and district of a code, in one text. */
function regionOf(code: string) {
  const { province_list: provinces, city_list: cities, county_list: counties } = areaList
  const [province, city] = [provinces[`${code.slice(0, 2)}0000`], cities[`${code.slice(0, 4)}00`]]
  return regionNames(province, city, counties[code]).join('')
}

/** In which province, city and district a position lies, "浙江省杭州市西湖区"; "" outside of China. */
export async function regionNameAt(position: Position) {
  const city = await cityAt(position)
  if (!city) return ''
  const districts = await districtMap(city.code.slice(0, 2))?.catch(() => undefined)
  return regionOf((districts && regionAt(districts, position)?.code) || city.code)
}

export interface FoundPlace extends Position {
  code: string
  name: string
  /** With its city and province. */
  address: string
}

/**
 * Provinces, cities and districts whose name holds the text, those of this city first. Streets and
 * houses aren't known here.
 */
export async function findPlaces(text: string, city = '', most = 20): Promise<FoundPlace[]> {
  const wanted = text.trim()
  const centres = wanted && (await places().catch(() => undefined))
  if (!centres) return []
  const { city_list: cities, county_list: counties } = areaList
  const found = Object.entries({ ...cities, ...counties }).flatMap(([code, name]) => {
    const address = regionOf(code)
    // "杭州西湖" names a district with its city.
    const whole = address.replace(/[省市区县]/g, '')
    const inName = whole.lastIndexOf(wanted) + wanted.length > whole.length - name.length + 1
    const hit = name.includes(wanted) || (whole.includes(wanted) && inName)
    const at = centres[code] ?? centres[`${code.slice(0, 4)}00`]
    if (!hit || !at) return []
    const rank =
      Number(Boolean(city) && !code.startsWith(city.slice(0, 4))) * 4 +
      Number(!name.startsWith(wanted)) * 2 +
      Number(!code.endsWith('00'))
    return [{ rank, place: { code, name, address, longitude: at[0], latitude: at[1] } }]
  })
  return found
    .sort((a, b) => a.rank - b.rank)
    .slice(0, most)
    .map(({ place }) => place)
}
