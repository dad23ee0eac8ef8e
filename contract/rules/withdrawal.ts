import { yuan, yuanFixed } from './money'

/** Both in cents. */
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
