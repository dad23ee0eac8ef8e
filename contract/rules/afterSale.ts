import type { CaseState } from './mallOrder'
import { keysOf, statesWith, stepIsOpen, type StepTable } from './steps'

/** The states of a buyer's wish to have money back for an item, with the codes of the wire. */
export const afterSaleStates = {
  applied: '1',
  rejected: '2',
  /** The goods may come back. */
  approved: '3',
  /** The refund is due, and the seller's wallet doesn't cover it yet. */
  owed: '4',
  refunded: '5',
  withdrawn: '6',
  /** The goods are on their way back. */
  posted: '7',
} as const
export type AfterSaleState = keyof typeof afterSaleStates

/** An open case waits for somebody's next step. */
const isOpen: Record<AfterSaleState, boolean> = {
  applied: true,
  approved: true,
  posted: true,
  owed: true,
  rejected: false,
  refunded: false,
  withdrawn: false,
}
export const openCases = statesWith(isOpen, true)
export const closedCases = statesWith(isOpen, false)

/** How far the money for an item is on its way back, by its latest case. */
export const refundStates: Record<AfterSaleState, CaseState> = {
  applied: 'open',
  approved: 'open',
  posted: 'open',
  owed: 'open',
  rejected: 'none',
  refunded: 'refunded',
  withdrawn: 'withdrawn',
}
/** Whoever was refused may ask again, and whoever took a wish back or was late. */
export const mayAsk = (state: CaseState) => state === 'none' || state === 'withdrawn'

/** The seller's answer to an application, with the codes of the wire. */
export const caseAnswers = { grant: '1', reject: '2' } as const

/** `refund`: the money alone; `return`: the goods go back for it. With the codes of the wire. */
export const afterSaleKinds = { refund: '1', return: '2' } as const
export type AfterSaleKind = keyof typeof afterSaleKinds

export const afterSaleSteps = {
  reject: { by: ['seller', 'server'], from: ['applied'], to: 'rejected' },
  approve: { by: ['seller', 'server'], from: ['applied'], to: 'approved' },
  /** The seller had none when the return was approved. */
  nameAddress: { by: ['seller', 'server'], from: ['approved'] },
  refund: { by: ['server'], from: ['applied', 'approved', 'posted', 'owed'], to: 'refunded' },
  post: { by: ['buyer'], from: ['approved'], to: 'posted' },
  /** No courier brings what was posted: its buyer gives the right number, or sends the goods anew. */
  miss: { by: ['server'], from: ['posted'], to: 'approved' },
  /** The goods are back; the refund follows. */
  receive: { by: ['seller'], from: ['approved', 'posted', 'owed'] },
  /** The buyer has got the money outside the app. */
  settle: { by: ['buyer'], from: ['posted', 'owed'] },
  withdraw: { by: ['buyer', 'server'], from: ['applied', 'approved', 'owed'], to: 'withdrawn' },
  /** Whoever wanted the money gives the account up. */
  forgo: { by: ['server'], from: ['posted', 'owed'], to: 'withdrawn' },
  owe: { by: ['server'], from: ['applied', 'approved', 'posted'], to: 'owed' },
  hide: { by: ['seller'], from: closedCases },
} as const satisfies StepTable<AfterSaleState, 'buyer' | 'seller'>
export type AfterSaleStep = keyof typeof afterSaleSteps

/** For so long after the receipt a buyer is expected to want money back. */
export const daysToClaim = 15

/** The tab of the sellers' lists under which a case stands, by its place. */
const tabs: Record<AfterSaleState, number | undefined> = {
  applied: 1,
  approved: 2,
  owed: 3,
  posted: 3,
  refunded: 4,
  rejected: 5,
  /** Only the first tab has it. */
  withdrawn: undefined,
}

/** The states that a tab holds; the first one has them all. */
export const casesOfQuery = (queryState: number) =>
  queryState === 0 ? keysOf(afterSaleStates) : statesWith(tabs, queryState)

/** When each step was taken, in milliseconds; 0 before. */
export interface CaseTimes {
  createTimestamp: number
  examineTimestamp: number
  deliveryTimestamp: number
}

