import { toast } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import type { AlbumCartLine } from './goodsCount'

/** Says how it went: without a connection, too, what was counted stays to be sent again. */
export async function addToCart(list: AlbumCartLine[]) {
  const done = succeeded(await request.postJson('/api/shopCarApi/insertShopCar', { list }))
  if (done) toast('加入购物车成功')
  return done
}
