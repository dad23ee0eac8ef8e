import { request, succeeded } from '@/server/request'

const ofRole = {
  1: 'pages/shopMall/order/orderinfoSell',
  2: 'pages/shopMall/order/orderinfo',
  3: 'pages/shopMall/order/fxorderinfo',
} as const

/** Where somebody who knows only an order's id finds it: buyer, seller and partner have screens of their own. */
export async function ownOrderScreen(orderId: string) {
  const reply = await request.get('/api/mallOrderApi/doGetOrderRole', { orderId })
  const role = succeeded(reply) ? reply.data.role : 2
  return role in ofRole ? ofRole[role as keyof typeof ofRole] : undefined
}
