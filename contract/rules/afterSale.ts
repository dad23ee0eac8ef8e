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
  approve: { by: ['seller'], from: ['applied'], to: 'approved' },
  refund: { by: ['seller', 'server'], from: ['applied', 'posted', 'owed'], to: 'refunded' },
  post: { by: ['buyer'], from: ['approved'], to: 'posted' },
  withdraw: { by: ['buyer', 'server'], from: ['applied', 'approved', 'owed'], to: 'withdrawn' },
  owe: { by: ['server'], from: ['posted'], to: 'owed' },
} as const satisfies StepTable<AfterSaleState, 'buyer' | 'seller'>

/** Days within which the goods must be posted, and their receipt be confirmed. */
export const daysToPost = 3
export const daysToConfirm = 10
