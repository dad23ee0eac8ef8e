import {
  id,
  int,
  list,
  me,
  money,
  needed,
  oneOf,
  optional,
  scrolling,
  record,
  text,
  texts,
  unspaced,
} from '../fields'
import { answers, get, post, postJson } from '../operation'
import { needs } from '../rules/needs'
import { mallStates } from '../rules/mallOrder'
import type { AheadBack, WayBack } from '../rules/payment'

/** One colour and size of a product in an order. Amounts are yuan. */
export interface MallOrderItem {
  orderDetailId: string
  /** "" while it has no after-sale case. */
  afterSaleId: string
  productId: string
  mainImage: string
  productName: string
  productCode: string
  color: string
  size: string
  num: string
  /** The price of one for this buyer; the other two are for the eyes of its party. */
  price: string
  goodsPrice: string
  originalGoodsPrice: string
  tagPrice: string
  rebate: string
  /** The refund for the whole line. */
  returnPrice: string
  /** What a coupon or a lower price for the whole order took off the item; "0" for nothing. */
  savedPrice: string
  /** "1" no case, "2" open, "3" refunded, "4" withdrawn. */
  state: string
  /** The state of its package, on which a refund depends. */
  packageState: string
  isReturnGoods: string
  /** How far its latest case is, as in `afterSaleStates`; "" without one. */
  caseState: string
}

interface Parcel {
  logisticsCode: string
  logisticsCompany: string
  logisticsName: string
  /** "" until it is shipped. */
  logisticsNumber: string
}

/** The part of an order that one supplier sends. */
export interface MallOrderPackage extends Parcel {
  id: string
  supplierUserId: string
  supplierUserName: string
  /** Nobody is there any more to take goods back. */
  supplierHasLeft?: boolean
  supplierUserPhone: string[]
  state: string
  reason: string
  rebate: string
  list: MallOrderItem[]
}

interface OrderFacts {
  orderId: string
  /** "1" the shop's own goods, "2" sold by a partner. */
  orderType: string
  paymentMethod: string
  /** Nobody paid real money: the server only plays the providers. */
  isPlayed: boolean
  pricechange: boolean
  expertId: string
  reason: string
  remark: string
  /** When it was made, in milliseconds. */
  time: number
  createTime: string
  /** "" until it is paid. */
  payTime: string
  goodsPrice: string
  freight: string
  orderPrice: string
  /** The part of it that came back; "0" for nothing. */
  refundedPrice: string
  num: string
  sellerId: string
  sellerName: string
  sellerHead: string
  buyId: string
  buyName: string
  buyHead: string
  distributionId: string
  distributorUserId: string
  distributorUserName: string
}

interface OrderDetailFacts extends OrderFacts {
  deliveryTime: string
  receivingTime: string
  closeTime: string
  wayBack: WayBack
  /** Missing where all that was paid ahead goes back there. */
  aheadBack?: AheadBack
  goodsAfterDiscountPrice: string
  couponPrice: string
  rebate: string
  discountStr: string
  expertRebate: string
  expertMyself: boolean
  specialDisplayAmount: string
  receivingId: string
  receivingName: string
  receivingPhone: string
  receivingAddress: string
  sellerPhone: string[]
  buyPhone: string[]
  distributorUserPhone: string[]
}

export interface BuyerOrderRow extends OrderFacts {
  orderStatus: string
  /** The latest wish for another address: "1" asked, "2" approved, "3" rejected, "" none. */
  state: string
  addressModificationId: string
  list: MallOrderItem[]
}

/** A buyer's latest wish for another address, in the states of a row's `state`. */
export interface AddressWish {
  addressModificationId: string
  state: string
  allAddress: string
}

export interface SellerOrderRow extends OrderFacts {
  orderStatus: string
  distributionOrderId: string
  map: AddressWish
  list: MallOrderItem[]
}

export interface DistributorOrderRow extends OrderFacts {
  orderStatus: string
  orderGoodsNum: string
  orderRebate: string
  list: MallOrderPackage[]
}

/** These two name the state `orderStatue`. */
export interface BuyerOrderDetail extends OrderDetailFacts {
  orderStatue: string
  map: AddressWish
  list: MallOrderPackage[]
}

export interface DistributorOrderDetail extends BuyerOrderDetail {
  deliveryTimeList: { time: string; name: string }[]
}

export interface SellerOrderDetail extends OrderDetailFacts, Parcel {
  orderStatus: string
  map: AddressWish
  list: MallOrderItem[]
}

/** An unpaid order as the checkout shows it. */
export interface MallCheckout {
  orderId: string
  list: (Pick<MallOrderItem, 'mainImage' | 'productName' | 'color' | 'size' | 'num'> & {
    originalGoodsPrice: string
    /** 合伙人价 */
    price: string
  })[]
  total: string
  goodsTotalPrice: string
  freight: string
  couponId: string
  couponPrice: string
  /** The buyer's own for these goods: all, those that can be used now, and what the best one takes off. */
  coupons: { total: number; usable: number; saves: string }
  orderTotalAmount: string
  phone: string
  isPayPassword: boolean
  walletBalance: string
  /** What a partner has left at the supplier of these goods; "" where it isn't offered. */
  goodsMoney: string
  /** The buyer's stored value at this shop, with the bonus; "" where it can't pay the order. */
  storedValue: string
  isOfflineOrder: boolean
  surplusAgencyStr: string
  sellerUserId: string
  receivingId: string
  receivingName: string
  receivingPhone: string
  address: string
}

/** A provider's order string, for the phone's payment as it is. */
export interface PaymentStart {
  alipay?: string
  wxpay?: string
}

export interface TrackingResult {
  /** As in `trackingStates`. */
  state: number
  /** The latest first. */
  list: { time: string; context: string }[]
}

