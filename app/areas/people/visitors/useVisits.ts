/*
 * Turns the chosen tab, range and colleague into the fields of one request, which the list and the
 * export share. `period` gives the days, `wish` their moments and `ofStaff` adds what a company's
 * head sends besides; `read` and `save` then choose the endpoint by `isHead`.
 */
import { computed, ref } from 'vue'
import type { StaffUser } from '@contract/families/companyApi'
import { salesPeriods, staffStates } from '@contract/rules/company'
import { readVisitCounters, readVisitors, saveVisitors } from './reads'
import type { Period } from '@/components/PeriodFilter.vue'
import { chinaDay, firstDayOf, momentsOf, onNewDay } from '@/platform/chinaDay'
import { account } from '@/session/account'
import type { PageAsked } from '@/server/pagedList'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { downloadExport } from '@/server/upload'

export type Colleague = Pick<StaffUser, 'id' | 'staffName'>

/** Visitors, visits and new fans of the mall front by period. */
export const visitRows = [
  ['访客', 'dayVisitorNum', 'weekVisitorNum', 'monVisitorNum', 'visitorNum'],
  ['人气', 'dayPopularity', 'weekPopularity', 'monPopularity', 'popularity'],
  ['粉丝', 'dayFansNum', 'weekFansNum', 'monFansNum', 'fansNum'],
] as const

/** The periods in the order of their tabs; staff has none. */
export type VisitTab = 'today' | 'week' | 'month' | 'range' | 'staff'
/**
 * The order matters to the server: a tab's place plus one is sent, from '1' for today to '5' for
 * staff. A tab put in between would shift the codes after it.
 */
const tabs: VisitTab[] = ['today', 'week', 'month', 'range', 'staff']

/** The visits to the user's mall shop, to be shown and exported; a company's head may look at those of one of its staff. */
export function useVisits() {
  const isHead = account().kind === 'head'
  const tab = ref<VisitTab>('today')
  /** The last period that was chosen by its days. */
  const chosen = ref<Period>()
  // Until days are chosen, the range runs from the start of 2021 to today. Chosen days stay when
  // another tab is opened and are back with `range`.
  const range = computed({
    get: () => chosen.value ?? { start: '2021-01-01', end: chinaDay() },
    set: (days) => (chosen.value = days),
  })
  // `today` and `staff` both fall through to the last line, a period of one day.
  const period = computed((): Period => {
    const end = chinaDay()
    if (tab.value === 'range') return range.value
    if (tab.value === 'week' || tab.value === 'month') return { start: firstDayOf(tab.value), end }
    return { start: end, end }
  })
  const staff = ref<Colleague>()
  const counters = useReading((options) => readVisitCounters('mall', options))
  onNewDay(() => counters.load())

  const wish = computed(() => momentsOf(period.value))
  const place = computed(() => tabs.indexOf(tab.value))
  // `staffId` goes along on each tab, not on `staff` alone, and is '' while no colleague is
  // chosen.
  const ofStaff = computed(() => ({
    ...wish.value,
    queryType: `${place.value + 1}`,
    staffId: staff.value?.id ?? '',
  }))

  return {
    isHead,
    tab,
    range,
    staff,
    counters,
    // The filters are read at each call, so a list has to start over when one changes; otherwise
    // its next page would belong to another selection.
    read(page: PageAsked, options: { quiet: boolean }) {
      if (isHead) {
        const path = '/api/shoppingMall/doGetVisitorByCompany'
        return request.get(path, { ...ofStaff.value, ...page }, options)
      }
      return readVisitors('mall', { tab: place.value, ...wish.value }, page, options)
    },
    // Asks for one page of at most 100. A failed reply gives an empty list, just as a company
    // without open staff does.
    async readStaff() {
      const reply = await request.get('/api/companyApi/doGetStaffUserList2', {
        state: staffStates.open,
        salesType1: salesPeriods.all,
        salesType2: salesPeriods.all,
        limit: 100,
        offset: 1,
      })
      return succeeded(reply) ? reply.data.list : []
    },
    save: () =>
      isHead
        ? downloadExport('/api/shoppingMall/exportVisitorByCompany', ofStaff.value)
        : saveVisitors('mall', wish.value),
  }
}
export type Visits = ReturnType<typeof useVisits>
