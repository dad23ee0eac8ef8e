/*
 * Holds what two books of bills share: ready handlers in billBookHandlers, and in billBook the
 * operations that each book exposes under names of its own. Sent fields such as buyId, ckId and
 * orderCode are renamed to the billing domain's customerId, warehouseId and billCode before a
 * domain function is called with the caller's shopId. The handlers return plain domain answers; a
 * book passes them through namedForBoth to have the answers carry both sets of names.
 */
import { inBothNames } from '@contract/rules/dravikNames'
import { revenueFilters } from '@contract/rules/bill'
import { yuan } from '@contract/rules/money'
import { wordOf } from '@contract/rules/steps'
import type { Context } from '../context'
import type { PageWish } from '../db/lists'
import { newBill, saveBill, setDeliverable, type BillForm } from '../domain/billing/bills'
import { freightMethods } from '../domain/billing/book'
import { customerSheet, customersOf } from '../domain/billing/customers'
import { productByBarcode, productsByCode } from '../domain/billing/goods'
import { billDetail, billSheet, listBills, owedFor, type BillsWish } from '../domain/billing/read'
import {
  listRecords,
  newRecord,
  recordDetail,
  recordSheet,
  saveRecord,
  type RecordsWish,
  type RevenueForm,
} from '../domain/billing/revenue'
import { billTerms, freightOfGoods } from '../domain/billing/terms'

type Search = PageWish & { queryKey: string }
/**
 * The client sends a state code where the domain expects only. wishOf takes state out of the rest,
 * so the code itself doesn't travel on to the domain.
 */
type SentWish = Omit<RecordsWish, 'only'> & { state?: string }

/** Without a known state a list holds all payments. */
const wishOf = ({ state = '', ...wish }: SentWish): RecordsWish => ({
  ...wish,
  only: wordOf(revenueFilters, state),
})

/**
 * Fields are typed any because the handlers take differing field types, which a stricter parameter
 * type would refuse. namedForBoth casts its result back to Named, so callers keep the exact type
 * of each handler.
 */
type Handlers = Record<string, (fields: any, context: Context) => Promise<unknown>>
/** Both books answer in the names of both. */
export const namedForBoth = <Named extends Handlers>(handlers: Named) =>
  Object.fromEntries(
    Object.entries(handlers).map(([name, handle]) => [
      name,
      async (fields: unknown, context: Context) => inBothNames(await handle(fields, context)),
    ]),
  ) as Named

/** The answers that both books of bills have in common. */
export const billBookHandlers = {
  getCustomerList: (wish: Search, { caller, db }: Context) => customersOf(db, caller.shopId, wish),
  exportCustomerList: (wish: Search, { caller, db }: Context) =>
    customerSheet(db, caller.shopId, wish),
  // Needs neither fields nor context, since the methods are a fixed list. It is async to fit
  // Handlers, which expects a promise.
  async doGetFreightMethod() {
    return { freightMethodList: freightMethods }
  },
  async doGetProductByCode({ queryKey }: Search, { caller, db }: Context) {
    return { productList: await productsByCode(db, caller.shopId, queryKey) }
  },
  async doGetProductByBarCode({ queryKey }: Search, { caller, db }: Context) {
    return { product: await productByBarcode(db, caller.shopId, queryKey) }
  },
  doGetBillTerms: (
    wish: { buyId: string; address: string; list: string[] },
    { caller, db }: Context,
  ) => billTerms(db, caller.shopId, wish),
  getNewOrder: (_: object, { caller, db }: Context) => newBill(db, caller.shopId),
  doGetOrderDetailByOrderCode: ({ orderCode }: { orderCode: string }, { caller, db }: Context) =>
    owedFor(db, caller.shopId, orderCode),
  // List and export build their wish with the same wishOf, so that a sheet holds payments chosen
  // by the same filter as the list on screen.
  doGetRevenueRecords: (wish: SentWish, { caller, db }: Context) =>
    listRecords(db, caller.shopId, wishOf(wish)),
  exportRevenueRecords: (wish: SentWish, { caller, db }: Context) =>
    recordSheet(db, caller.shopId, wishOf(wish)),
}

