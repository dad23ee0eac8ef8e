import { id, me, oneOf, paging, time } from '../../fields'
import { answers, post } from '../../operation'

/** A movement of goods money or of the agency fee. */
export interface GoodsPaymentRecord {
  id: string
  title: string
  time: string
  /** Signed: "+20.00", "-5.00". */
  priceStr: string
}

export interface GoodsPaymentDetail extends GoodsPaymentRecord {
  shopName: string
  category: number
  orderId: string
  remark: string
}

/** Of /api/shoppingMall/…: what a partner has paid in ahead. */
export const wallet = {
  /** "2" goods money, "3" what came back of the agency fee. */
  doGetPaymentGoodsRecordList: post(
    { userId: me, moneyType: oneOf('2', '3'), startTime: time, endTime: time, ...paging },
    answers<{ list: GoodsPaymentRecord[] }>(),
    { reads: true },
  ),
  doGetPaymentGoodsRecordDetail: post({ id }, answers<GoodsPaymentDetail>(), { reads: true }),
}
