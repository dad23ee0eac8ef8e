import { request, succeeded } from '@/server/request'

const ofMall = {
  1: 'pages/shopMall/order/orderinfoSell',
  2: 'pages/shopMall/order/orderinfo',
  3: 'pages/shopMall/order/fxorderinfo',
} as const
const ofAlbum = { 1: 'pages/order/orderDetail', 2: 'pages/order/orderDetailPurchase' } as const

/** Where somebody who knows only an order's id finds it: each side has a screen of its own. */
export async function ownOrderScreen(orderId: string) {
  const reply = await request.get('/api/mallOrderApi/doGetOrderRole', { orderId })
  if (!succeeded(reply)) return ofMall[2]
  const { role, album } = reply.data
  return album ? ofAlbum[role as 1 | 2] : ofMall[role as 1 | 2 | 3]
}
