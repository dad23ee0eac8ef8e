import type { StepTable } from './steps'

/** What becomes of an order of album posts, with the codes of the wire. */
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

/** Closing an order that is over takes it out of the way and moves no money. */
export const albumSteps = {
  pay: { by: ['buyer'], from: ['unpaid'], to: 'paid' },
  collect: { by: ['seller'], from: ['unpaid'], to: 'paid' },
  suspend: { by: ['seller'], from: ['unpaid'], to: 'suspended' },
  recover: { by: ['seller'], from: ['suspended'], to: 'unpaid' },
  refund: { by: ['seller', 'server'], from: ['paid'], to: 'refunded' },
  ship: { by: ['seller'], from: ['paid'], to: 'shipped' },
  receive: { by: ['buyer', 'server'], from: ['shipped'], to: 'done' },
  closeBySeller: { by: ['seller'], from: ['unpaid', 'refunded'], to: 'closed' },
  closeByBuyer: {
    by: ['buyer'],
    from: ['unpaid', 'suspended', 'done', 'refunded', 'closed'],
    to: 'closed',
  },
  expire: { by: ['server'], from: ['unpaid'], to: 'closed' },
  prepare: { by: ['buyer', 'seller'], from: ['unpaid'] },
  changePrice: { by: ['seller'], from: ['unpaid'] },
  changeAddress: { by: ['seller'], from: ['unpaid', 'paid'] },
  correctParcel: { by: ['seller'], from: ['shipped'] },
  hide: { by: ['seller'], from: ['done', 'closed'] },
  clearAway: { by: ['seller'], from: ['shipped', 'refunded', 'closed'] },
} as const satisfies StepTable<AlbumState, 'buyer' | 'seller'>

/**
 * The goods have left and nobody has paid: only their seller ends such an order, and says whether they
 * came back.
 */
export const isOwed = (state: string | undefined, deliveryTime: string | Date | null) =>
  !!deliveryTime && (state === 'unpaid' || state === 'suspended')

/** What the tabs of its lists hold, in their order; the buyer's has no last one. */
export const albumTabs: readonly (readonly AlbumState[])[] = [
  Object.keys(albumStates) as AlbumState[],
  ['unpaid'],
  ['paid'],
  ['shipped'],
  ['suspended', 'refunded'],
  ['done'],
  ['closed'],
]

/** The same for what can be exported. */
export const albumExports = [0, 2, 3, 4, 5].map((tab) => albumTabs[tab]!)

/** How an album order is paid; 4 stands for whatever else there is. */
export const albumPayments = {
  parties: '0',
  alipay: '1',
  wechat: '2',
  miniProgram: '3',
  wallet: '4',
} as const
