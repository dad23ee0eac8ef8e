import { revenueFilters } from '@contract/rules/bill'
import { wordOf } from '@contract/rules/steps'
import type { Context } from '../context'
import type { PageWish } from '../db/lists'
import { newBill } from '../domain/billing/bills'
import { freightMethods } from '../domain/billing/book'
import { customerSheet, customersOf } from '../domain/billing/customers'
import { productByBarcode, productsByCode } from '../domain/billing/goods'
import { owedFor } from '../domain/billing/read'
import { listRecords, recordSheet, type RecordsWish } from '../domain/billing/revenue'
import { billTerms } from '../domain/billing/terms'

type Search = PageWish & { queryKey: string }
type SentWish = Omit<RecordsWish, 'only'> & { state?: string }

/** Without a known state a list holds all payments. */
const wishOf = ({ state = '', ...wish }: SentWish): RecordsWish => ({
  ...wish,
  only: wordOf(revenueFilters, state),
})

/** The answers that both books of bills have in common. */
export const billBookHandlers = {
  getCustomerList: (wish: Search, { caller, db }: Context) => customersOf(db, caller.shopId, wish),
  exportCustomerList: (wish: Search, { caller, db }: Context) =>
    customerSheet(db, caller.shopId, wish),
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
  doGetRevenueRecords: (wish: SentWish, { caller, db }: Context) =>
    listRecords(db, caller.shopId, wishOf(wish)),
  exportRevenueRecords: (wish: SentWish, { caller, db }: Context) =>
    recordSheet(db, caller.shopId, wishOf(wish)),
}
