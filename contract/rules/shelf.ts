import { shelfStates, type ShelfCode, type ShelfState } from './shelfStates'
import { statesWith } from './steps'

// They stand apart for the mall home, whose start code has nothing else of this.
export { shelfStates, type ShelfCode, type ShelfState }

/** Whether those who look at a shop find it there. */
const shown: Record<ShelfState, boolean> = { off: false, on: true, pinned: true }
export const shownCodes: readonly ShelfCode[] = statesWith(shown, true).map(
  (state) => shelfStates[state],
)
export const isShown = ({ state }: { state: string }) => shownCodes.some((code) => code === state)

/** The codes in the tables of what left these lists, and stands in spaces alone. */
export const inSpacesAlone = { post: '3', product: '' } as const

/** Who may see it, with the codes of the wire; `some` and `others` go by a list of people. */
export const audiences = { everybody: '0', nobody: '1', some: '2', others: '3' } as const
export type Audience = keyof typeof audiences

/** Whether it goes by a list of people. */
export const namesPeople: Record<Audience, boolean> = {
  everybody: false,
  nobody: false,
  some: true,
  others: true,
}
