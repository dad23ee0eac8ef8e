/*
 * Both actions take the same path: ask the user, post inside whileBusy, and on success run done,
 * which shows the toast and then calls the caller's changed. A declined question or a failed
 * request ends the path before done, so the caller's list is not reloaded for nothing.
 */
import { shelfStates } from '@contract/rules/shelf'
import '../events'
import type { ManagedProduct } from '../reads'
import { emitEvent } from '@/shell/events'
import { ask, askDeletion, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

type Row = Pick<ManagedProduct, 'productId' | 'productName' | 'productCode' | 'state'>

/** Puts own products on the shelf, takes them off it and deletes them; `changed` comes after each. */
export function useShelf(changed: () => unknown) {
  const done = () => {
    toast('修改成功', { icon: 'success' })
    return changed()
  }
  return {
    shelve: useSubmitOnce(async (row: Row, state: 'on' | 'off') => {
      // A row already in the wanted state needs neither a question nor a request.
      if (row.state === state) return
      const question = `是否${state === 'off' ? '下架' : '上架'}${row.productName || row.productCode}`
      if (!(await ask(question))) return
      const fields = { shopProId: row.productId, state: shelfStates[state] }
      const send = () => request.post('/api/shoppingMall/updateProductState', fields)
      if (!succeeded(await whileBusy(send))) return
      // Sent only once the request has succeeded, and before changed, so a failed one takes no row
      // out of the listening lists.
      if (state === 'off') emitEvent('unlistProduct', row.productId)
      await done()
    }),
    remove: useSubmitOnce(async (row: Row) => {
      if (!(await askDeletion(`是否删除${row.productName || row.productCode}`))) return
      const fields = { shopProId: row.productId }
      const send = () => request.post('/api/shoppingMall/deleteProduct', fields)
      if (succeeded(await whileBusy(send))) await done()
    }),
  }
}
