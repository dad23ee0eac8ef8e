import type { Product } from './productWords'
import { onEvent } from '@/shell/events'
import './events'

/**
 * A product that was edited or left the shelf does so in its list too. Its editor doesn't know what
 * the viewer likes and has taken over: that stays.
 */
export function followEdits(list: { rows: Product[] }) {
  onEvent('changeProductInfo', (saved) => {
    const row = list.rows.find(({ shopProductId }) => shopProductId === saved.shopProductId)
    if (row)
      Object.assign(row, { ...saved, isLike: row.isLike, isSync: row.isSync } satisfies Product)
  })
  onEvent('unlistProduct', (id) => {
    list.rows = list.rows.filter(({ shopProductId }) => shopProductId !== id)
  })
}
