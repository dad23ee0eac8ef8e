import { id, me, optional } from '../../fields'
import { answers, post } from '../../operation'

/** What a partner keeps with suppliers, in yuan. */
export interface GoodsPaymentBalance {
  price: string
  usePrice: string
  surplusPrice: string
  agencyFee: string
  useAgencyFee: string
  surplusAgencyFee: string
}

/** Of /api/shoppingMall/…: partner shops, experts, companies. */
export const partners = {
  /** With an order, what its supplier holds; else what all of them do. */
  doGetLoan: post({ userId: me, orderId: optional(id) }, answers<GoodsPaymentBalance>(), {
    reads: true,
  }),
}
