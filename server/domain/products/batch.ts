import { and, asc, eq, inArray, isNull, sql } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { batchProductApi } from '@contract/families/batchProductApi'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { fileUnder } from './categories'
import { priceCards, typedIn } from './editing'
import { learnVariants } from './library'
import { refreshListings } from './listings'
import { byProduct, sizeOf, type Sku } from './variants'

type Product = typeof product.$inferSelect

/** The shop's own products, to be written to: all of them, or a refusal. */
export async function productsOf(db: Db, shopId: string, ids: string[]): Promise<Product[]> {
  if (!ids.length) refuse('请选择商品')
  const own = await db
    .select()
    .from(product)
    .where(and(inArray(product.id, ids), eq(product.ownerId, shopId), isNull(product.deletedTime)))
    .orderBy(asc(product.id))
    .for('update')
  if (own.length < new Set(ids).size) refuse('商品不存在或已被删除')
  const others = own.find(({ sourceProductId }) => sourceProductId)
  if (others) refuse('所选商品中有来自其他店铺的商品，不能编辑')
  return own
}

/** Writes the same to all of them. */
export async function changeProducts(
  db: Db,
  shopId: string,
  ids: string[],
  values: Partial<Pick<Product, 'hide' | 'jurisdiction' | 'people'>>,
) {
  const own = await productsOf(db, shopId, ids)
  await db
    .update(product)
    .set(values)
    .where(inArray(product.id, idsOf(own)))
  await refreshListings(db, own)
}

export async function fileProducts(db: Db, shopId: string, ids: string[], categories: string[]) {
  if (!categories.length) refuse('请选择分类')
  const own = await productsOf(db, shopId, ids)
  await fileUnder(db, shopId, idsOf(own), categories)
  await refreshListings(db, own)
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
  const own = await productsOf(db, shopId, ids)
  if (own.some(({ content }) => content.length + text.length > mostText))
    refuse(`文案不能超过${mostText}个字`)
  const { content } = product
  await db
    .update(product)
    .set({ content: place === 'before' ? sql`${text} || ${content}` : sql`${content} || ${text}` })
    .where(inArray(product.id, idsOf(own)))
  await refreshListings(db, own)
}

export const lowersToNothing = '降价后有商品的价格为0，请重新填写'

/** Raises or lowers 吊牌价 of all sizes. Whoever types too much loses none of them. */
export async function addToTagPrices(db: Db, shopId: string, ids: string[], cents: number) {
  const own = await productsOf(db, shopId, ids)
  const changed = (price: typeof sku.tagPrice | typeof product.tagPrice) =>
    sql`case when ${price} > 0 then greatest(${price} + ${cents}, 0) end`
  const skus = await db
    .update(sku)
    .set({ tagPrice: changed(sku.tagPrice) })
    .where(inArray(sku.productId, idsOf(own)))
    .returning({ tagPrice: sku.tagPrice })
  const typed = sql`${product.typedPrices} -> 'tagPrice'`
  const products = await db
    .update(product)
    .set({
      tagPrice: changed(product.tagPrice),
      typedPrices: sql`case when (${typed})::text::numeric > 0 then jsonb_set(${product.typedPrices},
        '{tagPrice}', to_jsonb(greatest((${typed})::text::numeric + ${cents}, 0)))
        else ${product.typedPrices} end`,
    })
    .where(inArray(product.id, idsOf(own)))
    .returning({ tagPrice: product.tagPrice })
  if ([...skus, ...products].some(({ tagPrice }) => tagPrice === 0)) refuse(lowersToNothing)
  await priceCards(db, idsOf(own))
  await refreshListings(db, own)
}

type Wish = Received<typeof batchProductApi.batchUpdateProductColorAndSize.fields>

/**
 * Gives all of them these colours and single sizes. What a product has already keeps its stock and its
 * prices; a new colour costs what its size does, a new size what is typed for all.
 */
export async function giveVariants(
  db: Db,
  shopId: string,
  { productIdList, color, size, isDelete }: Wish,
) {
  if (!isDelete && !color.length && !size.length) refuse('请选择规格')
  const own = await productsOf(db, shopId, productIdList)
  const skus = await db
    .select()
    .from(sku)
    .where(inArray(sku.productId, idsOf(own)))
    .orderBy(asc(sku.id))
    .for('update')
  const had = byProduct(skus)
  const wanted = isDelete
    ? []
    : own.flatMap((one) => variantsFor(one, had.get(one.id) ?? [], color, size))

  const kept = new Set(idsOf(wanted))
  const gone = idsOf(skus).filter((id) => !kept.has(id))
  if (gone.length) await db.delete(sku).where(inArray(sku.id, gone))
  if (wanted.length)
    await db
      .insert(sku)
      .values(wanted)
      .onConflictDoUpdate({
        target: sku.id,
        set: {
          colorPlace: sql`excluded.color_place`,
          sizePlace: sql`excluded.size_place`,
        },
      })
  await learnVariants(db, shopId, wanted)
  await priceCards(db, idsOf(own))
  await refreshListings(db, own)
}

const inPlace = (skus: Sku[], place: 'colorPlace' | 'sizePlace') =>
  skus.toSorted((a, b) => a[place] - b[place])

function variantsFor(own: Product, had: Sku[], colours: string[], sizes: string[]) {
  const first = (names: string[]) => [...new Set(names)]
  const allColours = colours.length
    ? colours
    : first(inPlace(had, 'colorPlace').map(({ color }) => color))
  const allSizes = sizes.length
    ? sizes.map((size) => ({ size, sizeType: '1', sizeTotal: 1 }))
    : [...new Map(inPlace(had, 'sizePlace').map((row) => [sizeOf(row), row])).values()]
  const prices = typedIn(own)
  return allColours.flatMap((color, colorPlace) =>
    allSizes.map(({ size, sizeType, sizeTotal }, sizePlace) => {
      const same = had.filter((row) => row.size === size && row.sizeType === sizeType)
      const known = same.find((row) => row.color === color)
      const { tagPrice, marketPrice, price, partnerPrice } = same[0] ?? prices
      return {
        ...(known ?? {
          id: newId(),
          productId: own.id,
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
