import type {
  AddressWish,
  BuyerOrderDetail,
  BuyerOrderRow,
  DistributorOrderDetail,
  DistributorOrderRow,
  MallOrderItem,
  MallOrderPackage,
  SellerOrderDetail,
  SellerOrderRow,
} from '@contract/families/mallOrderApi'
import { afterSaleKinds, afterSaleStates } from '@contract/rules/afterSale'
import { applicationStates } from '@contract/rules/application'
import { caseStates, mallStates, orderKinds, paymentCodes } from '@contract/rules/mallOrder'
import { isIn } from '@contract/rules/orderStages'
import { wordOf } from '@contract/rules/steps'
import { isByHand } from '@contract/rules/tracking'
import { whileBusy } from '@/shell/feedback'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'
import type { OrderQuery } from './useOrderTabs'

const itemOf = ({ isReturnGoods, caseState, ...item }: MallOrderItem) => ({
  ...inWords(item, { state: caseStates, packageState: mallStates }),
  /** How far its goods are on their way back; nothing where only money is asked for. */
  returning:
    isReturnGoods === afterSaleKinds.return ? wordOf(afterSaleStates, caseState) : undefined,
})
export type OrderItem = ReturnType<typeof itemOf>

const parcelOf = (parcel: MallOrderPackage) => ({
  ...inWords(parcel, { state: mallStates }),
  list: parcel.list.map(itemOf),
})
export type OrderParcel = ReturnType<typeof parcelOf>
/** Its seller says that it changed hands; who got nothing asks for the money. */
export const isOnlySaid = (parcel: OrderParcel) =>
  isByHand(parcel) && !!parcel.state && isIn(parcel.state, 'travelling')

/** A buyer's latest wish for another address has no state where there is none. */
const wishOf = ({ state, ...wish }: AddressWish) => ({
  ...wish,
  state: wordOf(applicationStates, state),
})
export type OtherAddress = ReturnType<typeof wishOf>

/** An order's state goes by several names on the wire; an unpaid order has no way of payment. */
const orderOf = <Order extends { orderType: string; paymentMethod: string }>(
  status: string,
  { orderType, paymentMethod, ...order }: Order,
) => ({
  ...order,
  state: wordOf(mallStates, status)!,
  kind: wordOf(orderKinds, orderType)!,
  paymentMethod: wordOf(paymentCodes, paymentMethod),
})

const boughtRowOf = ({
  orderStatus,
  state,
  addressModificationId,
  list,
  ...order
}: BuyerOrderRow) => ({
  ...orderOf(orderStatus, order),
  otherAddress: wishOf({ addressModificationId, state, allAddress: '' }),
  list: list.map(itemOf),
})
export type BoughtRow = ReturnType<typeof boughtRowOf>

const boughtOrderOf = ({ orderStatue, map, list, ...order }: BuyerOrderDetail) => ({
  ...orderOf(orderStatue, order),
  otherAddress: wishOf(map),
  list: list.map(parcelOf),
})
export type BoughtOrder = ReturnType<typeof boughtOrderOf>

const soldRowOf = ({ orderStatus, map, list, ...order }: SellerOrderRow) => ({
  ...orderOf(orderStatus, order),
  otherAddress: wishOf(map),
  list: list.map(itemOf),
})
export type SoldRow = ReturnType<typeof soldRowOf>

const soldOrderOf = ({ orderStatus, map, list, ...order }: SellerOrderDetail) => ({
  ...orderOf(orderStatus, order),
  otherAddress: wishOf(map),
  list: list.map(itemOf),
})
export type SoldOrder = ReturnType<typeof soldOrderOf>

const distributedRowOf = ({ orderStatus, list, ...order }: DistributorOrderRow) => ({
  ...orderOf(orderStatus, order),
  list: list.map(parcelOf),
})
export type DistributedRow = ReturnType<typeof distributedRowOf>

const distributedOrderOf = ({ deliveryTimeList, ...order }: DistributorOrderDetail) => ({
  ...boughtOrderOf(order),
  deliveryTimeList,
})
export type DistributedOrder = ReturnType<typeof distributedOrderOf>

export const readBoughtOrders = async (query: OrderQuery) =>
  translatedRows(
    await request.get('/api/mallOrderApi/doGetMyPurchaseOrderListByBuys', query),
    boughtRowOf,
  )

/** An order as its buyer sees it. */
export const readBoughtOrder = async (orderId: string, options?: RequestOptions) =>
  translated(
    await request.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId }, options),
    boughtOrderOf,
  )

/** All of an order, of which a list knows only the goods. */
export const readWholeOrder = (orderId: string) => whileBusy(() => readBoughtOrder(orderId))

/** Orders of the own shop, of staff only those that they brought. */
export const readSoldOrders = async (staffId: string, query: OrderQuery) =>
  translatedRows(
    await request.get('/api/mallOrderApi/doGetMySalesOrderListBySupplier', { staffId, ...query }),
    soldRowOf,
  )

export const readSoldOrder = async (orderId: string) =>
  translated(
    await request.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId }),
    soldOrderOf,
  )

export const readDistributedOrders = async (query: OrderQuery) =>
  translatedRows(
    await request.get('/api/mallOrderApi/doGetMySalesOrderListByDistributor', query),
    distributedRowOf,
  )

export const readDistributedOrder = async (orderId: string) =>
  translated(
    await request.get('/api/mallOrderApi/doGetMySalesOrderDetailByDistributor', { orderId }),
    distributedOrderOf,
  )

/** The money that a partner has left at its suppliers, or at that of an order. */
export const readGoodsMoney = (of: { orderId?: string } = {}, options?: RequestOptions) =>
  request.post('/api/shoppingMall/doGetLoan', of, options)

/** What of the wallet can pay. */
export const readBalance = async () =>
  translated(
    await request.get('/api/moneyApi/jumpWithdrawal'),
    ({ availableBalance, walletBalance }) => availableBalance ?? walletBalance,
  )
