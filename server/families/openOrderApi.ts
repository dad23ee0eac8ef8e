import { openOrderApi } from '@contract/families/openOrderApi'
import { yuan } from '@contract/rules/money'
import { answer } from '../answer'
import { billBookHandlers } from './billBook'
import { saveBill, setDeliverable } from '../domain/billing/bills'
import { changeBook, sellerSetting } from '../domain/billing/book'
import { addCustomer, changeCustomer } from '../domain/billing/customers'
import { productFor } from '../domain/billing/goods'
import { billDetail, billSheet, listBills, sharedBill } from '../domain/billing/read'
import { deleteRecord, newRecord, recordDetail, saveRecord } from '../domain/billing/revenue'
import {
  deleteTransfer,
  listTransfers,
  receiveTransfer,
  transferDetail,
  transferSheet,
  uploadAddress,
} from '../domain/billing/transfers'
import { freightOfGoods } from '../domain/billing/terms'
import type { Context } from '../context'
import type { Received } from '@contract/fields'

const save = async (
  { order, goods }: Received<typeof openOrderApi.submitNewOrder.fields>,
  { caller, db }: Context,
) => {
  const { buyId: customerId, buyName: customerName, isDeliverGoods: deliverable, ...form } = order
  await saveBill(db, caller.shopId, { ...form, customerId, customerName, deliverable, goods })
}

export default answer(openOrderApi, {
  ...billBookHandlers,
  addCustomer: ({ sellerId: _, ...form }, { caller, db }) => addCustomer(db, caller, form),
  updateCustomer: ({ sellerId: _, id, ...form }, { caller, db }) =>
    changeCustomer(db, caller, id, form),

  doGetSellerSetting: (_, { caller, db }) => sellerSetting(db, caller.shopId),
  async updateSellerSetting(form, { caller, db }) {
    const { alipayAccount, wxpayAccount, logisticsNameList: couriers, staffList: staff } = form
    await changeBook(db, caller.shopId, { alipayAccount, wxpayAccount, couriers, staff })
  },

  doGetProductDetail: ({ productId }, { caller, db }) => productFor(db, caller.shopId, productId),
  async doGetGoodsFreight({ buyId: customerId, address, list }, { caller, db }) {
    return { freight: yuan(await freightOfGoods(db, caller.shopId, { customerId, address }, list)) }
  },

  submitNewOrder: save,
  updateOrder: save,
  doGetOrderList: ({ buyId: customerId, ...wish }, { caller, db }) =>
    listBills(db, caller.shopId, { ...wish, customerId }),
  exportOrderList: ({ buyId: customerId, ...wish }, { caller, db }) =>
    billSheet(db, caller.shopId, { ...wish, customerId }),
  doGetOrderDetail: ({ orderId }, { caller, db }) => billDetail(db, caller.shopId, orderId),
  doGetSharedOrder: ({ xsId, key }, { db }) => sharedBill(db, xsId, key),
  updateOrderDeliverGoodsState: ({ id, state }, { caller, db }) =>
    setDeliverable(db, caller.shopId, id, state),

  doGetRevenueRecordsNumber: ({ buyId, buyName }, { caller, db }) =>
    newRecord(db, caller.shopId, buyId, buyName),
  updateRevenueRecords: (form, { caller, db }) =>
    saveRecord(db, caller.shopId, form.id, {
      billCode: form.orderCode,
      customerId: form.buyId,
      ourAccount: form.ourAccount,
      statementDate: form.statementDate,
      amount: form.amountCollected,
      remark: form.moneyRemark,
      confirmed: form.confirmed,
      version: form.version,
      draftId: form.draftId,
    }),
  doGetRevenueRecordsDetailById: ({ id }, { caller, db }) => recordDetail(db, caller.shopId, id),
  deleteRevenueRecordsDetailById: ({ id }, { caller, db }) => deleteRecord(db, caller.shopId, id),

  doGetTransferOrderList: (wish, { caller, db }) => listTransfers(db, caller.shopId, wish),
  async doGetTransferOrderUrl(_, { caller, db }) {
    return { url: await uploadAddress(db, caller.shopId) }
  },
  pullTransferOrder: ({ id }, { caller, db }) => receiveTransfer(db, caller.shopId, id),
  deleteTransferOrder: ({ id }, { caller, db }) => deleteTransfer(db, caller.shopId, id),
  doGetTransferOrderDetail: ({ id }, { caller, db }) => transferDetail(db, caller.shopId, id),
  exportTransferOrder: (wish, { caller, db }) => transferSheet(db, caller.shopId, wish),
})