/**
 * Derived from BillForm by taking out the fields that arrive under another name or in another
 * place. A field added to BillForm is therefore expected from the client under the same name and
 * reaches saveBill without a change here. The goods are sent beside the order, not within it.
 */
interface SentBill {
  order: Omit<BillForm, 'customerId' | 'customerName' | 'warehouseId' | 'deliverable' | 'goods'> & {
    buyId: string
    buyName: string
    ckId?: string
    isDeliverGoods: boolean
  }
  goods: BillForm['goods']
}
type SentBills = Omit<BillsWish, 'customerId' | 'warehouseId'> & { buyId: string; ckId?: string }
/**
 * Follows RevenueForm in the same way as SentBill follows BillForm; the renamed fields must match
 * those that saveRecord below takes apart.
 */
type SentRecord = Omit<RevenueForm, 'billCode' | 'customerId' | 'amount' | 'remark'> & {
  id: string
  orderCode: string
  buyId: string
  amountCollected: number
  moneyRemark: string
}
/**
 * Without a ckId the result still has the key warehouseId, holding undefined. list and sheet both
 * go through here and so read a wish alike.
 */
const billsWishOf = ({ buyId: customerId, ckId: warehouseId, ...wish }: SentBills): BillsWish => ({
  ...wish,
  customerId,
  warehouseId,
})

/** What both books do, each by names of its own. */
export const billBook = {
  // The type of options is borrowed from the fourth parameter of saveBill, so it follows that
  // function when it changes. A book that passes none leaves saveBill to its own defaults.
  save(
    { order, goods }: SentBill,
    { caller, db }: Context,
    options?: Parameters<typeof saveBill>[3],
  ) {
    // What is left in form already has the domain's names. A field that needs a new name must be
    // taken out here, or it would go to saveBill under the old one.
    const { buyId, buyName, ckId: warehouseId, isDeliverGoods: deliverable, ...form } = order
    const customer = { customerId: buyId, customerName: buyName }
    const bill = { ...form, ...customer, warehouseId, deliverable, goods }
    return saveBill(db, caller.shopId, bill, options)
  },
  list: (wish: SentBills, { caller, db }: Context) =>
    listBills(db, caller.shopId, billsWishOf(wish)),
  sheet: (wish: SentBills, { caller, db }: Context) =>
    billSheet(db, caller.shopId, billsWishOf(wish)),
  detail: (id: string, { caller, db }: Context) => billDetail(db, caller.shopId, id),
  setDeliverable: ({ id, state }: { id: string; state: boolean }, { caller, db }: Context) =>
    setDeliverable(db, caller.shopId, id, state),
  // Customer and address go in as one argument and the goods as another. The domain's amount
  // passes through yuan before it is answered.
  async freight({ buyId: customerId, address, list }: SentFreight, { caller, db }: Context) {
    return { freight: yuan(await freightOfGoods(db, caller.shopId, { customerId, address }, list)) }
  },
  newRecord: ({ buyId, buyName }: { buyId: string; buyName?: string }, { caller, db }: Context) =>
    newRecord(db, caller.shopId, buyId, buyName),
  // The id goes to the domain apart from the form. As an example, an orderCode of 'A1' with an
  // amountCollected of 120 is saved as billCode 'A1' and amount 120.
  saveRecord({ id, ...sent }: SentRecord, { caller, db }: Context) {
    const { orderCode, buyId, amountCollected, moneyRemark, ...form } = sent
    const payment = { billCode: orderCode, amount: amountCollected, remark: moneyRemark }
    return saveRecord(db, caller.shopId, id, { ...form, ...payment, customerId: buyId })
  },
  record: ({ id }: { id: string }, { caller, db }: Context) => recordDetail(db, caller.shopId, id),
}
interface SentFreight {
  buyId: string
  address?: string
  list: { skuId: string; num: number }[]
}
