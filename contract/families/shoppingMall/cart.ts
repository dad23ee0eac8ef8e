import { me } from '../../fields'
import { answers, get } from '../../operation'

/** Of /api/shoppingMall/…: the mall cart. */
export const cart = {
  doGetShopCarGoodsNum: get({ userId: me }, answers<{ num: number }>()),
}
