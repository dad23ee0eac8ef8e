import { computed, reactive, ref, watch } from 'vue'
import type { Product } from '@/areas/products/productWords'
import { followEdits } from '@/areas/products/followEdits'
import { readProducts } from '@/areas/products/readProducts'
import { onEvent } from '@/shell/events'
import { leaveField } from '@/shell/leaveField'
import { useViewedShop } from '@/session/viewedShop'
import { usePagedList } from '@/server/pagedList'

/** The products of the shop in view with their three filters, which count together. */
export function useProductFeed() {
  const shop = useViewedShop()
  /** The search field; the list keeps the text that it was asked with. */
  const searchText = ref('')
  const filter = reactive({ queryName: '', sizeName: '', twoLabelId: '', labelName: '' })

  // Staff list their company's products: the server knows whose.
  const list = usePagedList<Product>(
    (page, options) =>
      readProducts({ shopUserId: shop.othersid, productType: '1', ...filter, ...page }, options),
    { key: 'shopProductId', later: true, ownScroll: true },
  )

  const filtered = computed(() => Object.values(filter).some(Boolean))
  /** The rows on the screen still belong to the filters from before. */
  const stale = ref(false)
  watch(filter, () => (stale.value = true), { flush: 'sync' })
  watch(
    () => list.rows,
    () => (stale.value = false),
  )

  const ask = (change: Partial<typeof filter>) => {
    Object.assign(filter, { queryName: '' }, change)
    return list.reload()
  }
  const search = () => {
    leaveField()
    const queryName = searchText.value.trim()
    searchText.value = ''
    return ask({ queryName })
  }
  /** The chosen one again means all. */
  const chooseCategory = (label?: { labelId: string; labelName: string }) => {
    const { labelId = '', labelName = '' } =
      label?.labelId === filter.twoLabelId ? {} : (label ?? {})
    return ask({ twoLabelId: labelId, labelName })
  }

  followEdits(list)
  const reloadOwn = () => (shop.isOwn ? ask({}) : undefined)
  onEvent('addProduct', reloadOwn)
  onEvent('offerAdded', reloadOwn)
  onEvent('productTaken', reloadOwn)

  return { list, filter, filtered, stale, searchText, search, chooseCategory, ask }
}
