import { areaList } from '@vant/area-data'
import { regionNames } from '@contract/rules/region'

/** The names of a district by its codes. */
export const namesOfRegion = (province: string, city: string, region: string) =>
  regionNames(
    areaList.province_list[province],
    areaList.city_list[city],
    areaList.county_list[region],
  )

const shortName = (name: string) =>
  name.replace(/(壮族|回族|维吾尔)?自治区$|特别行政区$|[省市]$/, '')

/** The names of the provinces as people say them, by their codes. */
export const provinceNames = new Map(
  Object.entries(areaList.province_list).map(([id, name]) => [id, shortName(name)]),
)

interface Place {
  /** "" where several provinces have a place of that name. */
  province: string
  /** "杭州" for 杭州市. */
  isShort: boolean
}

/** Provinces, cities and counties by the names with which addresses begin. */
const places = new Map<string, Place>()
for (const [id, name] of [
  ...Object.entries(areaList.city_list),
  ...Object.entries(areaList.county_list).filter(([, county]) => /..[市县]$/.test(county)),
]) {
  const province = `${id.slice(0, 2)}0000`
  for (const called of new Set([name, shortName(name)])) {
    const known = places.get(called)
    const isElsewhere = known && known.province !== province
    places.set(called, { province: isElsewhere ? '' : province, isShort: called !== name })
  }
}
for (const [province, name] of Object.entries(areaList.province_list))
  for (const called of [name, shortName(name)])
    places.set(called, { province, isShort: called !== name })

const longest = Math.max(...[...places.keys()].map(({ length }) => length))
/**
 * What a short name is only a part of: 中山路 and 中山公园 are in every town, and 朝阳区 isn't in 朝阳. But
 * 成都东大街 is a street of 成都.
 */
const goesOn = /^([东南西北中一二三四]{0,2}([区县镇乡村路街]|大道)|大街|广场|公园)/

/** The longest of these names with which an address begins. */
function nameAt(address: string, names: string[]) {
  const isThere = (called: string, name: string) =>
    address.startsWith(called) && (called === name || !goesOn.test(address.slice(called.length)))
  return names
    .flatMap((name) => [name, shortName(name)].filter((called) => isThere(called, name)))
    .reduce((one, other) => (other.length > one.length ? other : one), '')
}

/** What stands in a typed address behind the names of its province, city and district. */
export const streetIn = (text: string) =>
  [areaList.province_list, areaList.city_list, areaList.county_list].reduce(
    (rest, list) => rest.slice(nameAt(rest, Object.values(list)).length).trimStart(),
    text.trim(),
  )

/** The province in which an address lies, by the place with which it begins. */
export function provinceAt(text: string) {
  const address = text.trim()
  for (let length = longest; length > 1; length--) {
    const place = places.get(address.slice(0, length))
    if (place && !(place.isShort && goesOn.test(address.slice(length))))
      return place.province || undefined
  }
  return undefined
}
