import { and, asc, eq, inArray, isNull, or, sql } from 'drizzle-orm'
import { refusalOf } from '@contract/rules/account'
import { needs } from '@contract/rules/needs'
import { priceIn } from '@contract/rules/postPrices'
import { pricesOnCard, raisedPrice, type MallPrices } from '@contract/rules/price'
import { priceTypes } from '@contract/rules/priceTypes'
import { inSpacesAlone, isShown, shelfStates, type ShelfCode } from '@contract/rules/shelf'
import { sizeKinds } from '@contract/rules/sizeKinds'
import { now } from '../../clock'
import type { Caller } from '../../context'
import { bare } from '../../db/columns'
import type { Db } from '../../db/connection'
import { product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { storedCover } from '../../media/videoCover'
import { refuse } from '../../refusal'
import { priceCards } from '../products/editing'
import { learnVariants } from '../products/library'
import { refreshListings } from '../products/listings'
import { moveStock } from '../products/stock'
import { fileUnder } from '../products/categories'
import { nameOf } from './posts'
import { ownPost } from './publishing'

/** Milliseconds in which another tap is the same wish. */
const tapping = 10_000

type Post = Awaited<ReturnType<typeof ownPost>>
type Sku = typeof sku.$inferSelect

/** What a size costs on the mall. The tag price of the album is raised to it where it costs more there. */
function pricesFor(row: Sku, marketPrice: number | null) {
  const tagPrice = priceIn(row.prices, 'marketPrice') || null
  return { tagPrice: tagPrice && Math.max(tagPrice, marketPrice ?? 0), marketPrice }
}

/** The product that an own post is on the mall, if it is any yet. */
async function onMallAlready(db: Db, shopId: string, postId: string) {
  const [known] = await db
    .select()
    .from(product)
    .where(
      and(
        eq(product.copiedProductId, postId),
        eq(product.ownerId, shopId),
        isNull(product.deletedTime),
      ),
    )
  return known
}

export const alreadyListed = '该商品已上架'

export async function isOnFront(db: Db, { shopId }: Caller, postId: string) {
  const listed = await onMallAlready(db, shopId, postId)
  return listed !== undefined && isShown(listed)
}

const singleSizes = (db: Db, postId: string) =>
  db
    .select()
    .from(sku)
    .where(and(eq(sku.productId, postId), eq(sku.sizeType, sizeKinds.single)))
    .orderBy(asc(sku.id))
    .for('update')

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
  const before = await onMallAlready(db, shopId, postId)
  if (before && isShown(before)) {
    if (+now() - +before.createTime < tapping) return before.id
    refuse(alreadyListed)
  }

  const skus = await singleSizes(db, postId)
  if (!skus.length) refuse('该商品信息不全，请前往商品编辑完善')
  const prices = new Map(wished.map(({ size, price }) => [size, price]))
  const priceOf = ({ size, prices: ofPost }: Sku) => {
    const marketPrice = prices.get(size) || refuse(needs.product.price)
    const fault = raisedPrice({ tagPrice: priceIn(ofPost, 'marketPrice'), marketPrice }, 'regular')
    return fault ? refuse(`${size}的${fault}`) : marketPrice
  }
  if (!before) return copyToMall(db, shopId, own, skus, priceOf)
  // It stood in a space alone, or was taken off the front.
  for (const row of skus)
    if (row.twinId)
      await db
        .update(sku)
        .set(pricesFor(row, priceOf(row)))
        .where(eq(sku.id, row.twinId))
  const wasOnFront = before.state !== inSpacesAlone.product
  const shown = { state: shelfStates.on, hide: wasOnFront && before.hide, createTime: now() }
  const priced = { priceType: priceTypes.regular, typedPrices: {} }
  await db
    .update(product)
    .set({ ...shown, ...priced })
    .where(eq(product.id, before.id))
  await priceCards(db, [before.id])
  await refreshListings(db, [before])
  return before.id
}

/** An own post as a product for a space. It costs there what strangers pay for it in the album. */
export async function productOfPost(db: Db, caller: Caller, postId: string) {
  const refusal = refusalOf(caller.kind, 'publish')
  if (refusal) refuse(refusal)
  const own = await ownPost(db, caller.userId, postId)
  const known = await onMallAlready(db, caller.shopId, postId)
  if (known) return known.id
  const priceOf = ({ prices }: Sku) =>
    priceIn(prices, 'retailPrice') || priceIn(prices, 'marketPrice') || null
  const skus = await singleSizes(db, postId)
  return copyToMall(db, caller.shopId, own, skus, priceOf, inSpacesAlone.product)
}

