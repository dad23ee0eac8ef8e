import { computed, reactive } from 'vue'
import type { Period } from '@/components/PeriodFilter.vue'
import { chinaDay, momentsOf } from '@/platform/chinaDay'

/** Narrows lists of posts by words and days. */
export function useAllocationFilter() {
  const filter = reactive({
    /** The words of the list that is shown; the box is empty by then. */
    words: '',
    /** The days that were chosen; until then all, up to today. */
    chosen: undefined as Period | undefined,
    period: computed({
      get: (): Period => filter.chosen ?? { start: '2020-01-01', end: chinaDay() },
      set: (period) => (filter.chosen = period),
    }),
    text: computed((): string => {
      const { start, end } = filter.period
      return [start, end].map((day) => day.replaceAll('-', '.')).join('-')
    }),
    fields: computed(() => ({ queryKey: filter.words, ...momentsOf(filter.period) })),
  }) as {
    words: string
    chosen?: Period
    period: Period
    text: string
    fields: { queryKey: string; startTime: string; endTime: string }
  }
  return filter
}
