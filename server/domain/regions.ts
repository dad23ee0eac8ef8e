import { areaList } from '@vant/area-data'

/**
 * The names of a district, from the province down, by its codes. Cities that are a province and the
 * bookkeeping names between a province and its own counties are left out.
 */
export function regionNames(province: string, city: string, region: string) {
  const first = areaList.province_list[province]
  const second = areaList.city_list[city]
  const third = areaList.county_list[region]
  const shown = second === first || /^(省|自治区)?(直辖|县$)/.test(second ?? '') ? '' : second
  return [first, shown, third].filter((name): name is string => !!name)
}
