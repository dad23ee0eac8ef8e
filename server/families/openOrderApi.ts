/*
 * Keeps a shop's billing book: customers, settings, bills, revenue records and transfers between
 * shops. Work on bills goes to billBook and the ready-made billBookHandlers; the handlers written
 * out here pass the caller or the caller's shopId to the billing domain. namedForBoth takes the
 * whole table before answer does. A sellerId in a request is dropped where it is met, so whose
 * book is meant follows from the session.
 */
import { openOrderApi } from '@contract/families/openOrderApi'
import { answer, type HandlersOf } from '../answer'
import { billBook, billBookHandlers, namedForBoth } from './billBook'
import { changeBook, sellerSetting } from '../domain/billing/book'
import { addCustomer, changeCustomer } from '../domain/billing/customers'
import { productFor } from '../domain/billing/goods'
import { sharedBill } from '../domain/billing/read'
import { deleteRecord } from '../domain/billing/revenue'
import {
  deleteTransfer,
  listTransfers,
  receiveTransfer,
  transferDetail,
  transferSheet,
  uploadAddress,
} from '../domain/billing/transfers'

export default answer(
  openOrderApi,
  namedForBoth<HandlersOf<typeof openOrderApi>>({
    ...billBookHandlers,
    // sellerId is taken off so that it can't travel on inside the form; the caller says whose
    // customer this becomes.
    addCustomer: ({ sellerId: _, ...form }, { caller, db }) => addCustomer(db, caller, form),
    updateCustomer: ({ sellerId: _, id, ...form }, { caller, db }) =>
      changeCustomer(db, caller, id, form),

    doGetSellerSetting: (_, { caller, db }) => sellerSetting(db, caller.shopId),
    async updateSellerSetting(form, { caller, db }) {
      // Only these four settings reach changeBook, two of them under shorter names; anything else
      // in the form stays behind.
      const { alipayAccount, wxpayAccount, logisticsNameList: couriers, staffList: staff } = form
      await changeBook(db, caller.shopId, { alipayAccount, wxpayAccount, couriers, staff })
    },

    doGetProductDetail: ({ productId }, { caller, db }) => productFor(db, caller.shopId, productId),
    doGetGoodsFreight: billBook.freight,

    // New and changed bills go through the same save, so the bill itself has to tell them apart.
    // What save returns isn't answered.
    async submitNewOrder(bill, context) {
      await billBook.save(bill, context)
    },
    async updateOrder(bill, context) {
      await billBook.save(bill, context)
    },
    doGetOrderList: billBook.list,
    exportOrderList: billBook.sheet,
    doGetOrderDetail: ({ orderId }, context) => billBook.detail(orderId, context),
    // No caller is passed: the bill is found by xsId and key alone, so it opens without a session.
    doGetSharedOrder: ({ xsId, key }, { db }) => sharedBill(db, xsId, key),
    updateOrderDeliverGoodsState: billBook.setDeliverable,

    doGetRevenueRecordsNumber: billBook.newRecord,
    // sellerId is dropped here as well; the context carries the shop.
    updateRevenueRecords: ({ sellerId: _, ...form }, context) => billBook.saveRecord(form, context),
    doGetRevenueRecordsDetailById: billBook.record,
    // The shopId goes along with the id, so the domain can hold the deletion to the caller's own
    // records.
    deleteRevenueRecordsDetailById: ({ id }, { caller, db }) => deleteRecord(db, caller.shopId, id),

    // This and the other transfer handlers each pass the caller's shopId, never a shop named in
    // the request.
    doGetTransferOrderList: (wish, { caller, db }) => listTransfers(db, caller.shopId, wish),
    async doGetTransferOrderUrl(_, { caller, db }) {
      return { url: await uploadAddress(db, caller.shopId) }
    },
    pullTransferOrder: ({ id }, { caller, db }) => receiveTransfer(db, caller.shopId, id),
    deleteTransferOrder: ({ id }, { caller, db }) => deleteTransfer(db, caller.shopId, id),
    doGetTransferOrderDetail: ({ id }, { caller, db }) => transferDetail(db, caller.shopId, id),
    exportTransferOrder: (wish, { caller, db }) => transferSheet(db, caller.shopId, wish),
  }),
)
