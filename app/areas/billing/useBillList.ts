import { reactive } from 'vue'
import type { SalesBill } from '@contract/families/billRecords'
import { request, succeeded } from '@/server/request'
import { downloadExport } from '@/server/upload'
import { onEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import type { BillBook } from './books'
import './events'
import { nobody } from './forms'
import { pageRows, usePages } from '@/server/pages'
import { momentsOf } from '@/platform/chinaDay'

/** The bills of a book, by what is asked for above them. */
export function useBillList(book: BillBook) {
  const wish = reactive({
    buyer: nobody(),
    days: {
      start: '',
      end: '',
    },
    queryKey: '',
    ckId: '',
    warehouseName: '',
  })
  function asked() {
    const { buyer, ckId, queryKey, days } = wish
    return { own: { buyId: buyer.buyId }, company: { khId: buyer.buyId, ckId }, queryKey, days }
  }
  const table = usePages(
    (page) => {
      const { own, company, queryKey, days } = asked()
      const rest = { ...momentsOf(days), queryKey, ...page }
      return book.kind === 'own'
        ? request.get('/api/openOrderApi/doGetOrderList', { ...own, ...rest })
        : request.get('/api/dravikApi/doGetOrderList', { ...company, ...rest })
    },
    ({ orderList: rows, orderTotal: total }) => ({ rows, total }),
  )
  onEvent('changeOrder', () => table.load())

  return reactive({
    wish,
    table,
    async setDeliverable(row: SalesBill, state: boolean) {
      const reply = await whileBusy(() => book.setDeliverable(row.id, state))
      if (!succeeded(reply)) return
      row.isDeliverGoods = state ? '1' : '0'
      toast('修改成功')
      await table.load()
    },
    save() {
      const { own, company, queryKey, days } = asked()
      const rest = { ...momentsOf(days), queryKey, limit: pageRows, offset: table.page }
      return book.kind === 'own'
        ? downloadExport('/api/openOrderApi/exportOrderList', { ...own, ...rest })
        : downloadExport('/api/dravikApi/exportOrderList', { ...company, ...rest })
    },
  })
}
