/** What the roster of a goods-control map holds, with the codes of the wire; its administrators stand in no list. */
export const entryKinds = { store: '1', person: '2', administrator: '3' } as const
export type EntryKind = keyof typeof entryKinds

/** What somebody may do there, with the codes of the wire; each may do what those before may. */
export const mapRights = { look: '1', edit: '2', rule: '3' } as const
export type MapRight = keyof typeof mapRights
export type MapRightCode = (typeof mapRights)[MapRight]

/** Whether the right with this code is enough. */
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

/** What is wrong with the days for which somebody or a store is let in; "" if nothing. */
export const periodFault = ({ startTime, endTime }: Record<'startTime' | 'endTime', string>) =>
  endTime < startTime ? '结束时间不能早于开始时间' : ''

/** The labels that every company has. */
export const usualLabels = ['代理', '公司']
