/** Where goods stand: a post in its album, a product on the mall front. */
export type ShelfState = 'off' | 'on' | 'top' | 'inSpace'

/** With the codes of the wire and the tables; `inSpace` goods are shown by a space alone. */
export const postStates = {
  off: '0',
  on: '1',
  top: '2',
  inSpace: '3',
} as const satisfies Record<ShelfState, string>
export const productStates = {
  off: '0',
  on: '1',
  top: '2',
  inSpace: '',
} as const satisfies Record<ShelfState, string>

/** Whether people who look at the album, or at the front, find them there. */
const found: Record<ShelfState, boolean> = { off: false, on: true, top: true, inSpace: false }

/** The codes of goods that are shown; posts and products have the same. */
export const shownStates: readonly string[] = (Object.keys(found) as ShelfState[])
  .filter((state) => found[state])
  .map((state) => postStates[state])
export const isShown = ({ state }: { state: string }) => shownStates.includes(state)
