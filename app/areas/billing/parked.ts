import { storage } from '@/platform/storage'
import { signedIn, store } from '@/session/store'
import type { BillForm } from './forms'

/** By the person who is writing it. */
const key = 'parkedBills'
const savedKey = 'savedBill'

/** Two tabs of a browser may hold the same parked bill; whoever saves it second has written another. */
export const isSavedElsewhere = ({ id, saved }: BillForm) =>
  Boolean(id) && !saved && storage.get(savedKey) === id

/** The bill that this very person was writing here. Whoever else signs in never sees it. */
export const parkedBill = () => storage.get<Record<string, BillForm>>(key)?.[store.userInfo.userId]

/** Keeps it beyond the screen; one that lies on the server needs no keeping. */
export function parkBill(bill: BillForm) {
  if (!signedIn()) return
  storage.setIn(key, store.userInfo.userId, bill.saved ? undefined : bill)
  if (bill.saved) storage.set(savedKey, bill.id)
}
