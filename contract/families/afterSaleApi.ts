import {
  id,
  int,
  me,
  needed,
  oneOf,
  optional,
  scrolling,
  pictures,
  text,
  unspaced,
} from '../fields'
import { answers, get, post } from '../operation'
import { needs } from '../rules/needs'
import {
  afterSaleKinds,
  afterSaleStates,
  caseAnswers,
  type CaseTimes,
  type Silence,
} from '../rules/afterSale'
import type { AheadBack, WayBack } from '../rules/payment'

/** A buyer's wish to have the money for an item back, and what became of it. Amounts are yuan. */
export interface AfterSaleCase extends CaseTimes {
  afterSaleId: string
  orderId: string
  /** "1" only the money, "2" the goods back for it. */
  isReturnGoods: string
  state: string
  reason: string
  explanation: string
  /** Addresses joined by commas. */
  images: string
  /** The refund, due or paid. */
  returnPrice: string
  wayBack: WayBack
  /** Missing where all that was paid ahead goes back there. */
  aheadBack?: AheadBack
  /** What a coupon or a lower price for the whole order took off the item; "0" for nothing. */
  savedPrice: string
  /** The partner's commission in it, for sellers and partners; an expert reads the own. */
  rebate: string
  goodsPrice: string
  num: string
  color: string
  size: string
  skuImage: string
  productName: string
  shopName: string
  sellerId: string
  /** The buyer by the names of the lists, and again by those of the details. */
  userHead: string
  userName: string
  buyId: string
  buyHead: string
  buyName: string
  /** "" unless a partner sold it. */
  distributionOrderId: string
  distributorUserId: string
  paymentMethod: string
  /** Buyer and seller settle the money between themselves. */
  offline: boolean
  silence: Silence
  /** "2": there are pictures to be seen although no goods come back. */
  types: string
  createTime: string
  examineTime: string
  examineRemark: string
  returnTime: string
  /** The address to which the goods go back; "" until that is settled. */
  allAddress: string
  receivingName: string
  receivingPhone: string
  /** "" until the goods are posted. */
  logisticsCode: string
  logisticsNumber: string
  logisticsName: string
  logisticsCompany: string
}

const ofCase = { userId: me, afterSaleId: id }
const listed = answers<{ list: AfterSaleCase[] }>()
const ofMine = { userId: me, ...scrolling }
const byState = { ...ofMine, queryState: optional(int(0, 5)) }

export const afterSaleApi = {
  doGetMyAfterSaleListBuyId: get(ofMine, listed),
  doGetMyAfterSaleListBySupplier: get(byState, listed),
  doGetMyAfterSaleListByDistributor: get(byState, listed),
  /** For its buyer, its supplier, and the partner and the expert who sold it. */
  doGetAfterSaleDetail: get(ofCase, answers<AfterSaleCase>()),

  initiateAfterSalesApplication: post(
    {
      userId: me,
      type: oneOf(...Object.values(afterSaleKinds)),
      orderId: id,
      orderDetailId: id,
      reason: needed(50, needs.refund.reason),
      explanation: text(500),
      images: pictures(3),
    },
    answers<{ afterSaleId: string }>(),
    { once: true },
  ),
  afterSaleReturnGoods: post({
    ...ofCase,
    logisticsCode: needed(40, needs.returnParcel.logisticsCode),
    logisticsNumber: unspaced(60),
  }),
  cancelAfterSale: post(
    {
      ...ofCase,
      /** The state under which the button stood. */
      seen: optional(oneOf(...Object.values(afterSaleStates))),
    },
    undefined,
    { forgets: 'initiateAfterSalesApplication' },
  ),

  /** The buyer has got the money, outside the app. */
  confirmRefund: post(ofCase),

  /** Goods that are granted come back to one of the seller's addresses. */
  reviewAfterSalesApplication: post({
    ...ofCase,
    type: oneOf(...Object.values(caseAnswers)),
    examineRemark: text(500),
    receivingId: optional(id),
  }),
  afterSaleConfirmReceipt: post(ofCase),
  sellerDeletedAfterSale: post(ofCase),
}
