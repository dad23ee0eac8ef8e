import { provide, reactive, type InjectionKey } from 'vue'
import type { BillCustomer } from '@contract/families/billRecords'
import { onEvent } from '@/shell/events'
import { findCustomers, nothingOffered, type BillBook, type Offered } from './books'
import './events'

/** For fields that have nothing to offer yet. */
export const readAgainKey: InjectionKey<() => Promise<unknown>> = Symbol('readAgain')

/** What the fields of a bill offer, and the latest customers. */
export function useOffered(book: BillBook) {
  const state = reactive({
    offered: nothingOffered() as Offered,
    customers: [] as BillCustomer[],
    /** Answers whether the seller's own settings have come. */
    async readOffered() {
      const found = await book.readOffered()
      Object.assign(state.offered, found)
      return Boolean(found.staff)
    },
    async readCustomers() {
      state.customers = (await findCustomers(book, '')) ?? state.customers
    },
  })
  provide(readAgainKey, state.readOffered)
  void state.readCustomers()
  onEvent(book.customerAdded, state.readCustomers)
  return state
}
