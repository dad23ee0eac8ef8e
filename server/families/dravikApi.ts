import { dravikApi } from '@contract/families/dravikApi'
import type { Received } from '@contract/fields'
import { pickup } from '@contract/rules/bill'
import { yuan } from '@contract/rules/money'
import { needs } from '@contract/rules/needs'
import { answer } from '../answer'
import { billBookHandlers } from './billBook'
import type { Context } from '../context'
import { saveBill, setDeliverable } from '../domain/billing/bills'
import {
  addRegion,
  companyAccounts,
  customerKinds,
  priceLevels,
  regionsOf,
  writersOf,
} from '../domain/billing/book'
import { addCustomer, changeCustomer } from '../domain/billing/customers'
import { productFor } from '../domain/billing/goods'
import { billDetail, billSheet, listBills } from '../domain/billing/read'
import { newRecord, recordDetail, savePaymentWith, saveRecord } from '../domain/billing/revenue'
import { freightOfGoods } from '../domain/billing/terms'
import { stockByPlace, warehousesOf } from '../domain/billing/warehouses'
import { courierCompanies } from '../domain/orders/couriers'
import { refuse } from '../refusal'

/** Its customers buy at the prices of their level. */
const byLevel = { byLevel: true }

type Sent = Received<typeof dravikApi.submitNewOrder.fields>

async function save({ order, goods }: Sent, { caller, db }: Context) {
  const { xsId, khId: customerId, name, ckId, isDeliverGoods, createUserName: _, ...form } = order
  if (!form.logisticsName && form.freightMethod !== pickup) refuse(needs.companyBill.logisticsName)
  const written = {
    ...form,
    id: xsId,
    customerId,
    customerName: name,
    warehouseId: ckId,
    deliverable: isDeliverGoods,
    goods: goods.map(({ spbmId: skuId, ...line }) => ({
      skuId,
      ...line,
    })),
  }
  return saveBill(db, caller.shopId, written, byLevel)
}

export default answer(dravikApi, {
  ...billBookHandlers,
  addCustomer: (form, { caller, db }) => addCustomer(db, caller, form),
  updateCustomer: ({ khId, ...form }, { caller, db }) => changeCustomer(db, caller, khId, form),
  async doGetCustomerAndRegion(_, { caller, db }) {
    return { typeList: customerKinds, regionList: await regionsOf(db, caller.shopId) }
  },
  addRegion: ({ region }, { caller, db }) => addRegion(db, caller.shopId, region.trim()),
  async doGetPriceList(_, { caller, db }) {
    const levels = await priceLevels(db, caller.shopId)
    return { priceList: levels.map(({ name, key }) => ({ name, key })) }
  },

  async getWarehouseList(_, { caller, db }) {
    return { warehouseList: await warehousesOf(db, caller.shopId) }
  },
  async getStaffList(_, { caller, db }) {
    return { staffList: await writersOf(db, caller.shopId) }
  },
  async getSysUserList(_, { caller, db }) {
    return { sysUserList: (await writersOf(db, caller.shopId)).map(({ name }) => name) }
  },
  async doGetLogisticsList() {
    return { logisticsList: courierCompanies.map(({ name }) => ({ name })) }
  },
  doGetPaymentMethod: (_, { caller, db }) => companyAccounts(db, caller.shopId),

  async doGetProductDetail({ spxxId }, { caller, db }) {
    const { product, colorList } = await productFor(db, caller.shopId, spxxId)
    const places = await stockByPlace(db, caller.shopId, colorList)
    return { product, warehouseList: [{ warehouseName: '多仓', colorList }, ...places] }
  },
  async doGetGoodsFreight({ khId: customerId, address, list }, { caller, db }) {
    const goods = list.map(({ spbmId: skuId, num }) => ({ skuId, num }))
    return {
      freight: yuan(await freightOfGoods(db, caller.shopId, { customerId, address }, goods)),
    }
  },

  async submitNewOrder(sent, context) {
    const saved = await save(sent, context)
    const { khId: customerId, name, createTime, createUserName, draftId } = sent.order
    const { amountCollected: amount = 0, moneyRemark: remark, ...payment } = sent.revenueRecord
    await savePaymentWith(context.db, context.caller.shopId, saved, {
      ...payment,
      // An account without a number of its own bears the name of its bank.
      ourAccount: payment.ourAccount.replace(/^(\S+) \1$/, '$1'),
      amount,
      remark,
      customerId,
      customerName: name,
      createUserName,
      statementDate: createTime,
      draftId,
    })
  },
  async updateOrder(sent, context) {
    await save(sent, context)
  },
  doGetOrderList: ({ khId: customerId, ckId: warehouseId, ...wish }, { caller, db }) =>
    listBills(db, caller.shopId, { ...wish, customerId, warehouseId }),
  exportOrderList: ({ khId: customerId, ckId: warehouseId, ...wish }, { caller, db }) =>
    billSheet(db, caller.shopId, { ...wish, customerId, warehouseId }),
  doGetOrderDetail: ({ xsId }, { caller, db }) => billDetail(db, caller.shopId, xsId),
  updateOrderDeliverGoodsState: ({ xsId, state }, { caller, db }) =>
    setDeliverable(db, caller.shopId, xsId, state),

  doGetRevenueRecordsNumber: ({ khId, name }, { caller, db }) =>
    newRecord(db, caller.shopId, khId, name),
  updateRevenueRecords: ({ ssId, ...form }, { caller, db }) =>
    saveRecord(db, caller.shopId, ssId, {
      billCode: form.orderCode,
      customerId: form.khId,
      ourAccount: form.ourAccount,
      statementDate: form.statementDate,
      amount: form.amountCollected,
      remark: form.moneyRemark,
      expenseItem: form.expenseItem,
      paymentMethod: form.paymentMethod,
      createUserName: form.createUserName,
      confirmed: form.confirmed,
      version: form.version,
      draftId: form.draftId,
    }),
  doGetRevenueRecordsDetailById: ({ ssId }, { caller, db }) =>
    recordDetail(db, caller.shopId, ssId),
})
