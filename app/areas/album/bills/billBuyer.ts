/** For whom a bill is written, and where its goods go. */
export interface BillBuyer {
  /** "-1": a customer without an account. */
  buyId: string
  name: string
  /** Of the address; a buyer alone has none. */
  id?: string
  phone?: string
  allAddress?: string
  /** As it may be shown. */
  phones?: string
}

/** "139****0001" */
export const masked = (phone: string) => phone && `${phone.slice(0, 3)}****${phone.slice(7)}`
