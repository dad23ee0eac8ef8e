import { eq, sql, sum } from 'drizzle-orm'
import type { shopCarApi } from '@contract/families/shopCarApi'
import type { Received } from '@contract/fields'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { albumCartLine } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { postsFor } from './posts'
import { beyondStock, linesOfSize, skusOf } from './spec'

type Wish = Received<typeof shopCarApi.insertShopCar.fields>['list'][number]

/** Puts sizes of posts into the cart, on top of what lies there, and never beyond their stock. */
export async function addToAlbumCart(db: Db, caller: Caller, wishes: Wish[]) {
  if (!wishes.length) refuse('请添加购买数量')
  const ids = [...new Set(wishes.map(({ productId }) => productId))]
  const posts = await postsFor(db, caller, ids)
  const skus = await skusOf(db, ids)
  for (const { productId, color, size, sizeType, num } of wishes) {
    const seen = found(posts.get(productId), '该动态已下架或不存在')
    if (seen.post.ownerId === caller.userId) refuse('不能购买自己的商品')
    const wanted = skus.find(
      (row) =>
        row.productId === productId &&
        row.color === color &&
        row.size === size &&
        (!sizeType || row.sizeType === sizeType),
    )
    const { id: skuId, stock } = found(wanted, '商品规格已变化，请重新选择')
    if (!linesOfSize(seen, wanted!).length) refuse('该商品价格未对您开放，暂不能购买')
    const [line] = await db
      .insert(albumCartLine)
      .values({ userId: caller.userId, skuId, postId: productId, num, createTime: now() })
      .onConflictDoUpdate({
        target: [albumCartLine.userId, albumCartLine.skuId],
        set: { num: sql`${albumCartLine.num} + excluded.num`, createTime: now() },
      })
      .returning({ num: albumCartLine.num })
    if (line!.num <= stock || (await beyondStock(db, seen.post.ownerId))) continue
    const before = line!.num - num
    refuse(`库存仅剩${Math.max(0, stock)}件${before ? `，购物车中已有${before}件` : ''}`)
  }
}

/** How much lies in the cart, in sizes and packs. */
export async function albumCartCount(db: Db, userId: string) {
  const [row] = await db
    .select({ num: sum(albumCartLine.num).mapWith(Number) })
    .from(albumCartLine)
    .where(eq(albumCartLine.userId, userId))
  return row?.num ?? 0
}
