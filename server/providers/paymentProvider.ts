import { noteRefusal } from './health'

/** Where the payer is: in WeChat's own browser, in another one on a phone, or at a computer. */
export type Place = 'wechat' | 'phone' | 'desktop'

export interface Wish {
  /** Our number of the payment, of digits alone. */
  id: string
  cents: number
  /** The words for the payer; short, and without / = and &. */
  subject: string
  /** Nobody can pay later; a minute ahead at least. */
  until: Date
  place: Place
  /** The payer's whole address in the net. */
  from: string
  /** The payer as our own WeChat account knows them; only WeChat's browser needs it. */
  openId: string
  /** Where the payer comes back to. */
  back: string
}

/** How the payer goes on: to an address, by a code to scan, or with these fields for WeChat's bridge. */
export type Start = { go: string } | { scan: string } | { bridge: Record<string, string> }

/** `closed`: no money is there, and none can come any more. */
export type Found =
  | { id: string; state: 'waiting' | 'closed' }
  | { id: string; state: 'paid'; cents: number; transactionId: string }

/** A payment, or a part of it, on its way back. */
export interface Refund {
  id: string
  paymentId: string
  cents: number
  /** Of the whole payment. */
  total: number
}

/**
 * `waiting`: nothing has moved, send it again later; `sent`: ask for it; `failed`: it won't come by
 * itself. `trouble` is in the provider's own words, for the operator.
 */
export interface Refunded {
  state: 'waiting' | 'sent' | 'done' | 'failed'
  trouble?: string
}

/** A payment of a day, or a refund, as the provider's books have it. */
export interface BillLine {
  paymentId: string
  /** Nothing for a payment. */
  refundId: string
  cents: number
}

/** A provider's own message: how a payment stands, or that a refund is worth asking for. */
export type Notice = { payment: Found } | { refundId: string } | undefined

/**
 * A provider of payments. What it refuses is `Declined`; after any other error nobody knows what has
 * happened. Everything may be asked again under the same number, and is done once.
 */
export interface PaymentProvider {
  start(wish: Wish): Promise<Start>
  /** Nothing where the provider doesn't know the number: it may still be paid until its end. */
  find(id: string): Promise<Found | undefined>
  /** The payment may have been made before, and Alipay's page can outlive this: so ask for it later, too. */
  close(id: string): Promise<void>
  refund(refund: Refund): Promise<Refunded>
  /** Nothing where the refund never arrived, or isn't through: send it again. */
  findRefund(refund: Refund): Promise<Refunded | undefined>
  /** A day like "2027-01-31" is ready at 10 on the next one. */
  bill(day: string): Promise<BillLine[]>
  /** Throws where the notice isn't the provider's own word, or isn't for us. */
  read(headers: Headers, body: string): Notice
  /** The answer after which a notice doesn't come again. */
  heard(): Response
}

/**
 * `unknown`: there is no such number; `used`: the number has been paid or closed, and `find` says which;
 * `empty`: the merchant's account is; `setting`: one of ours is wrong.
 */
export type Reason = 'unknown' | 'used' | 'empty' | 'setting' | 'other'

/** The provider said no. */
export class Declined extends Error {
  constructor(
    readonly reason: Reason,
    message: string,
  ) {
    super(message)
  }
}

/** Throws a provider's no. One that isn't expected is kept for the operator. */
export function decline(service: string, reason: Reason, message: string): never {
  const isExpected = reason === 'unknown' || reason === 'used'
  throw new Declined(reason, isExpected ? message : noteRefusal(service, message))
}

/** For calls whose aim is reached, or whose question is answered, by such a no. */
export const unless =
  (...reasons: Reason[]) =>
  (error: unknown) => {
    if (error instanceof Declined && reasons.includes(error.reason)) return undefined
    throw error
  }

/** An account can be filled and a setting mended; any other no needs a decision. */
export function refusedRefund(error: unknown): Refunded {
  if (!(error instanceof Declined)) throw error
  const passes = error.reason === 'empty' || error.reason === 'setting'
  return { state: passes ? 'waiting' : 'failed', trouble: error.message }
}
