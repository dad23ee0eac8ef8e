/*
 * Builds the links that open a place in one of three map apps. The list is made once, when the
 * module loads, for the system of this phone; its entries then turn a place into a link.
 */
import type { OfflineStore } from '@contract/families/userInfoApi'
import { device } from '@/platform/device'

type Place = Pick<OfflineStore, 'name' | 'latitude' | 'longitude'>
/**
 * Encoded because a name such as A&B would otherwise end at the & and begin another parameter.
 */
const title = ({ name }: Place) => encodeURIComponent(name)

/** Links by which the map apps of phones show a place. */
const linksTo = (android: boolean) => [
  {
    name: '腾讯地图',
    link: ({ latitude, longitude }: Place) =>
      `qqmap://map/geocoder?coord=${latitude},${longitude}&referer=xxx`,
  },
  {
    name: '百度地图',
    link(place: Place) {
      const marker = `baidumap://map/marker?location=${place.latitude},${place.longitude}&title=${title(place)}`
      // `coord_type=gcj02` names the coordinate system of the numbers; taken for another system,
      // they would mark a shifted spot.
      return android
        ? `${marker}&coord_type=gcj02&src=andr.baidu.openAPIdemo`
        : `${marker}&content=${title(place)}&src=ios.baidu.openAPIdemo&coord_type=gcj02`
    },
  },
  {
    name: '高德地图',
    link(place: Place) {
      const asker = android
        ? 'androidamap://viewMap?sourceApplication=appname'
        : 'iosamap://viewMap?sourceApplication=applicationName'
      return `${asker}&poiname=${title(place)}&lat=${place.latitude}&lon=${place.longitude}&dev=0`
    },
  },
]
export const mapApps = linksTo(device.system === 'Android')
