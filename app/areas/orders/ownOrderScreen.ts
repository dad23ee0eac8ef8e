import { orderRoles } from '@contract/rules/mallOrder'
import { wordOf } from '@contract/rules/steps'
import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'
import { translated } from '@/server/words'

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

/**
 * The screen of an order for somebody who knows only its id: each side has its own. Without a path it is no
 * business of theirs.
 */
export const readOwnScreen = async (orderId: string) =>
  translated(await request.get('/api/mallOrderApi/doGetOrderRole', { orderId }), (data) => {
    const role = wordOf(orderRoles, data.role) ?? 'none'
    return { path: data.album ? ofAlbum[role] : ofMall[role] }
  })

/** Opens an order on the screen of its seller, its buyer or a partner. */
export function useOwnOrder() {
  const { openScreen } = useScreen()
  return async (id: string) => {
    const own = await whileBusy(() => readOwnScreen(id))
    if (succeeded(own) && own.data.path) openScreen(own.data.path, { id })
  }
}
