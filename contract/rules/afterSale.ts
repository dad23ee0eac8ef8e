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

/** `refund`: the money alone; `return`: the goods go back for it. With the codes of the wire. */
export const afterSaleKinds = { refund: '1', return: '2' } as const
export type AfterSaleKind = keyof typeof afterSaleKinds

export const afterSaleSteps = {
  reject: { by: ['seller'], from: ['applied'], to: 'rejected' },
  approve: { by: ['seller', 'server'], from: ['applied'], to: 'approved' },
  refund: { by: ['server'], from: ['applied', 'posted', 'owed'], to: 'refunded' },
  post: { by: ['buyer'], from: ['approved'], to: 'posted' },
  /** The goods are back; the refund follows. */
  receive: { by: ['seller'], from: ['posted'] },
  withdraw: { by: ['buyer', 'server'], from: ['applied', 'approved', 'owed'], to: 'withdrawn' },
  owe: { by: ['server'], from: ['applied', 'posted'], to: 'owed' },
  hide: { by: ['seller'], from: closedCases },
} as const satisfies StepTable<AfterSaleState, 'buyer' | 'seller'>
export type AfterSaleStep = keyof typeof afterSaleSteps

/** Whether somebody can take a step in a case. Who has sent the goods back can't call it off any more. */
export const caseStepIsOpen = (
  name: AfterSaleStep,
  by: string,
  { state, deliveryTimestamp }: { state: AfterSaleState } & Pick<CaseTimes, 'deliveryTimestamp'>,
) => stepIsOpen(afterSaleSteps[name], by, state) && !(name === 'withdraw' && deliveryTimestamp)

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

/** How long a case waits for the next step, and since when; without a deadline it waits for ever. */
export const caseDeadlines: Record<
  AfterSaleState,
  { since: keyof CaseTimes; days: number } | undefined
> = {
  applied: { since: 'createTimestamp', days: 2 },
  approved: { since: 'examineTimestamp', days: 3 },
  posted: { since: 'deliveryTimestamp', days: 10 },
  owed: undefined,
  refunded: undefined,
  rejected: undefined,
  withdrawn: undefined,
}

/** For whoever has the next step; nothing where no deadline runs. */
export function secondsLeftInCase(state: AfterSaleState, times: CaseTimes, now: number) {
  const deadline = caseDeadlines[state]
  if (!deadline) return undefined
  const since = Math.floor(times[deadline.since] / 1000)
  return since + deadline.days * 24 * 3600 - Math.floor(now / 1000)
}
