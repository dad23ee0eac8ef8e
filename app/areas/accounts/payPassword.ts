import { computed } from 'vue'
import { onShow } from '@/shell/screen'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** A pay password is set once, and changed from then on. */
export function usePayPasswordTitle() {
  const { data, load } = useReading(() =>
    request.get('/api/moneyApi/jumpWithdrawal', {}, { quiet: true }),
  )
  onShow(() => load())
  return computed(() => {
    if (!data.value) return '支付密码'
    return data.value.isPayPassword ? '修改支付密码' : '设置支付密码'
  })
}
