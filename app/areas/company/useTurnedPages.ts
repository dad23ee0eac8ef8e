import { computed, ref } from 'vue'
import { useReading } from '@/server/reading'
import type { Reply } from '@/server/request'

/** Pages that one turns by hand, each in the place of the last one. */
export function useTurnedPages<Data extends { nextPage: boolean }>(
  read: (page: { limit: number; offset: number }) => Promise<Reply<Data>>,
) {
  const asked = ref(1)
  const page = ref(1)
  const { data, failed, load } = useReading(() => read({ limit: 10, offset: asked.value }), {
    onRead: () => void (page.value = asked.value),
  })
  function turnTo(next: number) {
    asked.value = next
    return load()
  }
  return {
    data,
    failed,
    page,
    hasNext: computed(() => !!data.value?.nextPage),
    turnTo,
    again: () => turnTo(asked.value),
  }
}
