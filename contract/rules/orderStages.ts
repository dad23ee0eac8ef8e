import type { AlbumState } from './albumOrder'
import type { MallState } from './mallOrder'
import { keysOf } from './steps'

export type OrderState = MallState | AlbumState
export type OrderStage = 'unpaid' | 'unsent' | 'travelling' | 'received' | 'calledOff'

/**
 * The stage that an order of the mall or of an album has reached in each of its states. The order of
 * the rows counts: the first state here that one of its parcels has is the state of an order.
 */
export const orderStages: Record<OrderState, OrderStage> = {
  unpaid: 'unpaid',
  suspended: 'unpaid',
  shipped: 'travelling',
  /** The money is there, and the goods are still with their seller. */
  paid: 'unsent',
  done: 'received',
  refunded: 'calledOff',
  cancelled: 'calledOff',
  closed: 'calledOff',
}

export const orderStates = keysOf(orderStages)

export const isIn = (state: OrderState, ...stages: OrderStage[]) =>
  stages.includes(orderStages[state])

/** Nothing is left to be done. */
export const isOver = (state: OrderState) => isIn(state, 'received', 'calledOff')

/** The states of the mall, of albums, or of both that stand in some stages. */
export const statesIn = <State extends OrderState>(
  states: Readonly<Record<State, unknown>>,
  ...stages: OrderStage[]
) => keysOf(states).filter((state) => isIn(state, ...stages))
