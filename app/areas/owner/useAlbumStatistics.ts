import { computed, reactive, ref } from 'vue'
import type { AlbumClient, AlbumSalesDay, ShelvedPost } from '@contract/families/shopDataApi'
import { shelfStates } from '@contract/rules/shelf'
import type { Period } from '@/components/PeriodFilter.vue'
import { chinaDay, momentsOf } from '@/platform/chinaDay'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded, type Reply } from '@/server/request'

type StatisticsTab = 'orders' | 'clients' | 'products'
/** The first day that has figures. */
const beginnings: Record<StatisticsTab, string> = {
  orders: '2020-01-01',
  clients: '2021-01-01',
  products: '2020-01-01',
}
type Row = AlbumSalesDay | AlbumClient | ShelvedPost

/** The sales of the album in a period, its customers, and the posts that came on its shelf. */
export function useAlbumStatistics() {
  const tab = ref<StatisticsTab>('orders')
  /** Posts that went off the shelf, in place of those that came. */
  const taken = ref(false)
  /** Empty for all time. */
  const period = ref<Period>({ start: '', end: '' })
  const sums = reactive<
    Record<'orderNum' | 'goodsNum' | 'price' | 'up' | 'lower', string | number>
  >({ orderNum: '--', goodsNum: '--', price: '--', up: '--', lower: '--' })
  const wish = computed(() => {
    const { start, end } = period.value
    return momentsOf({ start: start || beginnings[tab.value], end: end || chinaDay() })
  })

  const list = usePagedList<Row>(
    async (page): Promise<Reply<{ list: Row[] }>> => {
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
      const reply = await request.get('/api/shopDataApi/doGetProductUp', { ...asked, type })
      if (succeeded(reply) && wished === wish.value) {
        sums.up = reply.data.up
        sums.lower = reply.data.lower
      }
      return reply
    },
    { endText: '暂时没有更多数据' },
  )

  const rowsOf = <R extends Row>(name: StatisticsTab) =>
    computed(() => (tab.value === name ? (list.rows as R[]) : []))
  return {
    tab,
    taken,
    period,
    sums,
    list,
    days: rowsOf<AlbumSalesDay>('orders'),
    clients: rowsOf<AlbumClient>('clients'),
    posts: rowsOf<ShelvedPost>('products'),
  }
}
