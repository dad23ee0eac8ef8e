import { reactive, ref } from 'vue'
import { useContactCard } from '@/components/contactCard'
import type { Reply } from '@/utils/request'
import { succeeded } from '@/utils/request'

/** One order as its screen shows it; a failed read leaves what was there. */
export function useOrderDetail<Detail extends object>(read: () => Promise<Reply<Detail>>) {
  const order = ref<Detail>()
  const failed = ref(false)
  const contact = useContactCard()
  let question = 0

  async function load() {
    const asked = ++question
    const reply = await read()
    if (asked !== question) return
    failed.value = !succeeded(reply)
    if (succeeded(reply)) order.value = reply.data
  }
  return reactive({ order, failed, contact, load }) as {
    order?: Detail
    failed: boolean
    contact: ReturnType<typeof useContactCard>
    load: () => Promise<void>
  }
}
