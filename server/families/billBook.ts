import type { Context } from '../context'
import type { PageWish } from '../db/lists'
import { buyerOfBill, newBill } from '../domain/billing/bills'
import { freightMethods } from '../domain/billing/book'
import { customerSheet, customersOf } from '../domain/billing/customers'
import { productByBarcode, productsByCode } from '../domain/billing/goods'
import { listRecords, recordSheet, type RecordsWish } from '../domain/billing/revenue'

type Search = PageWish & { queryKey: string }

/** What both books of bills answer alike. */
export const billBook = {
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
  getNewOrder: (_: object, { caller, db }: Context) => newBill(db, caller.shopId),
  doGetOrderDetailByOrderCode: ({ orderCode }: { orderCode: string }, { caller, db }: Context) =>
    buyerOfBill(db, caller.shopId, orderCode),
  doGetRevenueRecords: (wish: RecordsWish, { caller, db }: Context) =>
    listRecords(db, caller.shopId, wish),
  exportRevenueRecords: (wish: RecordsWish, { caller, db }: Context) =>
    recordSheet(db, caller.shopId, wish),
}
