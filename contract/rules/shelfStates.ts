/** Where a product or a post stands in the lists of its shop, with the codes of the wire. */
export const shelfStates = { off: '0', on: '1', pinned: '2' } as const
export type ShelfState = keyof typeof shelfStates
export type ShelfCode = (typeof shelfStates)[ShelfState]
