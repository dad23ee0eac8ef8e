/*
 * Presents the shared bill book under the field names of one client and adds customers, regions,
 * stock by warehouse, and the saving of a bill together with its payment. Requests pass through
 * inOurNames where billBook expects its own names, and namedForBoth puts both sets of names on the
 * answers. Saving an order always goes through the local save, which asks for a courier and
 * applies level prices.
 */
import { dravikApi } from '@contract/families/dravikApi'
import { inOurNames } from '@contract/rules/dravikNames'
import type { Received } from '@contract/fields'
import { pickup } from '@contract/rules/bill'
import { needs } from '@contract/rules/needs'
import { answer, type HandlersOf } from '../answer'
import { billBook, billBookHandlers, namedForBoth } from './billBook'
import type { Context } from '../context'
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
import { savePaymentWith } from '../domain/billing/revenue'
import { stockByPlace, warehousesOf } from '../domain/billing/warehouses'
import { courierCompanies } from '../domain/orders/couriers'
import { refuse } from '../refusal'

/** Its customers buy at the prices of their level. */
const byLevel = { byLevel: true }

/**
 * Shared by submitNewOrder and updateOrder, so that a new bill and a changed one meet the same
 * demand. It takes the fields as sent and translates them itself; callers must not do so
 * beforehand.
 */
async function save(sent: Received<typeof dravikApi.submitNewOrder.fields>, context: Context) {
  const { order, goods } = inOurNames(sent)
  // The writer's name is kept out of the bill form. submitNewOrder reads it again from the sent
  // order, for the payment.
  const { createUserName: _, ...form } = order
  // An empty logisticsName is accepted only when the goods are picked up.
  if (!form.logisticsName && form.freightMethod !== pickup) refuse(needs.companyBill.logisticsName)
  return billBook.save({ order: form, goods }, context, byLevel)
}

/**
 * The shared handlers are spread first, so one defined below under the same name would replace it.
 * HandlersOf ties the names and field types to the contract.
 */
export default answer(
  dravikApi,
  namedForBoth<HandlersOf<typeof dravikApi>>({
    ...billBookHandlers,
    addCustomer: (form, { caller, db }) => addCustomer(db, caller, form),
    updateCustomer: ({ khId, ...form }, { caller, db }) => changeCustomer(db, caller, khId, form),
    async doGetCustomerAndRegion(_, { caller, db }) {
      return { typeList: customerKinds, regionList: await regionsOf(db, caller.shopId) }
    },
    addRegion: ({ region }, { caller, db }) => addRegion(db, caller.shopId, region.trim()),
    async doGetPriceList(_, { caller, db }) {
      const levels = await priceLevels(db, caller.shopId)
      // Just name and key leave the server; other fields of a level stay behind.
      return { priceList: levels.map(({ name, key }) => ({ name, key })) }
    },

    async getWarehouseList(_, { caller, db }) {
      return { warehouseList: await warehousesOf(db, caller.shopId) }
    },
    async getStaffList(_, { caller, db }) {
      return { staffList: await writersOf(db, caller.shopId) }
    },
    async getSysUserList(_, { caller, db }) {
      // Draws on the same writers as getStaffList but answers with bare names.
      return { sysUserList: (await writersOf(db, caller.shopId)).map(({ name }) => name) }
    },
    async doGetLogisticsList() {
      return { logisticsList: courierCompanies.map(({ name }) => ({ name })) }
    },
    doGetPaymentMethod: (_, { caller, db }) => companyAccounts(db, caller.shopId),

    async doGetProductDetail({ spxxId }, { caller, db }) {
      const { product, colorList } = await productFor(db, caller.shopId, spxxId)
      const places = await stockByPlace(db, caller.shopId, colorList)
      // The first entry carries the product's whole colorList under a fixed name, and the entries
      // for single places follow it. stockByPlace is given that same list, so the product must be
      // fetched first.
      return { product, warehouseList: [{ warehouseName: '多仓', colorList }, ...places] }
    },
    doGetGoodsFreight: (sent, context) => billBook.freight(inOurNames(sent), context),

    // The bill is saved before its payment because savePaymentWith needs what the save returns. If
    // the save fails, no payment is recorded.
    async submitNewOrder(sent, context) {
      const saved = await save(sent, context)
      // Read from the untranslated request, hence khId here; save made its own translated copy.
      const { khId: customerId, name, createTime, createUserName, draftId } = sent.order
      // A payment sent without an amount is passed on as 0.
      const { amountCollected: amount = 0, moneyRemark: remark, ...payment } = sent.revenueRecord
      // Customer, writer, date and draft come from the order, so the payment can't name others
      // than the bill does. In ourAccount only an exact doubling is shortened: 'Bank Bank' becomes
      // 'Bank', while 'Bank 123' stays.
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
    // Records no payment and drops the saved bill, so the client gets an empty answer.
    async updateOrder(sent, context) {
      await save(sent, context)
    },
    doGetOrderList: (wish, context) => billBook.list(inOurNames(wish), context),
    exportOrderList: (wish, context) => billBook.sheet(inOurNames(wish), context),
    doGetOrderDetail: ({ xsId }, context) => billBook.detail(xsId, context),
    updateOrderDeliverGoodsState: (sent, context) =>
      billBook.setDeliverable(inOurNames(sent), context),

    doGetRevenueRecordsNumber: (sent, context) => billBook.newRecord(inOurNames(sent), context),
    updateRevenueRecords: (sent, context) => billBook.saveRecord(inOurNames(sent), context),
    doGetRevenueRecordsDetailById: (sent, context) => billBook.record(inOurNames(sent), context),
  }),
)
