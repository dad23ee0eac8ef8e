/** How a rule of freight counts, with the codes of the wire. */
export const freightKinds = { byPieces: '1', byWeight: '2' } as const
export type FreightCode = (typeof freightKinds)[keyof typeof freightKinds]
