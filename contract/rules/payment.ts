import { statesWith, type StepTable } from './steps'

export type PaymentState = 'waiting' | 'paid' | 'cancelled'

/** Until a payment by Alipay or WeChat is made it can be taken up again. */
export const paymentSteps = {
  book: { by: ['server'], from: ['waiting', 'cancelled'], to: 'paid' },
  cancel: { by: ['server'], from: ['waiting'], to: 'cancelled' },
} as const satisfies StepTable<PaymentState>

/**
 * A refund is a wish that the provider grants: "waiting" until it knows of it, "sent" while the money is
 * on its way. One that it refused waits for the operator, who tries it anew or gives the money back by
 * hand.
 */
export type PaymentRefundState = 'waiting' | 'sent' | 'done' | 'failed' | 'triedAnew' | 'byHand'

/** The states in which the payer's money is still to come. */
export const openRefunds = ['waiting', 'sent', 'failed'] as const satisfies PaymentRefundState[]

/** A payer's money: still to "come", "back" as it was paid, or given back "byHand". */
export type WayBack = 'comes' | 'back' | 'byHand'

/** What was paid ahead comes into the wallet, where its shop takes none any more; a bonus on top ends. */
export type AheadBack = 'inWallet' | 'withoutBonus'

/** Where money is that was taken from one and is meant for another. */
export type MoneyPlace = 'onItsWay' | 'arrived' | 'givenBack'

/**
 * Where a share of a payment is in each of its states: "held" until the buyer has the goods, then
 * "released" to the wallet; "had" by the supplier before, because it was paid in ahead or is settled
 * between the parties; "takenBack" with a refund; "settled" with one where it was paid ahead and the shop
 * takes none any more.
 */
const sharePlaces = {
  held: 'onItsWay',
  released: 'arrived',
  had: 'arrived',
  takenBack: 'givenBack',
  settled: 'givenBack',
} as const satisfies Record<string, MoneyPlace>
export type ShareState = keyof typeof sharePlaces

export const arrivedShares = statesWith(sharePlaces, 'arrived')
export const returnedShares = statesWith(sharePlaces, 'givenBack')
/** The shares of what is still paid for. */
export const standingShares = statesWith(sharePlaces, 'onItsWay', 'arrived')

export const isStanding = ({ state }: { state: ShareState }) => standingShares.includes(state)
