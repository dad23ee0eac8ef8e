/** Where a product or a post stands in the lists of its shop, with the codes of the wire. */
export const shelfStates = { off: '0', on: '1', pinned: '2' } as const
export type ShelfState = keyof typeof shelfStates
export type ShelfCode = (typeof shelfStates)[ShelfState]

/** Who may see it, with the codes of the wire; `some` and `others` go by a list of people. */
export const audiences = { everybody: '0', nobody: '1', some: '2', others: '3' } as const
