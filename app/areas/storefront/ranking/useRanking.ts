import { computed, reactive, ref, shallowRef } from 'vue'
import { putAt } from './moves'
import { productOf, type Product } from '@/areas/products/productWords'
import { readProducts } from '@/areas/products/readProducts'
import { followEdits } from '@/areas/products/followEdits'
import { useViewedShop } from '@/session/viewedShop'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'
import { translatedRows } from '@/server/words'

const cardsAStep = 10

/**
 * The own ranking: its whole order by ids, and the cards of as many as were looked at. It pages as any
 * list does.
 */
export function useOwnRanking() {
  const text = ref('')
  const ascending = ref(true)
  const order = shallowRef<string[]>([])
  const cards = reactive(new Map<string, Product>())
  const shown = ref(cardsAStep)
  const idsShown = () => order.value.slice(0, shown.value)
  let question = 0
  const keep = (rows: Product[]) => rows.forEach((row) => cards.set(row.shopProductId, row))
  const ask = async (wish: { queryKey: string } | { ids: string }) =>
    translatedRows(
      await request.get('/api/shopProductApi/doGetPopularityProductList', wish),
      productOf,
    )

  const list = reactive({
    waiting: true,
    empty: computed(() => order.value.length === 0),
    tail: { loading: false, end: false, failed: false },
    rows: computed({
      get: () =>
        idsShown()
          .map((id) => cards.get(id))
          .filter((card) => card !== undefined),
      /** Moves and removals among the cards hold for the whole order. */
      set(rows) {
        const before = new Set(idsShown())
        const rest = order.value.filter((id) => !before.has(id))
        order.value = [...rows.map((row) => row.shopProductId), ...rest]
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
      order.value = ascending.value ? reply.data.order : reply.data.order.reverse()
      shown.value = cardsAStep
      await fill()
      list.waiting = false
    },
    async more() {
      if (list.tail.loading || list.waiting) return
      if (!list.tail.failed) shown.value += cardsAStep
      await fill()
    },
  })

  /** Fetches the cards that are seen for the first time. */
  async function fill() {
    const missing = idsShown().filter((id) => !cards.has(id))
    if (missing.length) {
      list.tail = { ...list.tail, loading: true, failed: false }
      const reply = await ask({ ids: missing.slice(0, 100).join() })
      list.tail.loading = false
      list.tail.failed = !succeeded(reply)
      if (!succeeded(reply)) return
      keep(reply.data.list)
    }
    list.tail.end = shown.value >= order.value.length
  }
  followEdits(list)

  return {
    list,
    text,
    total: computed(() => order.value.length),
    ascending,
    order,
    put(next: string[]) {
      order.value = next
      void fill()
    },
    /** Puts a product that isn't pinned any more where it ranks; what was moved by hand stays. */
    async settle({ shopProductId: id }: Product) {
      const reply = await ask({ queryKey: text.value })
      if (!succeeded(reply)) return
      const place = reply.data.order.indexOf(id) + 1
      if (place)
        order.value = putAt({ order: order.value, ascending: ascending.value }, { [id]: place })
      await fill()
    },
    search(queryKey: string) {
      text.value = queryKey
      list.waiting = true
      return list.reload()
    },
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
    ascending,
    search(queryName: string) {
      text.value = queryName
      return list.restart()
    },
    turn() {
      ascending.value = !ascending.value
      void list.restart()
    },
  }
}
