import { statesIn } from './orderStages'
import { keysOf, statesWith, type StepTable } from './steps'

/** The states of an order and of each parcel in it, with the codes of the wire. */
export const mallStates = {
  unpaid: '1',
  paid: '2',
  shipped: '3',
  done: '5',
  /** Taken back by the buyer. */
  cancelled: '6',
  /** The seller did it, nobody paid in time, or all was paid back. */
  closed: '7',
} as const
export type MallState = keyof typeof mallStates

/** The part of the caller in an order, with the codes of the wire. */
export const orderRoles = { none: 0, seller: 1, buyer: 2, distributor: 3 } as const
export type OrderRole = Exclude<keyof typeof orderRoles, 'none'>

const unsent = statesIn(mallStates, 'unsent')

/** Every legal step of a parcel. */
export const mallSteps = {
  pay: { by: ['buyer'], from: ['unpaid'], to: 'paid', offline: false },
  collect: { by: ['seller'], from: ['unpaid'], to: 'paid', offline: true },
  cancel: { by: ['buyer'], from: ['unpaid'], to: 'cancelled' },
  expire: { by: ['server'], from: ['unpaid'], to: 'closed' },
  close: { by: ['seller'], from: ['unpaid', ...unsent], to: 'closed' },
  /** The buyer has paid the seller outside the app, and got nothing yet. */
  callOff: { by: ['buyer', 'server'], from: unsent, to: 'closed', offline: true },
  ship: { by: ['seller'], from: ['paid'], to: 'shipped' },
  receive: { by: ['buyer', 'server'], from: ['shipped'], to: 'done' },
  /** Its courier won't bring it: it is to be sent again, or paid back. */
  fail: { by: ['server'], from: ['shipped'], to: 'paid' },
  /** Its courier brings it after all. */
  travelOn: { by: ['server'], from: ['paid'], to: 'shipped' },
  prepare: { by: ['buyer'], from: ['unpaid'] },
  changePrice: { by: ['seller'], from: ['unpaid'] },
  askAddress: { by: ['buyer'], from: unsent },
  answerAddress: { by: ['seller'], from: unsent },
  correctParcel: { by: ['seller'], from: statesIn(mallStates, 'travelling', 'received') },
  hide: {
    by: ['buyer', 'seller', 'distributor'],
    from: statesIn(mallStates, 'received', 'calledOff'),
  },
} as const satisfies StepTable<MallState, OrderRole>

export type MallStep = keyof typeof mallSteps

/** The ways to pay an order, with the codes of the wire. */
export const paymentCodes = {
  alipay: '1',
  wechat: '2',
  miniProgram: '3',
  wallet: '4',
  parties: '5',
  goodsMoney: '8',
  storedValue: '9',
} as const
export type PaymentMethod = keyof typeof paymentCodes

/** The shop's own goods, or those of suppliers that a partner sold; with the codes of the wire. */
export const orderKinds = { own: '1', distributed: '2' } as const
export type OrderKind = keyof typeof orderKinds

/** The tab of the lists under which an order stands, by its `queryStatus`. */
const tabs: Record<MallState, number> = {
  unpaid: 1,
  paid: 2,
  shipped: 3,
  done: 5,
  cancelled: 6,
  closed: 6,
}

/** The states that a tab holds; the first one has them all. */
export const statesOfQuery = (queryStatus: number) =>
  queryStatus === 0 ? keysOf(mallStates) : statesWith(tabs, queryStatus)

/** An order that is to be paid in the app closes an hour after it was made. */
export const secondsToPay = 3600

export const secondsLeftToPay = (createdAt: number, now: number) =>
  Math.floor(createdAt / 1000) + secondsToPay - Math.floor(now / 1000)

/** The state of an item's refund between buyer and seller, with the codes of the wire. */
export const caseStates = { none: '1', open: '2', refunded: '3', withdrawn: '4' } as const
export type CaseState = keyof typeof caseStates
