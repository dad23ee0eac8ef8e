import type { AlbumOrder } from '@contract/families/orderApi'
import { albumPayments, albumStates } from '@contract/rules/albumOrder'
import { wordOf } from '@contract/rules/steps'
import { request, type RequestOptions } from '@/server/request'
import { translated, translatedRows } from '@/server/words'
import type { OrderQuery } from '../useOrderTabs'

const orderOf = ({ orderStatus, paymentMethod, ...order }: AlbumOrder) => ({
  ...order,
  state: wordOf(albumStates, orderStatus)!,
  paymentMethod: wordOf(albumPayments, paymentMethod),
})
/** An order of posts, as both sides see it. */
export type PostOrder = ReturnType<typeof orderOf>

export const readSales = async (query: OrderQuery) =>
  translatedRows(await request.get('/api/orderApi/doGetMySalesOrderList', query), orderOf)

export const readPurchases = async (query: OrderQuery) =>
  translatedRows(await request.get('/api/orderApi/doGetMyPurchaseOrderList', query), orderOf)

/** An order whose link somebody was sent. */
export const readSharedOrder = async (orderId: string, key: string) =>
  translated(await request.get('/api/orderApi/doGetSharedOrder', { orderId, key }), orderOf)

export const readOrder = async (orderId: string, options?: RequestOptions) =>
  translated(await request.get('/api/orderApi/doGetOrderDetail', { orderId }, options), orderOf)
