import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'

/** Asks how many pieces lie in the viewer's mall cart; every badge shows `store.carNum`. */
export async function countCart() {
  const path = '/api/shoppingMall/doGetShopCarGoodsNum'
  const reply = await request.get(path, {}, { quiet: true })
  if (succeeded(reply)) store.carNum = reply.data.num
}
