import { areaList } from '@vant/area-data'
import type { Position } from '@/platform/location'
import cityOutlines from '@contract/rules/china/data/cities.json?url&no-inline'
import placesFile from '@contract/rules/china/data/places.json?url&no-inline'
import { outlinesIn, regionAt } from '@contract/rules/china/outlines'
import { regionNames } from '@contract/rules/region'

/** A map that didn't come is asked for again the next time. */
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
