import { ref } from 'vue'
import type { OwnList } from '@contract/rules/ownProducts'
import '../events'
import { readOwnProducts, type ManagedProduct } from '../reads'
import type { Period } from '@/components/PeriodFilter.vue'
import { onEvent } from '@/shell/events'
import { usePagedList } from '@/server/pagedList'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** The tabs, with the figure that each is about and the name of its count. */
export const ownTabs = {
  published: { label: '发布', count: 'addNum', figure: 'purchaseNum' },
  sold: { label: '销售', count: 'saleNum', figure: 'salesNum' },
  stock: { label: '库存', count: 'stockNum', figure: 'stock' },
  off: { label: '下架', count: 'downAllNum', figure: 'stock' },
} as const satisfies Record<OwnList, object>

/** How the stock is looked through: by names, or by its place. */
export const stockViews = {
  category: { label: '按分类', state: undefined },
  season: { label: '按季节', state: undefined },
  shelf: { label: '已上架', state: 'on' },
  off: { label: '已下架', state: 'off' },
} as const
export type StockView = keyof typeof stockViews

/** The filters of a tab: another tab begins without any, but keeps the sorting. */
interface OwnFilter {
  queryName: string
  labelName: string
  view: StockView
  period: Period
}
const noFilter = (): OwnFilter => ({
  queryName: '',
  labelName: '',
  view: 'category',
  period: { start: '', end: '' },
})

/** All that the caller's shop has, by tabs. */
export function useOwnProducts() {
  const tab = ref<OwnList>('published')
  /** The oldest stand first, or in the stock those with the most. */
  const turned = ref(false)
  const filter = ref(noFilter())
  /** The search field; its text counts once it was sent. */
  const typed = ref('')
  const counts = useReading((options) =>
    request.get('/api/shoppingMall/doGetMyProductStateNum', {}, options),
  )
  const list = usePagedList<ManagedProduct>(
    (page, options) => {
      const { view, ...narrowed } = filter.value
      const { state } = stockViews[view]
      const wish = { ...narrowed, state, turned: turned.value }
      return readOwnProducts(tab.value, wish, page, options)
    },
    { key: 'productId', endText: '没有更多数据啦' },
  )
  const refresh = () => Promise.all([list.refresh(), counts.load({ quiet: true })])
  // An edit may have changed anything, its place too.
  onEvent('changeProductInfo', refresh)
  onEvent('addProduct', refresh)
  void counts.load({ quiet: true })

  return {
    tab,
    turned,
    typed,
    filter,
    counts: counts.data,
    list,
    refresh,
    choose() {
      filter.value = noFilter()
      typed.value = ''
      void list.restart()
    },
    narrow(next: Partial<OwnFilter>) {
      filter.value = { ...filter.value, ...next }
      void list.restart()
    },
    turn() {
      turned.value = !turned.value
      void list.restart()
    },
  }
}
