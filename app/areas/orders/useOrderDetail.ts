import { reactive } from 'vue'
import { useContactCard } from '@/areas/people/contactCard'
import { useReading } from '@/server/reading'
import type { Reply } from '@/server/request'
import { onNotice } from '@/server/socket'

/** One order as its screen shows it, and the contact card of its other side. */
export function useOrderDetail<Detail extends object>(read: () => Promise<Reply<Detail>>) {
  const { data: order, failed, load } = useReading(read)
  const contact = useContactCard()
  onNotice(load)
  return reactive({ order, failed, contact, load }) as {
    order?: Detail
    failed: boolean
    contact: ReturnType<typeof useContactCard>
    load: () => Promise<void>
  }
}
