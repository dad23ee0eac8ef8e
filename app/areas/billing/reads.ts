/*
 * Puts words in place of the codes in bills, revenue records and transfer orders, by the
 * contract's tables, and takes the app's types from what comes out.
 */
import type { BillDetail, RevenueRecord, SalesBill } from '@contract/families/billRecords'
import type { TransferOrder } from '@contract/families/openOrderApi'
import { billLocks, revenueStates, transferStates, yesNoCodes } from '@contract/rules/bill'
import { inWords } from '@/server/words'

export const billOf = (bill: SalesBill) =>
  inWords(bill, { lock: billLocks, isDeliverGoods: yesNoCodes, orderPrint: yesNoCodes })
export type Bill = ReturnType<typeof billOf>

export interface BillRead extends Omit<BillDetail, 'order'> {
  order: Bill
}
/**
 * `order` stands after the spread, so that the worded bill replaces the coded one; the other
 * fields pass as they are.
 */
export const billDetailOf = (detail: BillDetail): BillRead => ({
  ...detail,
  order: billOf(detail.order),
})

export const revenueOf = (record: RevenueRecord) =>
  inWords(record, { writeOffSign: revenueStates, examineSign: yesNoCodes })
export type Revenue = ReturnType<typeof revenueOf>

export const transferOf = <Order extends TransferOrder>(order: Order) =>
  inWords(order, { state: transferStates })
