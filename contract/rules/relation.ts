/** The people whom somebody follows, and those who follow them, with the codes of the wire and the tables. */
export const relationKinds = { follows: '1', fans: '2' } as const
export type RelationKind = keyof typeof relationKinds
export type RelationCode = (typeof relationKinds)[RelationKind]

export const relationOf = (code: RelationCode): RelationKind =>
  code === relationKinds.fans ? 'fans' : 'follows'
