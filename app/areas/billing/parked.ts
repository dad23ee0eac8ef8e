import { storage } from '@/platform/storage'
import { signedIn, store } from '@/session/store'
import type { BillForm } from './forms'

interface Parked {
  userId: string
  bill: BillForm
}
const key = 'billDetail'
const savedKey = 'savedBill'

/** Two tabs of a browser may hold the same parked bill; whoever saves it second has written another. */
export const isSavedElsewhere = ({ id, saved }: BillForm) =>
  Boolean(id) && !saved && storage.get(savedKey) === id

/** The bill that this very person was writing here. Whoever else signs in never sees it. */
export function parkedBill(): BillForm | undefined {
  const parked = storage.get<Parked>(key)
  return parked?.userId === store.userInfo.userId ? parked.bill : undefined
}

/** Keeps it beyond the screen; one that lies on the server needs no keeping. */
export function parkBill(bill: BillForm) {
  if (!signedIn()) return
  if (bill.saved) {
    storage.remove(key)
    storage.set(savedKey, bill.id)
  } else storage.set(key, { userId: store.userInfo.userId, bill } satisfies Parked)
}
