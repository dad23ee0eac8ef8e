import { ref, watch } from 'vue'
import { storage } from '@/platform/storage'

const key = 'remarks'
const most = 10

/** The buyer's remark waits on the phone until its order is paid. */
export function useRemark(orderId: string) {
  const kept = () => storage.get<Record<string, string>>(key) ?? {}
  const remark = ref(kept()[orderId] ?? '')
  watch(remark, (text) => {
    const others = Object.entries(kept()).filter(([id]) => id !== orderId)
    const all = text ? [...others, [orderId, text]] : others
    storage.set(key, Object.fromEntries(all.slice(-most)))
  })
  return remark
}
