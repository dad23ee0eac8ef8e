import { mayOnMap, type MapRight } from '@contract/rules/goodsMap'
import { store } from '@/session/store'

/** What the one who is signed in to the map may do there. */
export const mayHere = (needed: MapRight) => mayOnMap(store.region?.jurisdiction ?? '', needed)

export const rightNames = (jurisdiction: string) => (jurisdiction === '1' ? '仅查看' : '可编辑')
