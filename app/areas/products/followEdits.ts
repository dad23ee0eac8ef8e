import type { MallProduct } from '@contract/families/shoppingMall/records'
import { onEvent } from '@/shell/events'
import './events'

/**
 * A product that was edited or left the shelf does so in its list too; what only the viewer's row
 * knew stays.
 */
export function followEdits(list: { rows: MallProduct[] }) {
  onEvent('changeProductInfo', (saved) => {
    const row = list.rows.find(({ shopProductId }) => shopProductId === saved.shopProductId)
    if (row) Object.assign(row, saved, { isLike: row.isLike, isSync: row.isSync })
  })
  onEvent('unlistProduct', (id) => {
    list.rows = list.rows.filter(({ shopProductId }) => shopProductId !== id)
  })
}
