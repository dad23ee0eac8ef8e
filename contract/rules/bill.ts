import { yuan } from './money'
import { sumText } from './sumText'

/** The codes of the wire for what bills, payments and transfer orders say of themselves. */
export const yesNoCodes = { no: '0', yes: '1' } as const
/** A locked bill changes no more. */
export const billLocks = { open: '0', locked: '1' } as const
/** A payment that is settled in full changes no more. */
export const revenueStates = { open: '0', settled: '1' } as const
/** Goods of a transfer order are in stock once they were received. */
export const transferStates = { sent: '0', received: '1' } as const

/** Payments that a back office has still to do something about. */
export const revenueFilters = { unexamined: '0', unsettled: '1', partlySettled: '2' } as const
export type RevenueFilter = keyof typeof revenueFilters

/** Buyers take such goods along: there is no courier. */
export const pickup = '自提'
/** The courier has the freight from whoever receives the goods. */
const freightOnArrival = '到付'
/** The seller charges no freight for these ways, unless one is typed. */
export const hasNoFreight = (method: string) => [pickup, freightOnArrival].includes(method)

/** Said where somebody was shown another sum than would be saved. */
export const otherTotal = (cents: number) =>
  `价格或运费已变化，总金额现为${sumText(yuan(cents))}，请核对后再次保存`

/** By this id all warehouses together are named. */
export const everywhere = '50'
