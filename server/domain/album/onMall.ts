import { and, asc, eq, isNull, sql } from 'drizzle-orm'
import { needs } from '@contract/rules/needs'
import { pricesOnCard, type MallPrices } from '@contract/rules/price'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { storedCover } from '../../media/videoCover'
import { refuse } from '../../refusal'
import { learnVariants } from '../products/library'
import { refreshListings } from '../products/listings'
import { moveStock } from '../products/stock'
import { fileUnder } from '../products/categories'
import { ownPost } from './publishing'

/** A second tap is no second wish. */
const tapping = 10_000

/**
 * Lists an own post on the mall front, in all of its colours and single sizes, each at its price for
 * the mall. Album and mall sell from one stock.
 */
export async function listOnMall(
  db: Db,
  caller: Caller,
  postId: string,
  wished: { size: string; price?: number }[],
) {
  const { shopId } = caller
  const own = await ownPost(db, caller.userId, postId)
  const isListed = and(
    eq(product.copiedProductId, postId),
    eq(product.ownerId, shopId),
    isNull(product.deletedTime),
  )
  const [before] = await db.select().from(product).where(isListed)
  if (before) {
    if (+now() - +before.createTime < tapping) return
    refuse('该商品已上架')
  }

  const skus = await db
    .select()
    .from(sku)
    .where(and(eq(sku.productId, postId), eq(sku.sizeType, '1')))
    .orderBy(asc(sku.id))
    .for('update')
  if (!skus.length) refuse('该商品信息不全，请前往商品编辑完善')
  const prices = new Map(wished.map(({ size, price }) => [size, price]))
  const variants = skus.map((row) => ({
    id: newId(),
    productId: '',
    color: row.color,
    size: row.size,
    colorPlace: row.colorPlace,
    sizePlace: row.sizePlace,
    tagPrice: row.prices?.[0] || null,
    marketPrice: prices.get(row.size) || refuse(needs.product.price),
  }))
  const id = newId()
  const card: MallPrices = { tagPrice: own.typedPrices[0] || null }
  await db.insert(product).values({
    id,
    ownerId: shopId,
    sourceUserId: shopId,
    copiedProductId: postId,
    name: own.name,
    code: own.code,
    weight: own.weight,
    remarks: own.remarks,
    content: own.content,
    images: own.isVideo ? await storedCover(own.video) : own.images,
    video: own.video,
    taskId: own.taskId,
    costPrice: own.costPrice,
    createTime: now(),
    ...pricesOnCard(
      card,
      variants.map(({ tagPrice, marketPrice }): MallPrices => ({ tagPrice, marketPrice })),
      1,
    ),
  })
  await db.insert(sku).values(variants.map((row) => ({ ...row, productId: id })))
  await moveStock(
    db,
    variants.map((row, at) => ({ skuId: row.id, delta: skus[at]!.stock })),
    { reason: 'copy', belowZero: true },
  )
  // From now on what one side sells is gone on the other.
  const pairs = sql.join(
    variants.flatMap((row, at) => [
      sql`(${row.id}, ${skus[at]!.id})`,
      sql`(${skus[at]!.id}, ${row.id})`,
    ]),
    sql`, `,
  )
  await db.execute(
    sql`update ${sku} set twin_id = pair.twin from (values ${pairs}) pair (id, twin) where ${sku.id} = pair.id`,
  )
  await learnVariants(db, shopId, variants)
  await fileUnder(db, shopId, [id], own.categories)
  await refreshListings(db, [{ id }])
}
