import { ref } from 'vue'
import '../events'
import { managedOf, type ManagedProduct } from '../reads'
import type { Period } from '@/components/PeriodFilter.vue'
import { onEvent } from '@/shell/events'
import { usePagedList } from '@/server/pagedList'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'
import { translatedRows } from '@/server/words'
import { momentsOf } from '@/platform/chinaDay'

/** The tabs by their codes, with the figure that each is about and the name of its count. */
export const ownTabs = [
  { value: '1', label: '发布', count: 'addNum', figure: 'purchaseNum' },
  { value: '2', label: '销售', count: 'saleNum', figure: 'salesNum' },
  { value: '3', label: '库存', count: 'stockNum', figure: 'stock' },
  { value: '4', label: '下架', count: 'downAllNum', figure: 'stock' },
] as const
type OwnTab = (typeof ownTabs)[number]['value']

/** How the stock is looked through; `state` "0" is off the shelf, "1" on it. */
export const stockViews = {
  category: { label: '按分类', state: '' },
  season: { label: '按季节', state: '' },
  shelf: { label: '已上架', state: '1' },
  off: { label: '已下架', state: '0' },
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
  const tab = ref<OwnTab>('1')
  const sort = ref<'1' | '2'>('1')
  const filter = ref(noFilter())
  /** The search field; its text counts once it was sent. */
  const typed = ref('')
  const counts = useReading((options) =>
    request.get('/api/shoppingMall/doGetMyProductStateNum', {}, options),
  )
  const list = usePagedList<ManagedProduct>(
    async (page, options) => {
      const { period, view, ...narrowed } = filter.value
      const { state } = stockViews[view]
      const fields = {
        queryIndex: tab.value,
        sort: sort.value,
        state,
        ...narrowed,
        ...page,
        ...momentsOf(period),
      }
      const path = '/api/shopProductApi/doGetMyProductStockList'
      return translatedRows(await request.get(path, fields, options), managedOf)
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
    sort,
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
      sort.value = sort.value === '1' ? '2' : '1'
      void list.restart()
    },
  }
}
