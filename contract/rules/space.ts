/** Who may enter a space, with the codes of the wire; a guarded one asks a question first. */
export const spaceKinds = { open: '0', private: '1', guarded: '2' } as const
export type SpaceKind = keyof typeof spaceKinds
export type SpaceCode = (typeof spaceKinds)[SpaceKind]

/** Which guests its owner looks at, with the codes of the wire. */
export const guestKinds = { all: '1', barred: '2' } as const

/** In which order its goods stand, and whence they come; with the codes of the wire. */
export const goodsOrders = { newest: '1', oldest: '2' } as const
export const goodsSources = { space: '1', mall: '2' } as const
