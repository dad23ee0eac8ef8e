import { id, ids, me, optional } from '../../fields'
import { answers, post, postJson } from '../../operation'

/** What a partner keeps with suppliers, in yuan. */
export interface GoodsPaymentBalance {
  price: string
  usePrice: string
  /** "" for an order that goods money can't pay. */
  surplusPrice: string
  agencyFee: string
  useAgencyFee: string
  surplusAgencyFee: string
}

/** Of /api/shoppingMall/…: partner shops, experts, companies. */
export const partners = {
  /**
   * Takes many goods of the company over: as copies, or to sell them for it. Besides the first
   * twenty, which one tap chooses, twenty more may have been chosen by hand.
   */
  batchCopyProductToShop: postJson({ userId: me, shopId: id, list: ids(40) }, undefined, {
    once: true,
  }),
  batchAddAgentProduct: postJson({ userId: me, shopUserId: id, list: ids(40) }, undefined, {
    once: true,
    right: 'resell',
  }),
  /** With an order, what its supplier holds; else what all of them do. */
  doGetLoan: post({ userId: me, orderId: optional(id) }, answers<GoodsPaymentBalance>(), {
    reads: true,
  }),
}
