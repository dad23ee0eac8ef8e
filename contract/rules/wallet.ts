/** Which way money moved, seen from a wallet; with the codes of the wire, as all here. */
export const movementKinds = { income: '1', expense: '2' } as const
export type MovementKind = keyof typeof movementKinds

/** The money that a partner keeps at a supplier. */
export const aheadKinds = { goodsMoney: '2', agencyFee: '3' } as const
export type AheadKind = keyof typeof aheadKinds

/** The ways to pay in at a shop, and into the own wallet. */
export const rechargeWays = { alipay: '1', wechat: '2', wallet: '4' } as const
export const topUpWays = { alipay: '1', wechat: '2' } as const

/** A payment that was begun waits until the money has come. */
export const payStates = { waiting: '0', paid: '1' } as const

/** The time of which withdrawals are listed. */
export const withdrawalPeriods = { all: '0', month: '1', day: '2' } as const
export type WithdrawalPeriod = keyof typeof withdrawalPeriods

/** The WeChat account to which a withdrawal goes: bound in the app, or known from the mini program. */
export const payeeKinds = { app: '2', miniProgram: '3' } as const

/** The place of the money that a sale has brought. */
export const saleStates = {
  onItsWay: '1',
  inWallet: '2',
  givenBack: '3',
  /** Had before as goods money, or settled outside the app. */
  settled: '4',
  storedValue: '5',
} as const
export type SaleState = keyof typeof saleStates
