import { reactive } from 'vue'
import type { BillCustomer } from '@contract/families/billRecords'
import { request } from '@/server/request'
import { onEvent } from '@/shell/events'
import type { BillBook } from './books'
import './events'
import { hidden } from './forms'
import { usePages } from '@/server/pages'

/** The customers of a book. Only a search shows whole phones and addresses. */
export function useCustomers(book: BillBook) {
  const wish = reactive({ queryKey: '' })
  const whole = new Map<string, BillCustomer>()
  const shown = (row: BillCustomer) => (wish.queryKey ? row : hidden(row))
  const table = usePages(
    (asked) => request.get(`/api/${book.family}/getCustomerList`, asked),
    ({ customerList, customerTotal: total }) => {
      for (const row of customerList) whole.set(row.id, row)
      return { rows: customerList.map(shown), total }
    },
    { wish: () => ({ queryKey: wish.queryKey.trim() }) },
  )
  onEvent(book.customerAdded, () => table.ask())
  void table.load()
  return reactive({
    wish,
    table,
    /** As the server has them, for editing and for a bill. */
    whole: ({ id }: { id: string }) => whole.get(id)!,
  })
}
