/*
 * Serves the orders of an album: lists for both sides, the seller's changes, orders shared by
 * link, sales figures and the writing of new bills. Some domain functions are the mall's too;
 * collectOffline, changeAmounts, correctParcel and shipParcels get inOwnAlbum(caller) here in
 * place of the plain caller. A bill grows over several calls: lines are set or dropped, read back
 * with their freight, and made into an order by sellerCreateOrder. Where parcels are shipped or
 * corrected, announceParcel follows.
 */
import { orderApi } from '@contract/families/orderApi'
import { answer } from '../answer'
import { albumPayments, clearings, orderSides } from '@contract/rules/albumOrder'
import { yuan } from '@contract/rules/money'
import { readAccount } from '../domain/accounts/accounts'
import { beyondStock } from '../domain/album/spec'
import {
  billableProducts,
  billAgain,
  dropFromBill,
  freightOfBill,
  makeBill,
  pendingBill,
  setBillLines,
} from '../domain/orders/album/bill'
import { exportOrders } from '../domain/orders/album/export'
import { previewOrder, putOrderInCart } from '../domain/orders/album/buy'
import {
  changeDelivery,
  changeQuantity,
  chooseReceiver,
  clearSales,
  closeAlbumOrder,
  hideSales,
  inOwnAlbum,
  refundSale,
  stepSale,
} from '../domain/orders/album/change'
import {
  albumOrder,
  countAlbumSales,
  deliveryOf,
  listAlbumOrders,
  sharedOrder,
  traceOfOrder,
} from '../domain/orders/album/read'
import { claimByPhone, parcelsTo } from '../domain/orders/album/shared'
import { announceParcel, courierCompanies } from '../domain/orders/couriers'
import { freightRules } from '../domain/orders/freight'
import { collectOffline, payByProvider } from '../domain/orders/pay'
import { changeAmounts } from '../domain/orders/prepare'
import { confirmReceipt, correctParcel, shipParcels } from '../domain/orders/ship'

