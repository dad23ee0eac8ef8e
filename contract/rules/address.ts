/** The kinds of addresses in somebody's book, with the codes of the wire. */
export const addressKinds = {
  receiving: '1',
  sending: '2',
  /** Customers of the own bills, who need no account. */
  customer: '3',
} as const
export type AddressKind = keyof typeof addressKinds
