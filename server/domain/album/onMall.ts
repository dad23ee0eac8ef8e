import { and, asc, eq, inArray, notInArray, sql } from 'drizzle-orm'
import { refusalOf } from '@contract/rules/account'
import { needs } from '@contract/rules/needs'
import { priceIn } from '@contract/rules/postPrices'
import { pricesOnCard, raisedPrice, type MallPrices } from '@contract/rules/price'
import { priceTypes } from '@contract/rules/priceTypes'
import { isShown, shelfStates } from '@contract/rules/shelf'
import { sizeKinds } from '@contract/rules/sizeKinds'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { listing, product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { storedCover } from '../../media/videoCover'
import { refuse } from '../../refusal'
import { typedIn } from '../products/editing'
import { learnVariants } from '../products/library'
import { refreshListings } from '../products/listings'
import { samePieces } from '../products/pieces'
import { contentProduct } from '../products/products'
import { saveVariants, skusOf, unchanged, type Variant } from '../products/variants'
import { fileUnder } from '../products/categories'
import { nameOf } from './posts'
import { ownPost } from './publishing'

/** Milliseconds in which another tap is the same wish. */
const tapping = 10_000

type Post = Awaited<ReturnType<typeof ownPost>>
type Product = typeof product.$inferSelect
type Sku = typeof sku.$inferSelect

/** What a size costs on the mall. The tag price of the album is raised to it where it costs more there. */
function pricesFor(row: Sku, marketPrice: number | null) {
  const tagPrice = priceIn(row.prices, 'marketPrice') || null
  return { tagPrice: tagPrice && Math.max(tagPrice, marketPrice ?? 0), marketPrice }
}

/** The products that own posts are on the mall front, whether they are shown there or not. */
export const postsOnMall = (db: Db, shopId: string, postIds: string[]) =>
  db
    .select()
    .from(product)
    .where(
      and(
        inArray(product.copiedProductId, postIds),
        eq(product.ownerId, shopId),
        eq(product.spaceId, ''),
        // In the text, because only then their own index serves.
        sql`${product.copiedProductId} <> '' and ${product.state} <> '' and ${product.deletedTime} is null`,
      ),
    )

async function onMallAlready(db: Db, shopId: string, postId: string) {
  const [known] = await postsOnMall(db, shopId, [postId])
  return known
}

/** What a space shows of an own post: a product of its own, or a place of the one that the post is elsewhere. */
async function inSpaceAlready(db: Db, postId: string, spaceId: string) {
  const [known] = await db
    .select({ place: product })
    .from(listing)
    .innerJoin(product, eq(product.id, listing.productId))
    .innerJoin(contentProduct, eq(contentProduct.id, listing.shownId))
    .where(and(eq(listing.ownerId, spaceId), eq(contentProduct.copiedProductId, postId)))
  return known?.place
}

/** What sizes of a post cost on the mall front, while it is sold there; one that it lacks costs what the others do. */
async function pricesOnFront(db: Db, front: Product | undefined, skuIds: string[]) {
  if (!front || !isShown(front)) return () => null
  const known = await samePieces(db, front.id, skuIds)
  const prices = new Map((await skusOf(db, front.id)).map((row) => [row.id, row.marketPrice]))
  return (skuId: string) => prices.get(known.get(skuId) ?? '') || front.marketPrice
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
  const place = {
    spaceId: '',
    state: shelfStates.on,
    hide: before?.hide ?? false,
    createTime: now(),
  }
  return bringToMall(db, shopId, own, skus, priceOf, place, before)
}

/**
 * Copies an own post into a space. Until that is changed it costs there what it does on the mall front, but for
 * special offers, or else what strangers pay for it in the album.
 */
export async function copyIntoSpace(
  db: Db,
  caller: Caller,
  postId: string,
  spaceId: string,
  createTime: Date,
) {
  const refusal = refusalOf(caller.kind, 'publish')
  if (refusal) refuse(refusal)
  const own = await ownPost(db, caller.userId, postId)
  const before = await inSpaceAlready(db, postId, spaceId)
  const front = await onMallAlready(db, caller.shopId, postId)
  const skus = await singleSizes(db, postId)
  const priceOnFront = await pricesOnFront(db, front, idsOf(skus))
  const priceOf = ({ id, prices }: Sku) =>
    priceOnFront(id) || priceIn(prices, 'retailPrice') || priceIn(prices, 'marketPrice') || null
  const { state, hide } = before ?? { state: shelfStates.on, hide: false }
  const place = { spaceId, state, hide, createTime: before?.createTime ?? createTime }
  return bringToMall(db, caller.shopId, own, skus, priceOf, place, before)
}

const byPlace = (a: Sku, b: Sku) => a.colorPlace - b.colorPlace || a.sizePlace - b.sizePlace

/**
 * Makes a product of a post as it is now, also where it was one `before`; of that one only what was typed for
 * partners stays. Both sell the same pieces.
 */
async function bringToMall(
  db: Db,
  shopId: string,
  own: Post,
  skus: Sku[],
  priceOf: (row: Sku) => number | null,
  place: Pick<Product, 'spaceId' | 'state' | 'hide' | 'createTime'>,
  before?: Product,
) {
  const id = before?.id ?? newId()
  const known = await samePieces(db, id, idsOf(skus))
  const forPartners = before ? typedIn(before).partnerPrice : null
  const ofSizes = new Map((await skusOf(db, id)).map((row) => [row.id, row.partnerPrice]))
  const prices = new Map<Variant, MallPrices>()
  for (const row of skus.toSorted(byPlace)) {
    const skuId = known.get(row.id)
    const partnerPrice = skuId ? ofSizes.get(skuId) : forPartners
    prices.set({ ...unchanged(row), skuId }, { ...pricesFor(row, priceOf(row)), partnerPrice })
  }
  const content = {
    ...place,
    name: nameOf(own),
    code: own.code,
    weight: own.weight,
    unit: own.unit,
    season: own.season,
    remarks: own.remarks,
    content: own.content,
    images: own.isVideo ? await storedCover(db, own.ownerId, own.video) : own.images,
    video: own.video,
    taskId: own.taskId,
    costPrice: own.costPrice,
    priceType: priceTypes.regular,
    copiedProductId: own.id,
    sourceProductId: '',
    typedPrices: {},
    // A size that is added later costs what the others do.
    ...pricesOnCard({}, [...prices.values()], 'regular'),
    partnerPrice: forPartners,
  }
  if (before) await db.update(product).set(content).where(eq(product.id, id))
  else await db.insert(product).values({ ...content, id, ownerId: shopId, sourceUserId: shopId })
  // A size that bears the same name and sells other pieces makes room.
  await db.delete(sku).where(and(eq(sku.productId, id), notInArray(sku.id, [...known.values()])))
  const variants = [...prices.keys()]
  await saveVariants(db, id, variants, (variant) => prices.get(variant)!)
  await learnVariants(db, shopId, variants)
  await fileUnder(db, shopId, [id], own.categories)
  await refreshListings(db, [{ id }])
  return id
}
