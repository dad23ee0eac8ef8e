/*
 * Provides the state of two ranking pages. The own ranking holds the ids of all products at once,
 * so that they can be reordered by hand, and fetches cards only for the part in view. Another
 * shop's ranking is an ordinary paged list that the server sorts. Both turn between ascending and
 * descending and work out places with placeAt, so a product keeps its place number whichever way
 * the list runs.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { placeAt } from './moves'
import { productOf, type Product } from '@/areas/products/productWords'
import { readProducts } from '@/areas/products/readProducts'
import { followEdits } from '@/areas/products/followEdits'
import { useViewedShop } from '@/session/viewedShop'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'
import { translatedRows } from '@/server/words'

const cardsAStep = 10

/**
 * The own ranking: its whole order by ids, of which a search shows a part, and the cards of as many as were looked
 * at. It pages as any list does.
 */
export function useOwnRanking() {
  const text = ref('')
  const ascending = ref(true)
  // All ids in the order shown, so reversed when descending. The ref is shallow: assign a new
  // array, as changes inside the old one go unnoticed.
  const order = shallowRef<string[]>([])
  // Undefined without a search, which is not the same as an empty set, where nothing matched.
  const found = shallowRef<Set<string>>()
  const matching = computed(() => {
    const ids = found.value
    return ids ? order.value.filter((id) => ids.has(id)) : order.value
  })
  const places = computed(() => new Map(order.value.map((id, at) => [id, at])))
  const cards = reactive(new Map<string, Product>())
  const shown = ref(cardsAStep)
  const idsShown = () => matching.value.slice(0, shown.value)
  // Numbers the reloads, so that a late reply to an earlier search is dropped.
  let question = 0
  const keep = (rows: Product[]) => rows.forEach((row) => cards.set(row.shopProductId, row))
  const ask = async (wish: { queryKey: string } | { ids: string }) =>
    translatedRows(
      await request.get('/api/shopProductApi/doGetPopularityProductList', wish),
      productOf,
    )

  const list = reactive({
    waiting: true,
    empty: computed(() => matching.value.length === 0),
    tail: { loading: false, end: false, failed: false },
    rows: computed({
      get: () =>
        idsShown()
          .map((id) => cards.get(id))
          .filter((card) => card !== undefined),
      /** What leaves the cards leaves the ranking. */
      set(rows) {
        // Only ids in view can leave; those further down are not in the set and stay in the order.
        const gone = new Set(idsShown())
        for (const row of rows) gone.delete(row.shopProductId)
        order.value = order.value.filter((id) => !gone.has(id))
        void fill()
      },
    }),
    async reload() {
      const asked = ++question
      list.tail = { ...list.tail, loading: true, failed: false }
      const reply = await ask({ queryKey: text.value })
      if (asked !== question) return
      list.tail.loading = false
      list.tail.failed = !succeeded(reply)
      if (!succeeded(reply)) return
      keep(reply.data.list)
      found.value = text.value ? new Set(reply.data.order) : undefined
      // What was moved by hand stays until it is saved.
      if (!order.value.length)
        order.value = ascending.value ? reply.data.order : reply.data.order.reverse()
      // A new search starts again from the first ten.
      shown.value = cardsAStep
      await fill()
      list.waiting = false
    },
    async more() {
      if (list.tail.loading || list.waiting) return
      // After a failure the same cards are asked for again, instead of ten more.
      if (!list.tail.failed) shown.value += cardsAStep
      await fill()
    },
  })

  /** Fetches the cards that are seen for the first time. */
  async function fill() {
    const missing = idsShown().filter((id) => !cards.has(id))
    if (missing.length) {
      list.tail = { ...list.tail, loading: true, failed: false }
      // One request asks for 100 cards at most.
      const reply = await ask({ ids: missing.slice(0, 100).join() })
      list.tail.loading = false
      list.tail.failed = !succeeded(reply)
      if (!succeeded(reply)) return
      keep(reply.data.list)
    }
    list.tail.end = shown.value >= matching.value.length
  }
  followEdits(list)

  return {
    list,
    text,
    total: computed(() => order.value.length),
    ascending,
    order,
    // Takes the whole order in the direction shown, not just the part that a search has found.
    put(next: string[]) {
      order.value = next
      void fill()
    },
    // Counted in the whole order, so a product found by a search still shows its real place.
    placeOf: ({ shopProductId: id }: Product) =>
      placeAt(places.value.get(id) ?? 0, order.value.length, ascending.value),
    search(queryKey: string) {
      text.value = queryKey
      list.waiting = true
      return list.reload()
    },
    // Direction and order change together, which keeps the places: of 10 products, the first moves
    // to position 9, and 10 - 9 is again place 1. The copy is needed because reverse works in
    // place.
    turn() {
      ascending.value = !ascending.value
      order.value = [...order.value].reverse()
      shown.value = cardsAStep
      void fill()
    },
  }
}

/** Another shop's products in the order that its owner has given them. */
export function useOthersRanking({ id = '', name = '' }: { id?: string; name?: string }) {
  const shop = useViewedShop()
  const text = ref('')
  const ascending = ref(true)
  const total = ref(0)
  const list = usePagedList<Product>(
    async (page) => {
      const sorting = ascending.value ? 'asc' : 'desc'
      const filter = {
        shopUserId: shop.othersid,
        twoLabelId: id,
        labelName: name,
        sorting,
      } as const
      const reply = await readProducts({ ...filter, queryName: text.value, ...page })
      // A failed page leaves the last known total.
      if (succeeded(reply)) total.value = reply.data.total ?? 0
      return reply
    },
    { key: 'shopProductId' },
  )
  followEdits(list)
  return {
    list,
    text,
    total,
    // Descending places count down from the total: of 25 products, the first one shown is at place
    // 25.
    placeOf: (_: Product, at: number) => placeAt(at, total.value, ascending.value),
    ascending,
    search(queryName: string) {
      text.value = queryName
      return list.restart()
    },
    // The loaded pages cannot just be reversed, as the other end of the ranking may not be among
    // them, so the list starts anew.
    turn() {
      ascending.value = !ascending.value
      void list.restart()
    },
  }
}
