/*
 * Joins tabs, search and paging into one reactive list of orders. The tab and the search text are
 * drafts of the screen, and the page reader takes both at the moment of each read. Showing the
 * screen and a notice refresh the list, pulling down reloads it, and a new search restarts it.
 */
import { computed, reactive, ref } from 'vue'
import type { OrderTabs } from './orderScreens'
import { now } from '@/shell/clock'
import { onPullDown, onSearch, onShow, useBar, useDraft } from '@/shell/screen'
import { usePagedList, type PageAsked } from '@/server/pagedList'
import type { Reply } from '@/server/request'
import { onNotice } from '@/server/socket'

export interface OrderQuery extends PageAsked {
  queryStatus: number
  queryKey: string
}

/**
 * A list of orders with its tabs and the bar's search. It is read anew each time the screen shows,
 * because orders change on the screens above it.
 */
export function useOrderTabs<Row extends { orderId: string }>(
  { labels, codes }: OrderTabs,
  first: number | undefined,
  read: (query: OrderQuery) => Promise<Reply<{ list: Row[] }>>,
) {
  const tab = useDraft('tab', first ?? 0)
  const search = useDraft('search', '')
  const { searchText } = useBar()
  // A kept search fills the bar only when the bar is empty.
  searchText.value ||= search.value
  const arrived = ref(now())
  const list = usePagedList<Row>(
    async (page) => {
      // A tab without a code is asked for as 0.
      const queryStatus = codes[tab.value] ?? 0
      const reply = await read({ queryStatus, queryKey: search.value, ...page })
      // Stamped after a refused reply too, since success isn't looked at here.
      arrived.value = now()
      return reply
    },
    { key: 'orderId', place: 'orderId', later: true, endText: '没有更多数据啦' },
  )
  const counts = ref<(string | undefined)[]>([])
  const tabs = computed(() =>
    labels.map((label, value) => ({ value, label, count: counts.value[value] })),
  )

  onShow(list.refresh)
  onNotice(list.refresh)
  onPullDown(list.reload)
  onSearch((text) => {
    search.value = text.trim()
    void list.restart()
  })
  return reactive({ tab, tabs, counts, search, list, arrived })
}
