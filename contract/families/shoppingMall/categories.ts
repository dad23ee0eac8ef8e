import { id, ids, list, me, money, needed, optional, record } from '../../fields'
import { answers, get, postJson } from '../../operation'
import type { CategoryLabel } from '../labelApi'

/** Of /api/shoppingMall/…: the category tree and special offers of a shop. */
export const categories = {
  /** The tree by which visitors look through a shop; for staff their company's. */
  doGetShopLabel: get({ userId: me, shopUserId: id }, answers<{ labelList: CategoryLabel[] }>()),
  /** Offers leave the zone and are regular products again, at the prices from before. */
  batchCheapMoveHome: postJson({ userId: me, list: ids(500) }, undefined, { right: 'publish' }),
  /** Regular products enter the zone: `price` is the offer price of a size, `marketPrice` the one before. */
  addShopDiscountProductA: postJson(
    {
      userId: me,
      shopProId: id,
      list: list(
        record({
          size: needed(60, '请选择尺码'),
          marketPrice: optional(money),
          price: optional(money),
        }),
        200,
      ),
    },
    undefined,
    { right: 'manage' },
  ),
}
