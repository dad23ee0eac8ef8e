/** The entries of a goods-control map's roster, with the codes of the wire; administrators stand in no list. */
export const entryKinds = { store: '1', person: '2', administrator: '3' } as const
export type EntryKind = keyof typeof entryKinds

/** Somebody or a store in the roster can be stopped for a time; with the codes of the wire. */
export const entryStates = { open: '1', stopped: '2' } as const

/** The rights of somebody there, with the codes of the wire; each may do what those before may. */
export const mapRights = { look: '1', edit: '2', rule: '3' } as const
export type MapRight = keyof typeof mapRights
export type MapRightCode = (typeof mapRights)[MapRight]

export const mayOnMap = (jurisdiction: string, needed: MapRight) =>
  Number(jurisdiction) >= Number(mapRights[needed])

/** The ranks of dealers, with the colours of their circles. */
export const rankColours = {
  A: '#FFAA00',
  B: '#547E7E',
  C: '#F66606',
  D: '#FF2D34',
  E: '#ff2db7',
  F: '#29b3b7',
} as const
export type RankLetter = keyof typeof rankColours
export const rankLetters = Object.keys(rankColours) as RankLetter[]

/** The fault of the days for which somebody or a store is let in; "" for none. */
export const periodFault = ({ startTime, endTime }: Record<'startTime' | 'endTime', string>) =>
  endTime < startTime ? '结束时间不能早于开始时间' : ''

/** The labels that every company has. */
export const usualLabels = ['代理', '公司']
