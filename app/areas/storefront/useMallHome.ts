import { reactive, watch } from 'vue'
import type { MallProduct, ShopHeader } from '@contract/families/shoppingMall/records'
import type { ShopCertificate } from '@contract/families/userInfoApi'
import { store } from '@/store'
import { useViewedShop } from '@/store/viewedShop'
import { useGoodsFeed } from './useGoodsFeed'
import { useShopHeader } from './useShopHeader'

interface Shown {
  header: ShopHeader
  /** The first ones, without a filter. */
  rows: MallProduct[]
  extras: { figures?: { new: number; all: number }; certificate?: ShopCertificate }
}

/** What the homes of a few shops showed last, by account: it is there until newer things are. */
const known = new Map<string, Shown>()
const mostKnown = 20

/** The shop in view: its head and its goods. */
export function useMallHome() {
  const head = useShopHeader()
  const feed = useGoodsFeed()
  const key = `${store.userInfo.userId} ${useViewedShop().othersid}`
  const last = known.get(key)
  const extras = reactive<Shown['extras']>(last?.extras ?? {})
  if (last) {
    const { header, rows } = last
    head.header.value = header
    Object.assign(feed.list, { rows, waiting: false, empty: !rows.length })
  }

  watch([head.header, () => feed.list.rows], ([header, rows]) => {
    if (!header || feed.list.waiting || feed.filtered.value) return
    known.delete(key)
    known.set(key, { header, rows: rows.slice(0, 10), extras })
    if (known.size > mostKnown) known.delete(known.keys().next().value!)
  })

  return { ...head, ...feed, extras, isKnown: Boolean(last) }
}
export type MallHome = ReturnType<typeof useMallHome>
