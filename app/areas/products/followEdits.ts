import type { MallProduct } from '@contract/families/shoppingMall/records'
import { onEvent } from '@/shell/events'
import './events'

/** A product that was edited changes in its list too; what only the viewer's row knew stays. */
export function followEdits(list: { rows: MallProduct[] }) {
  onEvent('changeProductInfo', (saved) => {
    const row = list.rows.find(({ shopProductId }) => shopProductId === saved.shopProductId)
    if (row) Object.assign(row, saved, { isLike: row.isLike, isSync: row.isSync })
  })
}
