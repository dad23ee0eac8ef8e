/*
 * Moves products into the offer zone of a shop and back to regular ones. Both ways change the
 * price type first, then let priceCards work on the products and refresh the listings last. Both
 * write before they have finished, so they need a transaction around them if a failure is to leave
 * nothing changed.
 */
import { and, eq, inArray, isNull } from 'drizzle-orm'
import { needs } from '@contract/rules/needs'
import { raisedPrice } from '@contract/rules/price'
import { priceTypes } from '@contract/rules/priceTypes'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { product, sku } from '../../db/schema'
import { refuse } from '../../refusal'
import { ownProduct, priceCards } from '../products/editing'
import { refreshListings } from '../products/listings'

/** Offers become regular products again, at the prices from before. */
export async function moveOffersHome(db: Db, shopId: string, ids: string[]) {
  // The set removes repeated ids, since the update returns a product once however often it is
  // named: for a, a and b, two rows are enough.
  const wanted = new Set(ids)
  if (!wanted.size) refuse(needs.movedOffers.list)
  const moved = await db
    .update(product)
    .set({ priceType: priceTypes.regular })
    .where(and(inArray(product.id, ids), eq(product.ownerId, shopId), isNull(product.deletedTime)))
    .returning({ id: product.id })
  // Fewer rows than wanted means that an id is unknown, deleted or of another shop. That shows
  // only after the update, so the refusal has to undo it.
  if (moved.length < wanted.size) refuse('商品不存在或已被删除')
  await priceCards(db, idsOf(moved))
  await refreshListings(db, moved)
}

/** Puts an own product into the zone, each of its sizes at an offer price. */
export async function offerProduct(
  db: Db,
  shopId: string,
  id: string,
  prices: { size: string; price?: number }[],
) {
  const { typedPrices } = await ownProduct(db, shopId, id)
  const priceOf = new Map(prices.map(({ size, price }) => [size, price]))
  // A size can occur in several records; those with equal tag and market prices fall together, and
  // differing ones are each checked against the offer.
  const sizes = await db
    .selectDistinct({ size: sku.size, tagPrice: sku.tagPrice, marketPrice: sku.marketPrice })
    .from(sku)
    .where(eq(sku.productId, id))
  const offers = sizes.map(({ size, ...before }) => {
    const price = priceOf.get(size)
    // A price of 0 is refused like a missing one. All sizes are checked here, before the first
    // price is written.
    if (!price) refuse(`请填写${size}的优惠价`)
    const fault = raisedPrice({ ...before, price }, 'offer')
    if (fault) refuse(`${size}的${fault}`)
    return { size, price }
  })
  // The product itself carries the lowest price: with S at 60 and M at 80 it gets 60. Without any
  // size there is no cheapest, and the offer is refused.
  const [cheapest] = offers.toSorted((a, b) => a.price - b.price)
  if (!cheapest) return refuse('请先填写商品尺码')
  for (const offer of offers)
    await db
      .update(sku)
      .set({ price: offer.price })
      .where(and(eq(sku.productId, id), eq(sku.size, offer.size)))
  await db
    .update(product)
    .set({ priceType: priceTypes.offer, typedPrices: { ...typedPrices, price: cheapest.price } })
    .where(eq(product.id, id))
  await priceCards(db, [id])
  await refreshListings(db, [{ id }])
}
