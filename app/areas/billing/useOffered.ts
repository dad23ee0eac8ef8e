import { provide, reactive, type InjectionKey } from 'vue'
import type { BillCustomer } from '@contract/families/billRecords'
import { onEvent } from '@/shell/events'
import { findCustomers, nothingOffered, type BillBook } from './books'
import './events'

/** Lets a field that has nothing to offer yet read its choices again. */
export const readAgainKey: InjectionKey<() => Promise<unknown>> = Symbol('readAgain')

/** The choices for the fields of a bill, and the latest customers. */
export function useOffered(book: BillBook) {
  const state = reactive({
    offered: nothingOffered(),
    customers: [] as BillCustomer[],
    async readOffered() {
      state.offered = { ...state.offered, ...(await book.readOffered()) }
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
