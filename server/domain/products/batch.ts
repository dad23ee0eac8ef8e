import { and, asc, eq, gt, inArray, isNull, sql } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { batchProductApi } from '@contract/families/batchProductApi'
import { raisedPrice, type MallPrices } from '@contract/rules/price'
import { readPriceType } from '@contract/rules/priceTypes'
import { shelfStates } from '@contract/rules/shelf'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { fileUnder } from './categories'
import { priceCards, typedIn } from './editing'
import { learnVariants } from './library'
import { refreshListings } from './listings'
import { joinPieces } from './pieces'
import { byProduct, sizeOf, writeSizes, type Sku } from './variants'

type Product = typeof product.$inferSelect

/** The shop's own products, to be written to: all of them, or a refusal. */
export async function productsOf(db: Db, shopId: string, ids: string[]): Promise<Product[]> {
  if (!ids.length) refuse('请选择商品')
  const products = await db
    .select()
    .from(product)
    .where(and(inArray(product.id, ids), eq(product.ownerId, shopId), isNull(product.deletedTime)))
    .orderBy(asc(product.id))
    .for('update')
  if (products.length < new Set(ids).size) refuse('商品不存在或已被删除')
  if (products.some(({ sourceProductId }) => sourceProductId))
    refuse('所选商品中有来自其他店铺的商品，不能编辑')
  return products
}

/** Writes the same to all of them. */
export async function changeProducts(
  db: Db,
  shopId: string,
  ids: string[],
  values: Partial<Pick<Product, 'hide' | 'jurisdiction' | 'people'>>,
) {
  const products = await productsOf(db, shopId, ids)
  await db
    .update(product)
    .set(values)
    .where(inArray(product.id, idsOf(products)))
  await refreshListings(db, products)
}

export async function fileProducts(db: Db, shopId: string, ids: string[], categories: string[]) {
  if (!categories.length) refuse('请选择分类')
  const products = await productsOf(db, shopId, ids)
  await fileUnder(db, shopId, idsOf(products), categories)
  await refreshListings(db, products)
}

/** The longest description that the editor takes. */
const mostText = 10_000

export async function addText(
  db: Db,
  shopId: string,
  ids: string[],
  text: string,
  place: 'before' | 'behind',
) {
  const products = await productsOf(db, shopId, ids)
  if (products.some(({ content }) => content.length + text.length > mostText))
    refuse(`文案不能超过${mostText}个字`)
  const { content } = product
  await db
    .update(product)
    .set({ content: place === 'before' ? sql`${text} || ${content}` : sql`${content} || ${text}` })
    .where(inArray(product.id, idsOf(products)))
  await refreshListings(db, products)
}

export const lowersToNothing = '降价后有商品的价格为0，请重新填写'

/** Raises or lowers 吊牌价 of all sizes. Whoever types too much loses none of them. */
export async function addToTagPrices(db: Db, shopId: string, ids: string[], cents: number) {
  const products = await productsOf(db, shopId, ids)
  const changed = (price: typeof sku.tagPrice | typeof product.tagPrice) =>
    sql`case when ${price} > 0 then greatest(${price} + ${cents}, 0) end`
  const skus = await db
    .update(sku)
    .set({ tagPrice: changed(sku.tagPrice) })
    .where(inArray(sku.productId, idsOf(products)))
    .returning({
      productId: sku.productId,
      tagPrice: sku.tagPrice,
      marketPrice: sku.marketPrice,
      price: sku.price,
    })
  const typed = sql`${product.typedPrices} -> 'tagPrice'`
  const cards = await db
    .update(product)
    .set({
      tagPrice: changed(product.tagPrice),
      typedPrices: sql`case when (${typed})::text::numeric > 0 then jsonb_set(${product.typedPrices},
        '{tagPrice}', to_jsonb(greatest((${typed})::text::numeric + ${cents}, 0)))
        else ${product.typedPrices} end`,
    })
    .where(inArray(product.id, idsOf(products)))
    .returning({ tagPrice: product.tagPrice })
  if ([...skus, ...cards].some(({ tagPrice }) => tagPrice === 0)) refuse(lowersToNothing)
  if (cents < 0) refuseRaised(products, skus)
  await priceCards(db, idsOf(products))
  await refreshListings(db, products)
}

