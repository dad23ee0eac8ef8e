import { ref } from 'vue'
import type { Period } from '@/components/PeriodFilter.vue'
import { orderSides, type OrderSide } from '@contract/rules/albumOrder'
import { pointOut } from '@/shell/gap'
import { downloadExport } from '@/server/upload'

/** The days whose orders are exported, or taken away. */
export function useOrderDays() {
  const days = ref<Period>({ start: '', end: '' })
  /** The days' fields; the user is told where none were chosen. */
  function chosen() {
    const { start: startTime, end: endTime } = days.value
    if (startTime && endTime) return { startTime, endTime }
    pointOut('请选择时间', 'days')
    return undefined
  }
  async function exportOrders(side: OrderSide, tab = 0) {
    const fields = chosen()
    if (fields)
      await downloadExport(
        '/api/orderApi/exportOrder',
        { type: orderSides[side], orderStatus: tab, ...fields },
        'toast',
      )
  }
  return { days, chosen, exportOrders }
}
