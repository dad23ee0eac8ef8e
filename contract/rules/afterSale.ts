import type { StepTable } from './steps'

/** What becomes of a buyer's wish to have money back for an item, with the codes of the wire. */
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

/** Only the money, or the goods back for it; with the codes of the wire. */
export const afterSaleKinds = { refund: '1', return: '2' } as const
export type AfterSaleKind = keyof typeof afterSaleKinds

export const afterSaleSteps = {
  reject: { by: ['seller'], from: ['applied'], to: 'rejected' },
  approve: { by: ['seller', 'server'], from: ['applied'], to: 'approved' },
  refund: { by: ['seller', 'server'], from: ['applied', 'posted', 'owed'], to: 'refunded' },
  post: { by: ['buyer'], from: ['approved'], to: 'posted' },
  withdraw: { by: ['buyer', 'server'], from: ['applied', 'approved', 'owed'], to: 'withdrawn' },
  owe: { by: ['server'], from: ['applied', 'posted'], to: 'owed' },
  hide: { by: ['seller'], from: ['rejected', 'refunded', 'withdrawn'] },
} as const satisfies StepTable<AfterSaleState, 'buyer' | 'seller'>

/** Which states a tab of the sellers' lists holds; the place of a tab is its `queryState`. */
export const casesOfQuery: readonly (readonly AfterSaleState[])[] = [
  Object.keys(afterSaleStates) as AfterSaleState[],
  ['applied'],
  ['approved'],
  ['owed', 'posted'],
  ['refunded'],
  ['rejected'],
]

/** Days within which a wish should be answered, the goods be posted, and their receipt be confirmed. */
export const daysToReview = 2
export const daysToPost = 3
export const daysToConfirm = 10

/** When each step was taken, in milliseconds; 0 before. */
export interface CaseTimes {
  createTimestamp: number
  examineTimestamp: number
  deliveryTimestamp: number
}

/** For whoever has the next step; nothing where no deadline runs. */
export function secondsLeftInCase(state: string, times: CaseTimes, now: number) {
  const deadlines: Record<string, [since: number, days: number]> = {
    [afterSaleStates.applied]: [times.createTimestamp, daysToReview],
    [afterSaleStates.approved]: [times.examineTimestamp, daysToPost],
    [afterSaleStates.posted]: [times.deliveryTimestamp, daysToConfirm],
  }
  const [since, days] = deadlines[state] ?? []
  if (since === undefined || days === undefined) return undefined
  return Math.floor(since / 1000) + days * 24 * 3600 - Math.floor(now / 1000)
}
