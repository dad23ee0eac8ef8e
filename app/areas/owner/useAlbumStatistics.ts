/*
 * Serves three tabs from one paged list. The tab picks the address to ask, the period becomes a
 * start and an end, and replies for orders and products also bring the sums shown beside the rows.
 * The rows are then handed out once per tab, each with its own type.
 */
import { computed, reactive, ref } from 'vue'
import type { AlbumClient, AlbumSalesDay, ShelvedPost } from '@contract/families/shopDataApi'
import { shelfStates } from '@contract/rules/shelf'
import type { Period } from '@/components/PeriodFilter.vue'
import { chinaDay, momentsOf, onNewDay } from '@/platform/chinaDay'
import { byAll, usePagedList } from '@/server/pagedList'
import { request, succeeded, type Reply } from '@/server/request'

type StatisticsTab = 'orders' | 'clients' | 'products'
/** The first day that has figures. */
const beginnings: Record<StatisticsTab, string> = {
  orders: '2020-01-01',
  clients: '2021-01-01',
  products: '2020-01-01',
}
/** The periods that end today, by how many days ago they began. */
export const spans = { 全部: undefined, 今日: 0, '7天': 7, '30天': 30 }
type Span = keyof typeof spans
type Row = AlbumSalesDay | AlbumClient | ShelvedPost

/** The sales of the album in a period, its customers, and the posts that came on its shelf. */
export function useAlbumStatistics() {
  const tab = ref<StatisticsTab>('orders')
  /** Posts that went off the shelf, in place of those that came. */
  const taken = ref(false)
  const period = ref<Span | Period>('全部')
  // "--" stands until a reply comes. Orders fill the first three, products the last two, clients
  // none.
  const sums = reactive<
    Record<'orderNum' | 'goodsNum' | 'price' | 'up' | 'lower', string | number>
  >({ orderNum: '--', goodsNum: '--', price: '--', up: '--', lower: '--' })
  const wish = computed(() => {
    const chosen = period.value
    if (typeof chosen !== 'string') return momentsOf(chosen)
    const days = spans[chosen]
    // Compared with undefined because "今日" is 0, a real span. "7天" starts seven days back and ends
    // today; "全部" starts at the tab's own beginning.
    const start = days === undefined ? beginnings[tab.value] : chinaDay(-days)
    return momentsOf({ start, end: chinaDay() })
  })

  const list = usePagedList<Row>(
    async (page): Promise<Reply<{ list: Row[] }>> => {
      // Held from before the request: another period makes `wish` a new object, so a late reply is
      // recognised by identity and can't overwrite the newer sums.
      const wished = wish.value
      const asked = { ...wished, ...page }
      if (tab.value === 'clients')
        return request.get('/api/shopDataApi/doGetAlbumTransactionClientList', asked)
      if (tab.value === 'orders') {
        const reply = await request.get('/api/shopDataApi/doGetOrderData', asked)
        if (succeeded(reply) && wished === wish.value) {
          sums.orderNum = reply.data.orderNum
          sums.goodsNum = reply.data.goodsNum
          sums.price = reply.data.price
        }
        return reply
      }
      const type = taken.value ? shelfStates.off : shelfStates.on
      // The type chooses which posts are listed; the reply carries both sums either way.
      const reply = await request.get('/api/shopDataApi/doGetProductUp', { ...asked, type })
      if (succeeded(reply) && wished === wish.value) {
        sums.up = reply.data.up
        sums.lower = reply.data.lower
      }
      return reply
    },
    { key: byAll, endText: '暂时没有更多数据' },
  )

  function choosePeriod(next: Span | Period) {
    // Set before the restart, since the list reads the wish when it asks.
    period.value = next
    void list.restart()
  }
  onNewDay(list.restart)

  // The cast rests on the tab: only the current one gets the rows, the other two stay empty.
  const rowsOf = <R extends Row>(name: StatisticsTab) =>
    computed(() => (tab.value === name ? (list.rows as R[]) : []))
  return {
    tab,
    taken,
    period,
    choosePeriod,
    sums,
    list,
    days: rowsOf<AlbumSalesDay>('orders'),
    clients: rowsOf<AlbumClient>('clients'),
    posts: rowsOf<ShelvedPost>('products'),
  }
}
