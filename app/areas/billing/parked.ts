import { storage } from '@/platform/storage'
import { signedIn, store } from '@/session/store'
import type { BillForm } from './forms'

interface Parked {
  userId: string
  bill: BillForm
}
const key = 'billDetail'

/** The bill that this very person was writing here. Whoever else signs in never sees it. */
export function parkedBill(): BillForm | undefined {
  const parked = storage.get<Parked>(key)
  return parked?.userId === store.userInfo.userId ? parked.bill : undefined
}

/** Keeps it beyond the screen; one that lies on the server needs no keeping. */
export function parkBill(bill: BillForm) {
  if (!signedIn()) return
  if (bill.saved) storage.remove(key)
  else storage.set(key, { userId: store.userInfo.userId, bill } satisfies Parked)
}
