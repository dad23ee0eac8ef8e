import { takings } from '@contract/rules/ownProducts'
import { emitEvent } from '@/shell/events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import './events'

/** A partner takes a product of the shop in view into the own one, to sell it for its supplier. Answers the server's reply. */
export function useSellForShop() {
  const shop = useViewedShop()
  return async (shopProId: string) => {
    const fields = { shopProId, shopUserId: shop.othersid }
    const reply = await whileBusy(() => request.post('/api/shoppingMall/addAgentProduct', fields))
    if (!succeeded(reply)) return reply
    if (reply.data.status === takings.added) {
      emitEvent('productTaken')
      toast('添加成功')
      return reply
    }
    const text = '已分销过该商品，请勿重复添加'
    if (await ask(text, { ok: '返回我的店铺', cancel: '确定' })) shop.backToMyShop()
    return reply
  }
}
