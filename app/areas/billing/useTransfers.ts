import { reactive } from 'vue'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'
import { onShow } from '@/shell/screen'
import { transferOf } from './reads'
import { usePages } from '@/server/pages'
import { momentsOf } from '@/platform/chinaDay'

/** The goods have come, and are in stock from now on. Answers whether that was done. */
export async function receiveTransfer(id: string) {
  const reply = await whileBusy(() => request.post('/api/openOrderApi/pullTransferOrder', { id }))
  if (succeeded(reply)) toast('接收成功', { icon: 'success' })
  return succeeded(reply)
}

/** Transfer orders of some days, or all. */
export function useTransfers() {
  const wish = reactive({ days: { start: '', end: '' } })
  const counts = reactive<Record<'total' | 'newNum', string | number>>({
    total: '--',
    newNum: '--',
  })
  const table = usePages(
    (asked) => request.get('/api/openOrderApi/doGetTransferOrderList', asked),
    ({ list, total, newNum }) => {
      counts.total = total
      counts.newNum = newNum
      return { rows: list.map(transferOf), total }
    },
    { wish: () => momentsOf(wish.days) },
  )
  // Goods may have been received on the screen above.
  onShow(() => table.load())
  return reactive({ wish, counts, table })
}
