import { statesWith, stepIsOpen, wordOf, type Step } from './steps'

/** Goods that a member of a team seeks or offers. */
export const allocationKinds = { demand: '1', supply: '2' } as const
export type AllocationKind = keyof typeof allocationKinds

/** "2" on the wire says both: only the courier tells whether the goods have left. */
export const allocationStates = {
  open: '1',
  taken: '2',
  shipped: '2',
  done: '3',
  cancelled: '4',
} as const
export type AllocationState = keyof typeof allocationStates

/** A post waits for somebody, then the two are busy with their trade, until it comes to an end. */
const stages = {
  open: 'waiting',
  taken: 'running',
  shipped: 'running',
  done: 'done',
  cancelled: 'calledOff',
} as const satisfies Record<AllocationState, string>
type Stage = (typeof stages)[AllocationState]
export const isAllocationIn = (state: AllocationState, ...wanted: Stage[]) =>
  wanted.includes(stages[state])
export const allocationsIn = (...wanted: Stage[]) =>
  statesWith<AllocationState, Stage>(stages, ...wanted)

/** The publisher and the taker of a post; one of them sends the goods, the other gets them. */
type Role = 'publisher' | 'taker' | 'sender' | 'receiver'

interface Move extends Step<AllocationState, Role> {
  of?: AllocationKind
  /** The receiver has said where the goods are to go, or hasn't. */
  addressed?: boolean
}

/** The moves of a post on the square; one with several rows is open where one of them is. */
export const allocationMoves = {
  /** Puts a cancelled one back on the square, too. */
  edit: [{ by: ['publisher'], from: ['open', 'cancelled'], to: 'open' }],
  /** Makes a new one; the done one stays. */
  repeat: [{ by: ['publisher'], from: ['done'] }],
  assign: [{ by: ['publisher'], from: ['open'], to: 'taken' }],
  close: [{ by: ['publisher'], from: ['open'], to: 'cancelled' }],
  cancel: [{ by: ['publisher', 'taker'], from: ['taken'], to: 'cancelled' }],
  giveAddress: [
    { by: ['taker'], from: ['taken'], of: 'supply' },
    { by: ['taker'], from: ['shipped'], of: 'supply', addressed: false },
  ],
  ship: [{ by: ['sender'], from: ['taken'], to: 'shipped' }],
  receive: [
    { by: ['receiver'], from: ['shipped'], to: 'done', of: 'demand' },
    { by: ['receiver'], from: ['taken', 'shipped'], to: 'done', of: 'supply', addressed: true },
  ],
  remove: [
    { by: ['publisher'], from: ['open', 'done', 'cancelled'] },
    { by: ['taker'], from: ['done', 'cancelled'] },
  ],
} as const satisfies Record<string, readonly Move[]>
export type AllocationMove = keyof typeof allocationMoves

export interface AllocationFacts {
  kind: AllocationKind
  state: AllocationState
  publisherId: string
  takerId: string
  addressed: boolean
}

/** Somebody's roles in a trade; staff ask with their company's id too. */
function rolesIn({ kind, publisherId, takerId }: AllocationFacts, ids: string[]): Role[] {
  if (ids.includes(publisherId)) return ['publisher', kind === 'demand' ? 'receiver' : 'sender']
  if (takerId && ids.includes(takerId)) return ['taker', kind === 'demand' ? 'sender' : 'receiver']
  return []
}

/** The step that a move is for somebody now; undefined where it isn't open. */
export const moveFor = (facts: AllocationFacts, ids: string[], name: AllocationMove) =>
  (allocationMoves[name] as readonly Move[]).find(
    (step) =>
      rolesIn(facts, ids).some((role) => stepIsOpen(step, role, facts.state)) &&
      (!step.of || step.of === facts.kind) &&
      (step.addressed === undefined || step.addressed === facts.addressed),
  )

export type AllocationKindCode = (typeof allocationKinds)[AllocationKind]
export type AllocationStateCode = (typeof allocationStates)[AllocationState]

/** The state that a record tells. */
export function allocationStateOf(sent: { state: AllocationStateCode; logisticsCode: string }) {
  const state = wordOf(allocationStates, sent.state)!
  return state === 'taken' && sent.logisticsCode ? 'shipped' : state
}

/** The state of a trade, in the words for one of the two. */
export function allocationLabel(facts: AllocationFacts, ids: string[]) {
  const sends = rolesIn(facts, ids).includes('sender')
  return {
    open: '待接单',
    taken: sends ? '待发货' : '等待对方发货',
    shipped: sends ? '等待对方收货' : '待收货',
    done: '已完成',
    cancelled: '已取消',
  }[facts.state]
}
