/*
 * Carries mall prices between screens through storage: the table's rows as one JSON text, and the
 * product's price of each kind under a key of its own. A full save writes both parts, while the
 * rows can also be replaced alone, which leaves the four prices as they were.
 */
import type { MallPriceRow } from '@contract/rules/draft'
import type { MallPriceKind, MallPriceTexts } from '@contract/rules/mallPriceTable'
import { storage } from '@/platform/storage'

/** Where the price table leaves its result for the editor of mall goods. */
const keys: Record<MallPriceKind, string> = {
  tagPrice: 'tagPrice',
  marketPrice: 'mallmarketPrice',
  price: 'malldiscountPrice',
  partnerPrice: 'partnerPrice',
}
const rowsKey = 'addinfo'
const kinds = Object.keys(keys) as MallPriceKind[]

export const draftPrices = {
  /** Undefined: the table was never saved for this product. */
  rows(): MallPriceRow[] | undefined {
    const text = storage.get<string>(rowsKey)
    return text ? JSON.parse(text) : undefined
  },
  // A price that was never stored reads as '', so each kind has a text.
  read: () =>
    Object.fromEntries(
      kinds.map((kind) => [kind, String(storage.get(keys[kind]) ?? '')]),
    ) as MallPriceTexts,
  save(rows: MallPriceRow[], prices: MallPriceTexts) {
    storage.set(rowsKey, JSON.stringify(rows))
    for (const kind of kinds) storage.set(keys[kind], prices[kind])
  },
  saveRows: (rows: MallPriceRow[]) => storage.set(rowsKey, JSON.stringify(rows)),
  clear() {
    for (const key of [rowsKey, ...Object.values(keys)]) storage.remove(key)
  },
}