async function copyToMall(
  db: Db,
  shopId: string,
  own: Post,
  skus: Sku[],
  priceOf: (row: Sku) => number | null,
  state: ShelfCode | '' = shelfStates.on,
) {
  const variants = skus.map((row) => ({
    id: newId(),
    productId: '',
    color: row.color,
    size: row.size,
    colorPlace: row.colorPlace,
    sizePlace: row.sizePlace,
    ...pricesFor(row, priceOf(row)),
  }))
  const id = newId()
  const card: MallPrices = { tagPrice: priceIn(own.typedPrices, 'marketPrice') || null }
  await db.insert(product).values({
    id,
    ownerId: shopId,
    sourceUserId: shopId,
    copiedProductId: own.id,
    name: nameOf(own),
    code: own.code,
    weight: own.weight,
    unit: own.unit,
    season: own.season,
    remarks: own.remarks,
    content: own.content,
    images: own.isVideo ? await storedCover(own.video) : own.images,
    video: own.video,
    taskId: own.taskId,
    costPrice: own.costPrice,
    state,
    createTime: now(),
    ...pricesOnCard(
      card,
      variants.map(({ tagPrice, marketPrice }): MallPrices => ({ tagPrice, marketPrice })),
      'regular',
    ),
  })
  if (variants.length) await sellFromOneStock(db, id, variants, skus)
  await learnVariants(db, shopId, variants)
  await fileUnder(db, shopId, [id], own.categories)
  await refreshListings(db, [{ id }])
  return id
}

/** Joins the stock of both sides: what one sells is gone on the other. */
async function sellFromOneStock(
  db: Db,
  productId: string,
  variants: (typeof sku.$inferInsert)[],
  skus: Sku[],
) {
  await db.insert(sku).values(variants.map((row) => ({ ...row, productId })))
  await moveStock(
    db,
    variants.map((row, at) => ({ skuId: row.id, delta: skus[at]!.stock })),
    { reason: 'copy', belowZero: true },
  )
  await pair(
    db,
    variants.map((row, at) => [row.id, skus[at]!.id]),
  )
}

async function pair(db: Db, sides: [string, string][]) {
  const pairs = sql.join(
    sides.flatMap(([one, other]) => [sql`(${one}, ${other})`, sql`(${other}, ${one})`]),
    sql`, `,
  )
  await db.execute(
    sql`update ${sku} set ${bare(sku.twinId)} = pair.twin
      from (values ${pairs}) pair (id, twin) where ${sku.id} = pair.id`,
  )
}

/**
 * What the mall sells of a post that leaves comes from the stock of the `kept` one with the same goods.
 * Where that one stands on the mall front already, the other leaves it there too.
 */
export async function handOverOnMall(db: Db, left: string, kept: string) {
  const listed = await db
    .select()
    .from(product)
    .where(
      and(
        eq(product.copiedProductId, left),
        // In the text, because only then their own index serves.
        sql`${product.copiedProductId} <> '' and ${product.deletedTime} is null`,
      ),
    )
  for (const one of listed) {
    const other = await onMallAlready(db, one.ownerId, kept)
    if (!other) await sellFromStockOf(db, one.id, kept)
    else if (isShown(one) && isShown(other)) {
      await db.update(product).set({ state: shelfStates.off }).where(eq(product.id, one.id))
      await refreshListings(db, [one])
    }
  }
}

async function sellFromStockOf(db: Db, productId: string, postId: string) {
  await db.update(product).set({ copiedProductId: postId }).where(eq(product.id, productId))
  const onMall = await singleSizes(db, productId)
  const inAlbum = await singleSizes(db, postId)
  const skus = inAlbum.flatMap((own) => {
    const sold = onMall.find(({ color, size }) => color === own.color && size === own.size)
    return sold ? [{ own, sold }] : []
  })
  if (!skus.length) return
  const ids = skus.map(({ sold }) => sold.id)
  await db
    .update(sku)
    .set({ twinId: null })
    .where(or(inArray(sku.id, ids), inArray(sku.twinId, ids)))
  await moveStock(
    db,
    skus.map(({ own, sold }) => ({ skuId: sold.id, delta: own.stock - sold.stock })),
    { reason: 'copy', belowZero: true },
  )
  await pair(
    db,
    skus.map(({ own, sold }) => [sold.id, own.id]),
  )
}
