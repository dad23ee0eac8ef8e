/*
 * Turns requests about mall orders into calls on the order domain, from making and preparing an
 * order to paying, shipping and reading it. The handlers rename fields, wrap results in the shape
 * of the contract and pass the caller on; none of them checks the caller's role itself. An order
 * starts in orderSubmit or shopCarSubmit, and the orderId they answer is what the later calls
 * name. Shipping and correcting a parcel both end in announceParcel, which needs the phone that
 * the step before it returns.
 */
import { mallOrderApi } from '@contract/families/mallOrderApi'
import { answerTo } from '@contract/rules/application'
import { paymentCodes } from '@contract/rules/mallOrder'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import { announceParcel, traceOf } from '../domain/orders/couriers'
import {
  addressToChange,
  answerAddressChange,
  askForAddress,
  checkAddressWish,
} from '../domain/orders/addressChanges'
import { checkout } from '../domain/orders/checkout'
import { cancelOrder, closeBySeller, hideOrder } from '../domain/orders/end'
import { makeOrder, orderFromCart } from '../domain/orders/make'
import {
  collectOffline,
  payByProvider,
  payFromGoodsMoney,
  payFromStoredValue,
  payFromWallet,
} from '../domain/orders/pay'
import {
  applyCoupon,
  cancelCoupon,
  changeAmounts,
  chooseAddress,
  settleOutside,
  useDefaultAddress,
} from '../domain/orders/prepare'
import {
  detailForBuyer,
  detailForDistributor,
  detailForSeller,
  listForBuyer,
  listForDistributor,
  listForSeller,
  roleIn,
} from '../domain/orders/read'
import { confirmReceipt, correctParcel, shipParcels } from '../domain/orders/ship'

