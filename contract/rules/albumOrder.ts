import { isIn, statesIn, type OrderState } from './orderStages'
import { keysOf, statesWith, type StepTable } from './steps'

/** The states of an order of album posts, with the codes of the wire. */
export const albumStates = {
  unpaid: '1',
  paid: '2',
  shipped: '3',
  /** Set aside by its seller. */
  suspended: '4',
  done: '5',
  closed: '6',
  refunded: '7',
} as const
export type AlbumState = keyof typeof albumStates
export type AlbumOrderStatus = (typeof albumStates)[AlbumState]

const unsent = statesIn(albumStates, 'unsent')

/** Closing an order that is over takes it out of the way of whoever does it, and moves no money. */
export const albumSteps = {
  pay: { by: ['buyer'], from: ['unpaid'], to: 'paid' },
  collect: { by: ['seller'], from: ['unpaid'], to: 'paid' },
  /** The money comes after the goods were handed over. */
  payAfterwards: { by: ['server'], from: ['unpaid'], to: 'shipped' },
  suspend: { by: ['seller'], from: ['unpaid'], to: 'suspended' },
  recover: { by: ['seller'], from: ['suspended'], to: 'unpaid' },
  refund: { by: ['seller', 'server'], from: unsent, to: 'refunded' },
  ship: { by: ['seller'], from: ['paid'], to: 'shipped' },
  receive: { by: ['buyer', 'server'], from: ['shipped'], to: 'done' },
  /** Its buyer came for it. */
  fetch: { by: ['server'], from: unsent, to: 'done' },
  fail: { by: ['server'], from: ['shipped'], to: 'paid' },
  travelOn: { by: ['server'], from: ['paid'], to: 'shipped' },
  closeBySeller: { by: ['seller'], from: ['unpaid', 'refunded'], to: 'closed' },
  /** The buyer has ordered and paid outside the app, and got nothing yet. */
  callOff: { by: ['buyer', 'server'], from: unsent, to: 'closed', offline: true },
  closeByBuyer: { by: ['buyer'], from: statesIn(albumStates, 'unpaid'), to: 'closed' },
  /** The buyer's own list has it among the closed ones from then on; for its seller it stays what it is. */
  putAway: { by: ['buyer'], from: statesIn(albumStates, 'received', 'calledOff') },
  expire: { by: ['server'], from: ['unpaid'], to: 'closed' },
  prepare: { by: ['buyer', 'seller'], from: ['unpaid'] },
  changePrice: { by: ['seller'], from: ['unpaid'] },
  changeAddress: { by: ['seller'], from: ['unpaid', ...unsent] },
  correctParcel: { by: ['seller'], from: statesIn(albumStates, 'travelling') },
  hide: { by: ['seller'], from: ['done', 'closed'] },
  clearAway: { by: ['seller'], from: ['shipped', 'refunded', 'closed'] },
} as const satisfies StepTable<AlbumState, 'buyer' | 'seller'>

/**
 * The goods have left and nobody has paid: only their seller ends such an order, and says whether they
 * came back.
 */
export const isOwed = (state: OrderState | undefined, deliveryTime: string | Date | null) =>
  !!state && !!deliveryTime && isIn(state, 'unpaid')

/** The tab of the lists under which an order stands, by its place; the buyer's has no last one. */
const tabs: Record<AlbumState, number> = {
  unpaid: 1,
  paid: 2,
  shipped: 3,
  suspended: 4,
  refunded: 4,
  done: 5,
  closed: 6,
}

/** The states that a tab holds; the first one has them all. */
export const albumStatesOfTab = (tab: number) =>
  tab === 0 ? keysOf(albumStates) : statesWith(tabs, tab)

/** What a seller takes off the list: some orders, or all of some days that were sent or ended. */
export const clearings = { named: '1', ofDays: '2' } as const

/** The tabs whose orders can be exported, by the number of the choice. */
export const exportedTabs = [0, 2, 3, 4, 5]

/** The ways to pay an album order; `wallet` stands for whatever else there is. */
export const albumPayments = {
  parties: '0',
  alipay: '1',
  wechat: '2',
  miniProgram: '3',
  wallet: '4',
} as const
export type AlbumPayment = keyof typeof albumPayments

/** The orders that are exported, with the codes of the wire. */
export const orderSides = { sold: '1', bought: '2' } as const
export type OrderSide = keyof typeof orderSides

/** An order is written by its buyer, or by its seller as a bill; with the codes of the wire. */
export const orderWriters = { buyer: 1, seller: 2 } as const

/** How the goods of a bill travel, with the codes of the wire. */
export const deliveryMethods = { courier: '1', haulier: '2', pickup: '3' } as const
export type DeliveryMethod = keyof typeof deliveryMethods