export default answer(orderApi, {
  async doGetLogisticsCompany() {
    return { list: courierCompanies }
  },

  // Sales and purchases come from one listing; the word passed picks the side.
  async doGetMySalesOrderList(wish, { caller, db }) {
    return { list: await listAlbumOrders(db, caller, 'seller', wish) }
  },
  async doGetMyPurchaseOrderList(wish, { caller, db }) {
    return { list: await listAlbumOrders(db, caller, 'buyer', wish) }
  },
  async doGetSharedOrder({ orderId, key }, { caller, db }) {
    // Its customer may have signed in long before the order was written.
    if (caller.userId) await claimByPhone(db, caller.userId)
    // Read after the claim, so that an order just claimed is already seen as the caller's. Someone
    // without a session comes straight here with the key.
    return sharedOrder(db, caller, orderId, key)
  },
  async paySharedOrder({ paymentMethod, orderTotalAmount: total, ...wish }, { caller, db }) {
    // payByProvider takes the same form as for mall orders. A shared order brings no remark or
    // payment password, so they go in blank.
    const sent = { ...wish, total, remark: '', payPassword: '' }
    // Anything but alipay is paid by WeChat.
    return paymentMethod === albumPayments.alipay
      ? { alipay: await payByProvider(db, caller, sent, 'alipay') }
      : { wxpay: await payByProvider(db, caller, sent, 'wechat') }
  },
  // There is no caller: the address is handed on with the wish instead.
  findParcels: async (wish, { db, from }) => ({ list: await parcelsTo(db, wish, from) }),
  doGetOrderDetail: ({ orderId }, { caller, db }) => albumOrder(db, caller, orderId),
  closeMyOrder: ({ orderId, goodsBack, seen }, { caller, db }) =>
    closeAlbumOrder(db, caller, orderId, goodsBack, seen),
  confirmCollectionOrder: ({ orderId }, { caller, db }) =>
    collectOffline(db, inOwnAlbum(caller), orderId),
  async orderRefund({ orderId }, { caller, db }) {
    // Mind the direction: 0 where refundSale answers yes, 1 where it answers no.
    return { state: (await refundSale(db, caller, orderId)) ? 0 : 1 }
  },
  // Suspending and recovering are one step function with opposite words.
  pendingOrders: ({ orderId }, { caller, db }) => stepSale(db, caller, orderId, 'suspend'),
  recoveryOrders: ({ orderId }, { caller, db }) => stepSale(db, caller, orderId, 'recover'),
  async updateOrderAmountV2({ orderId, goodsPrice, freight }, { caller, db }) {
    await changeAmounts(db, inOwnAlbum(caller), orderId, { goodsPrice, freight })
    return { orderId }
  },
  // Sets the goods price alone, from the field called orderTotalAmount; updateOrderAmountV2 passes
  // the freight as well.
  updateOrderAmount: ({ orderId, orderTotalAmount }, { caller, db }) =>
    changeAmounts(db, inOwnAlbum(caller), orderId, { goodsPrice: orderTotalAmount }),
  // What remains of the form as size picks the line of the order; num and goodsBack say what
  // happens to it.
  updateOrderDetailSku: ({ orderId, num, goodsBack, ...size }, { caller, db }) =>
    changeQuantity(db, caller, orderId, size, { num, goodsBack }),
  async updateLogistics({ orderId, ...label }, { caller, db }) {
    const own = inOwnAlbum(caller)
    // undefined stands where mall orders name a distributionId; the requests here have none.
    const { receivingPhone } = await correctParcel(db, own, orderId, undefined, label)
    await announceParcel(db, label, receivingPhone)
  },
  async deliverGoodsOrder({ orderId, ...label }, { caller, db }) {
    // Read first for the courier the order already names. An empty code in the form falls back to
    // it too, since || passes over ''.
    const { logisticsCode } = await albumOrder(db, caller, orderId)
    const sent = { ...label, logisticsCode: label.logisticsCode || logisticsCode }
    const own = inOwnAlbum(caller)
    const { receivingPhone } = await shipParcels(db, own, orderId, undefined, sent)
    // Announces the completed label, not the form's, which may lack the courier.
    await announceParcel(db, sent, receivingPhone)
  },
  confirmReceipt: ({ orderId }, { caller, db }) => confirmReceipt(db, caller, orderId),
  // With the type named, the listed orders are hidden; with another type the days in the form
  // decide and orderIds is ignored.
  deletedOrder: ({ type, orderIds, ...days }, { caller, db }) =>
    type === clearings.named ? hideSales(db, caller, orderIds) : clearSales(db, caller, days),
  anotherOrderByBuy: ({ orderId: oldOrderId, receivingId }, { caller, db }) =>
    previewOrder(db, caller, { oldOrderId }, receivingId),
  putOrderInCart: ({ orderId }, { caller, db }) => putOrderInCart(db, caller, orderId),

  doGetLogisticsList: ({ orderId }, { caller, db }) => traceOfOrder(db, caller, orderId),
  doGetOrderDetailByDelivery: ({ orderId }, { caller, db }) => deliveryOf(db, caller, orderId),
  updateOrderDetail: ({ orderId, ...to }, { caller, db }) =>
    changeDelivery(db, caller, orderId, to),

  chooseReceiver: ({ orderId, receivingId }, { caller, db }) =>
    chooseReceiver(db, caller, orderId, receivingId),

  async jumpCreateOrderHome(_, { caller, db }) {
    // orderNum is taken off so that it doesn't slip into the reply with the other counts in
    // waiting.
    const { figures, orderNum: _all, ...waiting } = await countAlbumSales(db, caller)
    const { name } = await readAccount(db, caller.userId)
    // The order of the names has to match the order of the figures. Each income goes from cents to
    // yuan: 20000 becomes 200.
    const [mon, week, day] = [figures.mon, figures.week, figures.day].map(({ albumIncome }) =>
      yuan(albumIncome),
    )
    const stock = (await beyondStock(db, caller.userId)) ? 1 : 0
    // stock comes after the spread, so this flag wins over a count of the same name.
    return { name, mon: mon!, week: week!, day: day!, ...waiting, stock }
  },
  // Anything but sold is exported as the buyer's side.
  exportOrder: ({ type, ...wish }, { caller, db }) =>
    exportOrders(db, caller, type === orderSides.sold ? 'seller' : 'buyer', wish),

  doGetMyProductAndOrderProduct: ({ queryKey: text, limit, offset, after }, { caller, db }) =>
    billableProducts(db, caller, { text, limit, offset, after }),
  addOrderProductSku: ({ list }, { caller, db }) => setBillLines(db, caller, list),
  async addOrderProductSkuDelete({ productId }, { caller, db }) {
    await dropFromBill(db, caller, productId)
  },
  // One changed line goes the same way as many, as a list of one, without the sellerId.
  addOrderProductSkuUpdate: ({ sellerId: _, ...line }, { caller, db }) =>
    setBillLines(db, caller, [line]),
  async doGetCreateOrderProductSkuList(_, { caller, db }) {
    return { list: await pendingBill(db, caller) }
  },
  async doGetCreateOrderFreightRule({ address }, { caller, db }) {
    // Loads the shop's rules and gives back a function that picks the one for a place. Only the
    // address is known here, so the region stays empty.
    const ruleTo = await freightRules(db, caller.shopId)
    return ruleTo({ region: '', address })
  },
  async doGetCreateOrderProductFreight({ receivingId }, { caller, db }) {
    return { freight: yuan(await freightOfBill(db, caller, receivingId)) }
  },
  anotherOrderBySeller: ({ orderId }, { caller, db }) => billAgain(db, caller, orderId),
  // The last step of a bill: the form goes on as it is, with only the total renamed.
  sellerCreateOrder: ({ orderTotalAmount: total, ...bill }, { caller, db }) =>
    makeBill(db, caller, { ...bill, total }),
})