export default answer(mallOrderApi, {
  async orderSubmit({ productId, list, staffId, expertId }, { caller, db }) {
    // All lines share one productId. A line may name its size as skuId or shopSkuId: the first
    // wins unless it is null or missing, so an empty skuId is kept and doesn't give way to
    // shopSkuId.
    const wanted = list.map(({ skuId, shopSkuId, num }) => ({
      productId,
      skuId: skuId ?? shopSkuId ?? '',
      num,
    }))
    return { orderId: await makeOrder(db, caller, wanted, { staffId, expertId }) }
  },
  async shopCarSubmit({ list, staffId }, { caller, db }) {
    return { orderId: await orderFromCart(db, caller, list, { staffId }) }
  },

  jumpOrderPayment: ({ orderId }, { caller, db }) => checkout(db, caller, orderId),
  async updateDefaultReceiving({ orderId }, { caller, db }) {
    return { isRefresh: await useDefaultAddress(db, caller, orderId) }
  },
  updateOrderReceivingId: ({ orderId, receivingId }, { caller, db }) =>
    chooseAddress(db, caller, orderId, receivingId),
  // The remark is handed to settleOutside, so this call reaches further than its name tells; look
  // there before changing when it is sent.
  updateOrderRemark: ({ orderId, remark }, { caller, db }) =>
    settleOutside(db, caller, orderId, remark),
  applyCoupon: ({ orderId, couponId }, { caller, db }) =>
    applyCoupon(db, caller, orderId, couponId),
  cancelCoupon: ({ orderId }, { caller, db }) => cancelCoupon(db, caller, orderId),
  async orderPayment({ paymentMethod, orderTotalAmount, balance, ...sent }, { caller, db }) {
    // The rest of the form goes on with orderTotalAmount renamed to total. balance is held back
    // because only the storedValue branch takes it.
    const wish = { ...sent, total: orderTotalAmount }
    const payment = wordOf(paymentCodes, paymentMethod)
    // The two providers answer an order under a key of their own, alipay or wxpay. The other ways
    // are settled within this call and answer an empty object.
    if (payment === 'alipay') return { alipay: await payByProvider(db, caller, wish, payment) }
    if (payment === 'wechat') return { wxpay: await payByProvider(db, caller, wish, payment) }
    // The last branch takes whatever the four words don't name, so a new way of paying needs its
    // own branch before it.
    if (payment === 'wallet') await payFromWallet(db, caller, wish)
    else if (payment === 'storedValue') await payFromStoredValue(db, caller, wish, balance)
    else await payFromGoodsMoney(db, caller, wish)
    return {}
  },
  // The same function as the last branch of orderPayment, here with a split: a balance of 30 and a
  // distributorPrice of 70 ask for 30 from the wallet and 70 from the goods money.
  orderMixedPayment: ({ balance, distributorPrice, ...wish }, { caller, db }) =>
    payFromGoodsMoney(db, caller, wish, {
      fromWallet: balance,
      fromGoodsMoney: distributorPrice,
    }),

  async doGetMyPurchaseOrderListByBuys(wish, { caller, db }) {
    return { list: await listForBuyer(db, caller, wish) }
  },
  doGetMyPurchaseOrderDetailByBuys: ({ orderId }, { caller, db }) =>
    detailForBuyer(db, caller, orderId),
  cancelOrder: ({ orderId, reason, seen }, { caller, db }) =>
    cancelOrder(db, caller, orderId, reason, seen),
  confirmReceipt: ({ orderId, parcelIds }, { caller, db }) =>
    confirmReceipt(db, caller, orderId, parcelIds),
  // Buyer and seller end in the same hideOrder with the same arguments, so only the caller can
  // tell it whose list the order leaves.
  deleteOrderByBuyer: ({ orderId }, { caller, db }) => hideOrder(db, caller, orderId),
  sellerDeleteOrder: ({ orderId }, { caller, db }) => hideOrder(db, caller, orderId),
  jumpUpdateOrderReceiving: ({ orderId }, { caller, db }) => addressToChange(db, caller, orderId),
  updateOrderReceiving: ({ orderId, provinceId, cityId, regionId, address }, { caller, db }) =>
    askForAddress(db, caller, orderId, { provinceId, cityId, regionId, address }),

  async doGetMySalesOrderListBySupplier(wish, { caller, db }) {
    return { list: await listForSeller(db, caller, wish) }
  },
  doGetMySalesOrderDetail: ({ orderId }, { caller, db }) => detailForSeller(db, caller, orderId),
  // Answers the orderId it was given; what changeAmounts returns isn't passed on.
  async modifyOrderAmount({ orderId, goodsPrice, freight }, { caller, db }) {
    await changeAmounts(db, caller, orderId, { goodsPrice, freight })
    return { orderId }
  },
  closeOrderBySeller: ({ orderId, reason, seen }, { caller, db }) =>
    closeBySeller(db, caller, orderId, reason, seen),
  confirmCollectionOrder: ({ orderId }, { caller, db }) => collectOffline(db, caller, orderId),
  // addressModificationId picks the one change that is answered, and answerTo turns the state into
  // the answer the domain expects.
  examineAddressModification: ({ orderId, addressModificationId, state }, { caller, db }) =>
    answerAddressChange(db, caller, {
      orderId,
      id: addressModificationId,
      answer: answerTo(state),
    }),
  async deliverGoodsOrder({ orderId, distributionId, overWish, ...sent }, { caller, db }) {
    // Comes before shipping, so that a refusal over the address leaves the order as it was.
    await checkAddressWish(db, orderId, overWish)
    const { logisticsCode, logisticsCompany, logisticsNumber } = sent
    // Picked by name: other fields left in sent reach neither shipParcels nor announceParcel.
    const label = { logisticsCode, logisticsCompany, logisticsNumber }
    const { receivingPhone } = await shipParcels(db, caller, orderId, distributionId, label)
    // Last, because the phone comes from shipParcels and a parcel that failed to ship mustn't be
    // announced.
    await announceParcel(db, label, receivingPhone)
  },
  // A corrected label is announced again, just as a new one is. Here the label is all that remains
  // of the form.
  async updateOrderLogisticNumber({ orderId, distributionId, ...label }, { caller, db }) {
    const { receivingPhone } = await correctParcel(db, caller, orderId, distributionId, label)
    await announceParcel(db, label, receivingPhone)
  },

  async doGetMySalesOrderListByDistributor(wish, { caller, db }) {
    return { list: await listForDistributor(db, caller, wish) }
  },
  doGetMySalesOrderDetailByDistributor: ({ orderId }, { caller, db }) =>
    detailForDistributor(db, caller, orderId),

  doGetOrderRole: ({ orderId }, { caller, db }) => roleIn(db, caller, orderId),
  // The one handler here that takes no caller: the courier's code and the parcel's number alone
  // pick the trace.
  doGetKuaiDi: ({ logisticsCode, logisticsNumber }, { db }) =>
    traceOf(db, logisticsCode, logisticsNumber),
})