const orderList = {
  userId: me,
  queryStatus: optional(int(0, 6)),
  queryKey: text(60),
  ...scrolling,
}
const ofOrder = { userId: me, orderId: id }

/** The state under which a button stood. Where it is missing, whatever stands now is meant. */
const seen = optional(oneOf(...Object.values(mallStates)))

export const mallOrderApi = {
  /** Buys at once: an unpaid order of the chosen colours and sizes of one product. */
  orderSubmit: postJson(
    {
      userId: me,
      productId: id,
      sellerUserId: optional(id),
      staffId: optional(id),
      expertId: optional(id),
      list: list(
        record({ skuId: optional(id), shopSkuId: optional(id), num: int(0, 100_000) }),
        200,
      ),
    },
    answers<{ orderId: string }>(),
    { once: true },
  ),
  /** An unpaid order of cart lines of one seller, with the counts that the cart holds. */
  shopCarSubmit: postJson(
    {
      userId: me,
      staffId: optional(id),
      list: list(record({ sellerId: id, productId: id, skuId: id }), 500),
    },
    answers<{ orderId: string }>(),
    { once: true, forgets: 'shoppingMall/insertShopCar' },
  ),

  jumpOrderPayment: post(ofOrder, answers<MallCheckout>(), { reads: true }),
  /** Puts the buyer's default address on an order that has none. */
  updateDefaultReceiving: post({ orderId: id }, answers<{ isRefresh: boolean }>()),
  updateOrderReceivingId: post({ receivingId: id, orderId: id }),
  /** The buyer settles an order outside the app, with this remark; any other has it in its payment. */
  updateOrderRemark: post({ ...ofOrder, remark: text(500) }),
  /** Takes the place of another coupon. */
  applyCoupon: post({ ...ofOrder, couponId: id }),
  cancelCoupon: post({ ...ofOrder, couponId: optional(id) }),
  /** 1 Alipay and 2 WeChat begin a payment; 4 wallet, 8 goods money and 9 stored value pay at once. */
  orderPayment: post(
    {
      ...ofOrder,
      paymentMethod: oneOf('1', '2', '4', '8', '9'),
      payPassword: text(6),
      remark: text(2000),
      /** The sum that the buyer was shown: after a change of price the payment is refused. */
      orderTotalAmount: optional(money),
      /** The wallet's part beside stored value that doesn't reach, as the buyer was shown it. */
      balance: optional(money),
    },
    answers<PaymentStart>(),
    { once: true },
  ),
  /** From goods money, which a seller may have left from before, and for the rest the wallet. */
  orderMixedPayment: post(
    {
      ...ofOrder,
      remark: text(2000),
      payPassword: text(6),
      balance: money,
      distributorPrice: money,
    },
    undefined,
    { right: ['resell', 'publish'], once: true },
  ),

  doGetMyPurchaseOrderListByBuys: get(orderList, answers<{ list: BuyerOrderRow[] }>()),
  doGetMyPurchaseOrderDetailByBuys: get(ofOrder, answers<BuyerOrderDetail>()),
  cancelOrder: post({ ...ofOrder, reason: text(200), seen }),
  /** The parcels that the buyer saw on their way; without any it means all that are. */
  confirmReceipt: post({ ...ofOrder, parcelIds: texts(50) }),
  deleteOrderByBuyer: post(ofOrder),
  /** Hides an order from the lists of whoever asks, buyers too. */
  sellerDeleteOrder: post({ ...ofOrder, distributionId: optional(id) }),
  /** `state` is set where a wish for another address can't be sent now. */
  jumpUpdateOrderReceiving: get(ofOrder, answers<{ address: string; state: string }>()),
  updateOrderReceiving: post(
    {
      ...ofOrder,
      provinceId: id,
      cityId: id,
      regionId: id,
      address: needed(200, needs.otherAddress.address),
    },
    undefined,
    { once: true },
  ),

  doGetMySalesOrderListBySupplier: get(
    { ...orderList, staffId: optional(id) },
    answers<{ list: SellerOrderRow[] }>(),
  ),
  doGetMySalesOrderDetail: get(ofOrder, answers<SellerOrderDetail>()),
  /** An empty amount stays as it is. */
  modifyOrderAmount: post(
    { ...ofOrder, freight: optional(money), goodsPrice: optional(money) },
    answers<{ orderId: string }>(),
  ),
  closeOrderBySeller: post({ ...ofOrder, reason: text(200), seen }),
  confirmCollectionOrder: post(ofOrder),
  examineAddressModification: post({
    ...ofOrder,
    addressModificationId: id,
    state: oneOf('2', '3'),
  }),
  deliverGoodsOrder: post({
    ...ofOrder,
    logisticsCode: text(40),
    logisticsNumber: unspaced(60),
    logisticsCompany: text(60),
    distributionId: optional(id),
    /** The buyer's wish for another address over which the seller sends it; "" where none was seen. */
    overWish: text(40),
  }),
  updateOrderLogisticNumber: post({
    ...ofOrder,
    logisticsCode: text(40),
    logisticsNumber: unspaced(60),
    distributionId: optional(id),
  }),

  doGetMySalesOrderListByDistributor: get(orderList, answers<{ list: DistributorOrderRow[] }>()),
  doGetMySalesOrderDetailByDistributor: get(ofOrder, answers<DistributorOrderDetail>()),

  /** `role` as in `orderRoles`; `album`: the order is one of posts. */
  doGetOrderRole: get(ofOrder, answers<{ role: number; album: boolean }>()),
  doGetKuaiDi: get(
    { logisticsCode: text(40), logisticsNumber: text(60), phone: text(40) },
    answers<TrackingResult>(),
  ),
}
