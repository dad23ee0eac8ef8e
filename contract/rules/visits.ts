/** The sides of a shop that have visitors of their own, with the codes of the wire. */
export const visitedSides = { album: '1', mall: '2' } as const
export type VisitedSide = keyof typeof visitedSides
