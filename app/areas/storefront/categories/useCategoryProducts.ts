import { computed, ref } from 'vue'
import { followEdits } from '@/areas/products/followEdits'
import { readProducts } from '@/areas/products/readProducts'
import { onEvent } from '@/shell/events'
import { backCloses } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { usePagedList, type PageAsked } from '@/server/pagedList'

export const productTabs = [
  { value: 'all', label: '全部' },
  { value: 'new', label: '上新' },
  { value: 'videos', label: '小视频' },
  { value: 'pictures', label: '图库' },
] as const

interface Wanted {
  id?: string
  name?: string
  ids?: string
}

/** The products of one category by its id, or of several by their joined names and ids. */
export function useCategoryProducts({ id = '', name = '', ids }: Wanted) {
  const shop = useViewedShop()
  const tab = ref<(typeof productTabs)[number]['value']>('all')
  const searchText = ref('')
  /** The rows in view were asked by this; the field may say something else by now. */
  const queryName = ref('')

  const filter = computed(() => ({
    shopUserId: shop.othersid,
    twoLabelId: id,
    labelName: name,
    labelIds: ids,
    queryName: queryName.value,
    isTop: tab.value === 'new',
  }))
  const read = (page: PageAsked) => readProducts({ ...filter.value, ...page })

  // Pictures stand three in a row.
  const size = () => (tab.value === 'pictures' ? 21 : 10)
  const list = usePagedList(read, { key: 'shopProductId', size })
  followEdits(list)
  onEvent('addProduct', () => void list.reload())

  function ask() {
    queryName.value = searchText.value.trim()
    return list.restart()
  }
  const searching = computed({
    get: () => queryName.value !== '',
    set() {
      searchText.value = ''
      void ask()
    },
  })
  backCloses(searching)
  /** What a poster of the category shows. */
  const readPublic = () => readProducts({ ...filter.value, forEverybody: true, limit: 4 })
  return { list, tab, searchText, searching, ask, readPublic }
}
