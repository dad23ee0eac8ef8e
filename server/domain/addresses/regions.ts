import { areaList } from '@vant/area-data'
import { regionNames } from '@contract/rules/region'

/** The names of a district by its codes. */
export const namesOfRegion = (province: string, city: string, region: string) =>
  regionNames(
    areaList.province_list[province],
    areaList.city_list[city],
    areaList.county_list[region],
  )
