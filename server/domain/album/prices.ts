import { and, eq, inArray, isNull, sql } from 'drizzle-orm'
import { postPrices, type PostPriceField } from '@contract/rules/postPrices'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { post, product, sku } from '../../db/schema'
import { refuse } from '../../refusal'
import { lowersToNothing } from '../products/batch'
import { placePosts } from './places'

/** Changes the album's own kinds of prices of the posts from which products were listed. */
export async function addToPostPrices(
  db: Db,
  caller: Caller,
  productIds: string[],
  change: Partial<Record<PostPriceField, number>>,
) {
  if (!Object.values(change).some(Boolean)) return
  const posts = await db
    .select({ id: post.id })
    .from(post)
    .innerJoin(product, eq(product.copiedProductId, post.id))
    .where(
      and(
        inArray(product.id, productIds),
        eq(post.ownerId, caller.userId),
        isNull(post.deletedTime),
      ),
    )
  const ids = posts.map(({ id }) => id)
  if (!ids.length) refuse('所选商品不在相册中，只能修改吊牌价')
  const cents = sql.param(postPrices.map(({ field }) => change[field] ?? 0))
  const changed = (prices: typeof post.prices | typeof post.typedPrices | typeof sku.prices) =>
    sql`array(select case when price > 0 then greatest(price + change, 0) else 0 end
      from unnest(${prices}, ${cents}::bigint[]) with ordinality as one (price, change, place)
      order by place)`
  const lost = (prices: typeof post.prices | typeof sku.prices) =>
    sql`exists (select from unnest(${prices}, ${cents}::bigint[]) as one (price, change)
      where price > 0 and price + change <= 0)`
  const isLost = [
    await db.$count(post, and(inArray(post.id, ids), lost(post.prices))),
    await db.$count(sku, and(inArray(sku.productId, ids), lost(sku.prices))),
  ]
  if (isLost.some(Boolean)) refuse(lowersToNothing)
  await db
    .update(post)
    .set({ prices: changed(post.prices), typedPrices: changed(post.typedPrices) })
    .where(inArray(post.id, ids))
  await db
    .update(sku)
    .set({ prices: changed(sku.prices) })
    .where(and(inArray(sku.productId, ids), sql`${sku.prices} is not null`))
  await placePosts(db, ids)
}
