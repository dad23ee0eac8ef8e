import type { ScreenPath } from '@/shell/routes'
import type { Query } from '@/shell/stack'
import { request, succeeded } from '@/server/request'

/** Where somebody who knows only an order's id finds it: buyer, seller and partner have screens of their own. */
export async function ownOrderScreen(
  orderId: string,
): Promise<{ path: ScreenPath; query: Query } | undefined> {
  const reply = await request.get('/api/mallOrderApi/doGetOrderRole', { orderId })
  const role = succeeded(reply) ? reply.data.role : 2
  if (role === 1) return { path: 'pages/shopMall/order/orderinfoSell', query: { id: orderId } }
  if (role === 2) return { path: 'pages/shopMall/order/orderinfo', query: { id: orderId } }
  if (role === 3) return { path: 'pages/shopMall/order/fxorderinfo', query: { orderId } }
}