/** Where a case stands. */
export interface CaseFacts extends CaseTimes {
  state: AfterSaleState
  /** To which the goods go back. */
  allAddress: string
  /** The money comes back outside the app, as it was paid. */
  offline: boolean
  silence: Silence
}

/** The goods may come back as soon as their seller says where to. */
export const lacksAddress = ({ state, allAddress }: Pick<CaseFacts, 'state' | 'allAddress'>) =>
  state === 'approved' && !allAddress

/** What keeps people from a step though the state has it, in words for them. */
const obstacles: Partial<Record<AfterSaleStep, (one: CaseFacts) => string | false>> = {
  withdraw: ({ state, deliveryTimestamp }) =>
    state === 'owed' && deliveryTimestamp > 0 && '买家已寄回商品',
  receive: ({ state, deliveryTimestamp, offline }) =>
    (!deliveryTimestamp && '该申请已通过，等待买家寄回商品') ||
    (state === 'owed' && !offline && '该申请等待商家退款'),
  settle: ({ offline }) => !offline && '退款将自动退回',
  post: (one) => lacksAddress(one) && '商家还没有提供退货地址',
  nameAddress: (one) => !lacksAddress(one) && '退货地址已提供',
}
export const obstacleTo = (name: AfterSaleStep, one: CaseFacts) => obstacles[name]?.(one) || ''

export const caseStepIsOpen = (name: AfterSaleStep, by: string, one: CaseFacts) =>
  stepIsOpen(afterSaleSteps[name], by, one.state) && !obstacleTo(name, one)

interface Deadline {
  since: keyof CaseTimes
  days: number
}

/** How long a case waits for the next step, and since when; without a deadline it waits for ever. */
export const caseDeadlines: Record<AfterSaleState, Deadline | undefined> = {
  applied: { since: 'createTimestamp', days: 2 },
  approved: { since: 'examineTimestamp', days: 3 },
  posted: { since: 'deliveryTimestamp', days: 10 },
  owed: undefined,
  refunded: undefined,
  rejected: undefined,
  withdrawn: undefined,
}

/** The time of a seller to say where the goods go; the buyer's begins then. */
export const addressDeadline: Deadline = { since: 'examineTimestamp', days: 2 }

/** For whoever has the next step; nothing where no deadline runs. */
export function secondsLeftInCase(one: CaseFacts, now: number) {
  const deadline = lacksAddress(one) ? addressDeadline : caseDeadlines[one.state]
  if (!deadline) return undefined
  const since = Math.floor(one[deadline.since] / 1000)
  return since + deadline.days * 24 * 3600 - Math.floor(now / 1000)
}

/**
 * What the silence of a seller means about a wish. `holds`: yes, and its money is kept from the wish on.
 * `grants`: yes, and it is kept once the goods are on their way. `refuses`: no.
 */
export type Silence = 'holds' | 'grants' | 'refuses'

interface FormerCase {
  state: AfterSaleState
  examineTime: Date | null
  endTime: Date | null
}

const lasts = (days: number, since: Date, now: Date) => +now - +since <= days * 24 * 3600_000

/** A return was granted, and its buyer sent nothing in time. */
const ranOut = ({ state, examineTime, endTime }: FormerCase) =>
  state === 'withdrawn' &&
  !!examineTime &&
  !!endTime &&
  !lasts(caseDeadlines.approved!.days, examineTime, endTime)

/** `former` are the wishes for an item since its receipt, the latest last; before it silence always means yes. */
export function silenceAbout(
  kind: AfterSaleKind,
  receivingTime: Date | null,
  former: FormerCase[],
  now: Date,
): Silence {
  if (!receivingTime) return 'holds'
  const last = former.at(-1)
  // The goods may be there already, and are paid once they are.
  if (last && ranOut(last) && kind === 'return' && lasts(daysToClaim, last.endTime!, now))
    return 'grants'
  const isRefused = former.some(({ state }) => state === 'rejected')
  return isRefused || !lasts(daysToClaim, receivingTime, now) ? 'refuses' : 'holds'
}
