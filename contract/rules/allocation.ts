import { statesWith, stepIsOpen, type Step } from './steps'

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
export type AllocationCode = (typeof allocationStates)[AllocationState]

const stages: Record<AllocationState, 'offered' | 'agreed' | 'over'> = {
  open: 'offered',
  taken: 'agreed',
  shipped: 'agreed',
  done: 'over',
  cancelled: 'over',
}
/** Two members have agreed on it, and one of them still has something to do. */
export const agreedAllocations = statesWith(stages, 'agreed')
export const runningAllocations = statesWith(stages, 'offered', 'agreed')

/** Who published it and who took it, and of these two who sends the goods and who gets them. */
type Role = 'publisher' | 'taker' | 'sender' | 'receiver'

interface Move extends Step<AllocationState, Role> {
  of?: AllocationKind
  /** Whether the one who gets the goods has said where they live. */
  addressed?: boolean
}

/** All that becomes of a post on the square; a move with several rows is open where one of them is. */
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

/** What decides on the moves of a post. */
export interface AllocationFacts {
  kind: AllocationKind
  state: AllocationState
  publisherId: string
  takerId: string
  addressed: boolean
}

/** Somebody's parts in it; staff ask with their company's id too. */
export function rolesIn({ kind, publisherId, takerId }: AllocationFacts, ids: string[]): Role[] {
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

/** The same as records tell it. */
export interface SentAllocation {
  type: '1' | '2'
  state: '1' | '2' | '3' | '4'
  publisherId: string
  receiverId: string
  receivingId: string
  logisticsCode: string
}
export const factsOf = (sent: SentAllocation): AllocationFacts => ({
  kind: sent.type === '1' ? 'demand' : 'supply',
  state:
    sent.state === '2'
      ? sent.logisticsCode
        ? 'shipped'
        : 'taken'
      : ({ 1: 'open', 3: 'done', 4: 'cancelled' } as const)[sent.state],
  publisherId: sent.publisherId,
  takerId: sent.receiverId,
  addressed: Boolean(sent.receivingId),
})

/** How it stands, in the words for one of the two. */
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
