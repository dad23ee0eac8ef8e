import { computed, reactive, watch } from 'vue'
import type { MallProduct, ShopHeader } from '@contract/families/shoppingMall/records'
import type { ShopCertificate } from '@contract/families/userInfoApi'
import { asItCame, productOf, type Product } from '@/areas/products/productWords'
import { useLastSeen } from '@/session/lastSeen'
import { homeKey } from '@/session/signInFirst'
import { inParts } from '@/shell/inParts'
import { useProductFeed } from './useProductFeed'
import { useShopHeader } from './useShopHeader'

/** Only what visitors see: the phone keeps it, and the owner's cards and bank have no place there. */
export type ShownCertificate = Pick<
  ShopCertificate,
  'realName' | 'businessLicense' | 'certificatesState'
>

interface Shown {
  header: ShopHeader
  /** The first ones, without a filter. */
  rows: MallProduct[]
  extras: {
    figures?: { new: number; all: number; payTrouble?: string }
    certificate?: ShownCertificate
  }
}

const known = new Map<string, Shown>()

/** The shop in view: its head and its products. */
export function useMallHome() {
  const head = useShopHeader()
  const feed = useProductFeed()
  const { last, keep } = useLastSeen(known, homeKey)
  const extras = reactive<Shown['extras']>(last?.extras ?? {})
  if (last) {
    const rows = last.rows.map(productOf)
    head.header.value = last.header
    feed.list.rows = rows
    feed.list.waiting = false
    feed.list.empty = !rows.length
  }

  /** Stays the same list as long as more products come below it. */
  const first = computed<Product[][]>((before) => inParts(feed.list.rows.slice(0, 10), 10, before))
  watch([head.header, () => first.value[0], extras], ([header, rows = []]) => {
    if (!header || feed.list.waiting || feed.filtered.value) return
    keep({ header, rows: rows.map(asItCame), extras })
  })

  return { ...head, ...feed, extras, isKnown: Boolean(last) }
}
export type MallHome = ReturnType<typeof useMallHome>
