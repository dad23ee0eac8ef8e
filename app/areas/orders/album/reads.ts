import type { SentTo } from '@contract/api'
import type { AlbumOrder } from '@contract/families/orderApi'
import type { AlbumOrderPreview } from '@contract/families/shopCarApi'
import { albumPayments, albumStates } from '@contract/rules/albumOrder'
import { wordOf } from '@contract/rules/steps'
import { readMyInfo } from '@/areas/accounts/reads'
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

const previewOf = ({ code, msg, ...order }: AlbumOrderPreview) => ({
  ...order,
  /** Why it can't be ordered; missing where it can. */
  refusal: code === '1' ? msg : undefined,
})

/** An order from the album's cart before it is made. */
export const readNewOrder = async (wish: SentTo<'/api/shopCarApi/jumpConfirmOrder'>) =>
  translated(await request.postJson('/api/shopCarApi/jumpConfirmOrder', wish), previewOf)

/** The goods of an earlier order, to be ordered again. */
export const readRepeatedOrder = async (wish: SentTo<'/api/orderApi/anotherOrderByBuy'>) =>
  translated(await request.post('/api/orderApi/anotherOrderByBuy', wish), previewOf)

/** Whether the own posts may be ordered beyond their stock. */
export const readBeyondStock = async () =>
  translated(await readMyInfo(), ({ stock }) => ({ isAllowed: stock === '1' }))

/** An order whose link somebody was sent. */
export const readSharedOrder = async (orderId: string, key: string) =>
  translated(await request.get('/api/orderApi/doGetSharedOrder', { orderId, key }), orderOf)

export const readOrder = async (orderId: string, options?: RequestOptions) =>
  translated(await request.get('/api/orderApi/doGetOrderDetail', { orderId }, options), orderOf)