/** What buyers pay is never above 吊牌价. */
function refuseRaised(products: Product[], skus: (MallPrices & { productId: string })[]) {
  const pricesOf = byProduct(skus)
  const faults = products.flatMap(({ id, name, priceType }) => {
    const type = readPriceType(priceType)
    const fault = pricesOf
      .get(id)
      ?.map((prices) => raisedPrice(prices, type))
      .find(Boolean)
    return fault ? [{ name, fault }] : []
  })
  const [first] = faults
  if (!first) return
  refuse(`${namesOf(faults.filter(({ fault }) => fault === first.fault))}的${first.fault}`)
}

/** As many as a dialog can hold. */
const namesOf = (products: { name: string }[], most = 5) =>
  products
    .slice(0, most)
    .map(({ name }) => name)
    .join('、') + (products.length > most ? `等${products.length}件商品` : '')

type Wish = Received<typeof batchProductApi.batchUpdateProductColorAndSize.fields>

/**
 * Gives all of them these colours and single sizes beside those that they have. A new colour costs what
 * its size does, a new size what is typed for all. Without any they go off the shelf.
 */
export async function giveVariants(
  db: Db,
  shopId: string,
  { productIdList, color, size, isDelete }: Wish,
) {
  if (!isDelete && !color.length && !size.length) refuse('请选择规格')
  const products = await productsOf(db, shopId, productIdList)
  const skus = await db
    .select()
    .from(sku)
    .where(inArray(sku.productId, idsOf(products)))
    .orderBy(asc(sku.id))
    .for('update')
  const had = byProduct(skus)
  const bare = isDelete ? [] : products.filter(({ id }) => !had.has(id))
  if (bare.length && !color.length) refuse(`${namesOf(bare)}还没有颜色，请选择颜色`)
  if (bare.length && !size.length) refuse(`${namesOf(bare)}还没有尺码，请选择尺码`)
  const wanted = isDelete
    ? []
    : products.flatMap((one) => variantsFor(one, had.get(one.id) ?? [], color, size))

  if (isDelete) await db.delete(sku).where(inArray(sku.id, idsOf(skus)))
  await writeSizes(db, wanted)
  await joinPieces(db, idsOf(wanted))
  await learnVariants(db, shopId, wanted)
  // Nobody could buy them; in spaces they stand without a price.
  if (isDelete)
    await db
      .update(product)
      .set({ state: shelfStates.off })
      .where(and(inArray(product.id, idsOf(products)), gt(product.state, shelfStates.off)))
  await priceCards(db, idsOf(products))
  await refreshListings(db, products)
}

const inPlace = (skus: Sku[], place: 'colorPlace' | 'sizePlace') =>
  skus.toSorted((a, b) => a[place] - b[place])

function variantsFor(one: Product, had: Sku[], colours: string[], sizes: string[]) {
  const hadColours = inPlace(had, 'colorPlace').map(({ color }) => color)
  const allColours = [...new Set([...hadColours, ...colours])]
  const singles = sizes.map((size) => ({ size, sizeType: '1', sizeTotal: 1 }))
  const sizesByName = [...inPlace(had, 'sizePlace'), ...singles].map(
    (row) => [sizeOf(row), row] as const,
  )
  const allSizes = [...new Map(sizesByName).values()]
  const prices = typedIn(one)
  return allColours.flatMap((color, colorPlace) =>
    allSizes.map(({ size, sizeType, sizeTotal }, sizePlace) => {
      const same = had.filter((row) => row.size === size && row.sizeType === sizeType)
      const known = same.find((row) => row.color === color)
      const { tagPrice, marketPrice, price, partnerPrice } = same[0] ?? prices
      return {
        ...(known ?? {
          id: newId(),
          productId: one.id,
          color,
          size,
          sizeType,
          sizeTotal,
          tagPrice,
          marketPrice,
          price,
          partnerPrice,
        }),
        colorPlace,
        sizePlace,
      }
    }),
  )
}
