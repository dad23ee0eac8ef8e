import { id, me, money, oneOf, optional, text } from '../fields'
import { answers, post, postJson } from '../operation'
import type { PaymentStart } from './mallOrderApi'
import type { AlbumOrderMade } from './orderApi'
import { orderSelection } from './shopCarApi'

export const shopCarV2Api = {
  /** Orders what was chosen in the cart, or the goods of an earlier order again, and begins to pay. */
  shopCarSubmitOrder: postJson(
    {
      userId: me,
      list: optional(orderSelection),
      oldOrderId: optional(id),
      /** 0 buyer and seller settle it, 1 Alipay, 2 WeChat, 4 wallet. */
      paymentMethod: oneOf('0', '1', '2', '4'),
      payPassword: text(6),
      receivingId: id,
      remark: text(2000),
      /** What the buyer was shown: after a change of price nothing is ordered. */
      orderTotalAmount: optional(money),
    },
    answers<AlbumOrderMade & PaymentStart>(),
    { once: true, forgets: 'shopCarApi/insertShopCar' },
  ),
  /** Pays an order that waits for it from the wallet. */
  orderPay: post(
    {
      orderId: id,
      paymentMethod: oneOf('4'),
      payPassword: text(6),
      /** What the buyer was shown: after a change of price nothing is paid. */
      orderTotalAmount: optional(money),
    },
    undefined,
    { once: true },
  ),
}
