import { orderRoles } from '@contract/rules/mallOrder'
import { wordOf } from '@contract/rules/steps'
import { request, succeeded } from '@/server/request'

const ofMall = {
  none: undefined,
  seller: 'pages/shopMall/order/orderinfoSell',
  buyer: 'pages/shopMall/order/orderinfo',
  distributor: 'pages/shopMall/order/fxorderinfo',
} as const
const ofAlbum = {
  none: undefined,
  seller: 'pages/order/orderDetail',
  buyer: 'pages/order/orderDetailPurchase',
  distributor: undefined,
} as const

/** The screen of an order for somebody who knows only its id: each side has its own. */
export async function ownOrderScreen(orderId: string) {
  const reply = await request.get('/api/mallOrderApi/doGetOrderRole', { orderId })
  if (!succeeded(reply)) return undefined
  const role = wordOf(orderRoles, reply.data.role) ?? 'none'
  return reply.data.album ? ofAlbum[role] : ofMall[role]
}
