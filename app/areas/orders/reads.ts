import { whileBusy } from '@/shell/feedback'
import { request, type RequestOptions } from '@/server/request'

/** An order as its buyer sees it. */
export const readBoughtOrder = (orderId: string, options?: RequestOptions) =>
  request.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId }, options)

/** All of an order, of which a list knows only the goods. */
export const readWholeOrder = (orderId: string) => whileBusy(() => readBoughtOrder(orderId))

/** What a partner has left at its suppliers, or at that of an order. */
export const readGoodsMoney = (of: { orderId?: string } = {}, options?: RequestOptions) =>
  request.post('/api/shoppingMall/doGetLoan', of, options)

/** What is in the own wallet. */
export const readBalance = () => request.get('/api/moneyApi/jumpWithdrawal', {}, { quiet: true })
