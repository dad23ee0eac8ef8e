import { yuan, yuanFixed } from './money'
import type { MoneyPlace } from './payment'
import { statesWith, type StepTable } from './steps'

/** With the codes of the wire. */
export const withdrawalStates = { applied: '1', begun: '2', refused: '3', paidOut: '4' } as const
export type WithdrawalState = keyof typeof withdrawalStates

/** Where the money of a withdrawal is, on its way from the wallet to WeChat. */
export const withdrawalPlaces: Record<WithdrawalState, MoneyPlace> = {
  applied: 'onItsWay',
  begun: 'onItsWay',
  refused: 'givenBack',
  paidOut: 'arrived',
}
export const openWithdrawals = statesWith(withdrawalPlaces, 'onItsWay')
/** The withdrawals whose money is missing in the wallet. */
export const takenWithdrawals = statesWith(withdrawalPlaces, 'onItsWay', 'arrived')

export const withdrawalSteps = {
  begin: { by: ['server'], from: ['applied'], to: 'begun' },
  payOut: { by: ['server'], from: ['begun'], to: 'paidOut' },
  refuse: { by: ['server'], from: openWithdrawals, to: 'refused' },
} as const satisfies StepTable<WithdrawalState>
export type WithdrawalStep = keyof typeof withdrawalSteps

/** Amounts in cents. */
export const leastWithdrawal = 100
const leastFee = 10

/** 0.8 %, rounded half up to the cent, at least 0.1 yuan. */
export const withdrawalFee = (cents: number) =>
  Math.max(leastFee, Math.floor((cents * 8 + 500) / 1000))

/** The floor is written "0.1", every other fee with two decimals. */
export const withdrawalFeeText = (cents: number) => {
  const fee = withdrawalFee(cents)
  return fee === leastFee ? yuan(fee) : yuanFixed(fee)
}
