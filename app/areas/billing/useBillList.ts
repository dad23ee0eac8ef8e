import { reactive } from 'vue'
import { request, succeeded } from '@/server/request'
import { downloadExport } from '@/server/upload'
import { onEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import type { BillBook } from './books'
import './events'
import { noBuyer } from './forms'
import { billOf, type Bill } from './reads'
import { usePages } from '@/server/pages'
import { momentsOf } from '@/platform/chinaDay'

/** The bills of a book that match the fields above them. */
export function useBillList(book: BillBook) {
  const wish = reactive({
    buyer: noBuyer(),
    days: {
      start: '',
      end: '',
    },
    queryKey: '',
    ckId: '',
    warehouseName: '',
  })
  const inBoth = () => ({ ...momentsOf(wish.days), queryKey: wish.queryKey })
  const inOwn = () => ({ ...inBoth(), buyId: wish.buyer.buyId })
  const inCompany = () => ({ ...inBoth(), khId: wish.buyer.buyId, ckId: wish.ckId })
  const table = usePages(
    ({ own, company, ...page }) =>
      book.kind === 'own'
        ? request.get('/api/openOrderApi/doGetOrderList', { ...own, ...page })
        : request.get('/api/dravikApi/doGetOrderList', { ...company, ...page }),
    ({ orderList, orderTotal: total }) => ({ rows: orderList.map(billOf), total }),
    { wish: () => ({ own: inOwn(), company: inCompany() }) },
  )
  onEvent('changeOrder', () => table.load())

  return reactive({
    wish,
    table,
    async setDeliverable(row: Bill, state: boolean) {
      const reply = await whileBusy(() => book.setDeliverable(row.id, state))
      if (!succeeded(reply)) return
      row.isDeliverGoods = state ? 'yes' : 'no'
      toast('修改成功')
      await table.load()
    },
    save() {
      return book.kind === 'own'
        ? downloadExport('/api/openOrderApi/exportOrderList', inOwn())
        : downloadExport('/api/dravikApi/exportOrderList', inCompany())
    },
  })
}
