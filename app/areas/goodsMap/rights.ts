import { mapRights, mayOnMap, type MapRight } from '@contract/rules/goodsMap'
import { store } from '@/session/store'

/** The rights of the one who is signed in to the map. */
export const mayHere = (needed: MapRight) => mayOnMap(store.region?.jurisdiction ?? '', needed)

export const rightNames = (jurisdiction: string) =>
  jurisdiction === mapRights.look ? '仅查看' : '可编辑'
