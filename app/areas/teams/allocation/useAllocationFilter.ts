import { computed, reactive } from 'vue'
import { chinaDay, momentsOf } from '@/platform/chinaDay'

/** Narrows lists of posts by words and days. */
export function useAllocationFilter() {
  const filter = reactive({
    /** The words of the list that is shown; the box is empty by then. */
    words: '',
    period: { start: '2020-01-01', end: chinaDay() },
    text: computed((): string => {
      const { start, end } = filter.period
      return [start, end].map((day) => day.replaceAll('-', '.')).join('-')
    }),
    fields: computed(() => ({ queryKey: filter.words, ...momentsOf(filter.period) })),
  }) as {
    words: string
    period: { start: string; end: string }
    text: string
    fields: { queryKey: string; startTime: string; endTime: string }
  }
  return filter
}
