/** The envelope of every reply. Lists come in `data.list`. */
export interface ApiResponse<A = unknown> {
  code: string
  msg: string
  data: A
}

export const replyCodes = {
  done: '0000000',
  signedOut: '0000005',
  signedInElsewhere: '0000021',
  refused: '0000001',
  /** Somebody else has saved the same record meanwhile; its editor says what has changed. */
  overtaken: '0000009',
  /** The message is a question: whoever means it sends the same again, confirmed. */
  asks: '0000010',
} as const

/** Facts that a refusal may carry beside its message. */
export interface RefusalData {
  /** The caller's own unpaid order that stands in the way. */
  unpaidOrderId?: string
  /** The caller's shop has set no threshold fee for its partners yet. */
  needsPartnerFee?: true
  /** The sum that the caller's wallet lacks for a refund, in yuan. */
  toTopUp?: string
  /** The caller pays from the wallet and has no pay password yet. */
  needsPayPassword?: true
  /** The owner of a space whose question the caller has to answer first. */
  asksQuestion?: string
  /** The buyer's wish for money that has to be answered first. */
  openCaseId?: string
}

/** The usual reply of a paged read. */
export interface Page<Row> {
  list: Row[]
  total: number
}
