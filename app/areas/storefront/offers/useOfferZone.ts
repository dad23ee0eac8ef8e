/*
 * Lists the special offers of the viewed shop page by page, with a name search, a size filter and
 * a set of marked rows. Both filters go into the request, so changing one restarts the list.
 * Events from elsewhere, such as a saved offer, reload it.
 */
import { computed, reactive, ref } from 'vue'
import type { Product } from '@/areas/products/productWords'
import { priceTypes } from '@contract/rules/priceTypes'
import { countCart } from '@/areas/products/cartCount'
import { followEdits } from '@/areas/products/followEdits'
import { readProducts } from '@/areas/products/readProducts'
import { onEvent } from '@/shell/events'
import { useViewedShop } from '@/session/viewedShop'
import { usePagedList } from '@/server/pagedList'

/** The special offers of the shop in view. */
export function useOfferZone() {
  const shop = useViewedShop()
  // Typed text stays apart from the filter until search runs, so later pages still ask for the
  // name that was searched.
  const searchText = ref('')
  const filter = reactive({ queryName: '', sizeName: '' })
  /** Ids of the chosen offers; a first page begins without any. */
  const marked = ref(new Set<string>())

  const list = usePagedList<Product>(
    (page) => {
      if (page.offset === 1) marked.value.clear()
      void countCart()
      return readProducts({
        shopUserId: shop.othersid,
        productType: priceTypes.offer,
        ...filter,
        ...page,
      })
    },
    { key: 'shopProductId', endText: '没有更多数据啦' },
  )

  followEdits(list)
  onEvent('offerAdded', list.reload)
  onEvent('addProduct', list.reload)
  // Products taken matter only to the viewer's own zone.
  onEvent('productTaken', () => shop.isOwn && list.reload())

  return {
    list,
    filter,
    /** There is no offer at all, in whatever size and by whatever name. */
    bare: computed(() => list.empty && !filter.queryName && !filter.sizeName),
    searchText,
    marked,
    search() {
      filter.queryName = searchText.value.trim()
      return list.restart()
    },
    chooseSize(sizeName: string) {
      filter.sizeName = sizeName
      return list.restart()
    },
    // Toggles: delete returns true if the id was marked, and only otherwise is it added.
    mark: (id: string) => marked.value.delete(id) || marked.value.add(id),
  }
}
