import { and, eq, inArray, isNull, sql, type SQL } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { editor } from '@contract/families/shoppingMall/editor'
import { pricesOnCard, raisedPrice, sellingPrice, type MallPrices } from '@contract/rules/price'
import { readPriceType } from '@contract/rules/priceTypes'
import { needs } from '@contract/rules/needs'
import { now } from '../../clock'
import { bare } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { fileUnder } from './categories'
import { refreshListings } from './listings'
import {
  byProduct,
  countedAgain,
  saveVariants,
  sizeOf,
  skusOf,
  unchanged,
  variantsOf,
  type Sku,
  type Variant,
} from './variants'

type NewForm = Received<typeof editor.addProduct.fields>
type EditForm = Received<typeof editor.editProduct.fields>
type Product = typeof product.$inferSelect

/** The shop's own product, to be written to; in its spaces the same one has other ids. */
export async function ownProduct(db: Db, shopId: string, id: string): Promise<Product> {
  const [row] = await db
    .select()
    .from(product)
    .where(and(eq(product.id, id), eq(product.ownerId, shopId), isNull(product.deletedTime)))
    .for('update')
  const listed = found(row, '商品不存在或已被删除')
  if (!listed.sourceProductId) return listed
  if (!listed.spaceId) refuse('该商品来自其他店铺，不能编辑')
  return ownProduct(db, shopId, listed.sourceProductId)
}

/**
 * Answers the id of the new product. A form that arrives again makes no second one. With `state` ""
 * it isn't on the front, and somebody puts it into a space.
 */
export async function publishProduct(
  db: Db,
  shopId: string,
  form: NewForm,
  state: '' | '1' = '1',
): Promise<string> {
  const id = newId()
  const variants = variantsOf(form)
  if (variants.length === 0) refuse(needs.product.colours)
  const edit = { ...form, id, price: form.discountPrice }
  const { typedPrices, ofSize } = pricesOf(edit, variants, { priceType: form.priceType })
  const [made] = await db
    .insert(product)
    .values({
      id,
      ownerId: shopId,
      sourceUserId: shopId,
      draftId: form.draftId ?? null,
      priceType: form.priceType,
      state,
      createTime: now(),
      ...contentOf(form),
      typedPrices,
    })
    .onConflictDoNothing({ target: [product.ownerId, product.draftId] })
    .returning({ id: product.id })
  if (!made) {
    // The answer to it was lost, and the seller may have changed the form since.
    const isFirst = and(eq(product.ownerId, shopId), eq(product.draftId, form.draftId!))
    const first = found((await db.select({ id: product.id }).from(product).where(isFirst))[0])
    const skuStockList = await countedAgain(db, first.id, form)
    await editProduct(db, shopId, { ...edit, ...first, skuStockList })
    return first.id
  }
  await saveVariants(db, id, variants, ofSize)
  await priceCards(db, [id])
  await fileUnder(db, shopId, [id], form.labelList ?? [])
  await refreshListings(db, [{ id }])
  return id
}

/** Fields that the form leaves out stay as they were. */
export async function editProduct(db: Db, shopId: string, form: EditForm) {
  const old = await ownProduct(db, shopId, form.id)
  const skus = await skusOf(db, old.id)
  const sent = variantsOf(form)
  const variants = sent.length ? sent : skus.map(unchanged)
  const { typedPrices, ofSize } = pricesOf(form, variants, old, skus)
  const { hide, ...content } = contentOf(form)
  await db
    .update(product)
    .set({ ...content, typedPrices })
    .where(eq(product.id, old.id))
  if (hide !== undefined) await db.update(product).set({ hide }).where(eq(product.id, form.id))
  await saveVariants(db, old.id, variants, ofSize)
  await priceCards(db, [old.id])
  if (form.labelList) await fileUnder(db, shopId, [old.id], form.labelList)
  await refreshListings(db, [old])
}

function contentOf(form: NewForm | EditForm) {
  if (form.images.length === 0) refuse(needs.product.images)
  return {
    name: form.productName?.trim(),
    code: form.productCode?.trim(),
    weight: form.weight,
    unit: form.productUnit,
    content: form.content,
    images: form.images,
    moreImages: form.moreImage,
    video: form.video,
    taskId: form.taskId,
    specs: form.specs,
    statement: form.statement,
    hide: form.hide,
  }
}

const priceKinds = ['tagPrice', 'marketPrice', 'price', 'partnerPrice'] as const
type PriceKind = (typeof priceKinds)[number]
type Priced = Pick<Product, 'priceType'> & Partial<Product>

/** All that something costs; an offer's price is no regular product's. */
const pricesAs = ({ priceType }: Priced, priceOf: (kind: PriceKind) => number | null | undefined) =>
  Object.fromEntries(
    priceKinds.map((kind) => [
      kind,
      ((kind !== 'price' || readPriceType(priceType) === 'offer') && priceOf(kind)) || null,
    ]),
  ) as Record<PriceKind, number | null>

/** The prices typed for all sizes; one that was emptied isn't that of the card. */
export const typedIn = ({ typedPrices = {}, ...goods }: Priced) =>
  pricesAs(goods, (kind) => (kind in typedPrices ? typedPrices : goods)[kind])

/** The prices typed for all sizes by now, and those of each size. */
function pricesOf(
  form: MallPrices & Pick<EditForm, 'skuPriceList'>,
  variants: Variant[],
  goods: Priced,
  skus: Sku[] = [],
) {
  const before = typedIn(goods)
  const typed = pricesAs(goods, (kind) => form[kind] ?? before[kind])
  const rows = form.skuPriceList?.map((row) => {
    const size = sizeOf({ ...row, sizeType: row.sizeType ?? '1' })
    return [size, pricesAs(goods, (kind) => row[kind])] as const
  })
  // A price typed for all is that of every size until the size gets its own.
  const kept = skus.map((size) => {
    const prices = pricesAs(goods, (kind) => (size[kind] === before[kind] ? typed : size)[kind])
    return [sizeOf(size), prices] as const
  })
  const bySize = new Map(rows ?? kept)
  const ofSize = (variant: Variant) => bySize.get(sizeOf(variant)) ?? typed
  const sold = variants.map(ofSize)
  if ([typed, ...sold].some((prices) => priceKinds.some((kind) => prices[kind]! > 2_000_000_000)))
    refuse('价格过高，请重新填写')
  if (!sold.every((prices) => sellingPrice(prices, readPriceType(goods.priceType))))
    refuse(needs.product.price)
  // Prices that stood there before are no reason to refuse another text.
  const known = new Set(skus.map((size) => JSON.stringify(pricesAs(goods, (kind) => size[kind]))))
  for (const variant of variants) {
    const prices = ofSize(variant)
    const fault = raisedPrice(prices, readPriceType(goods.priceType))
    if (fault && !known.has(JSON.stringify(prices))) refuse(`${variant.size}的${fault}`)
  }
  return { typedPrices: typed, ofSize }
}

const eachPrice = (write: (kind: PriceKind) => SQL) => sql.join(priceKinds.map(write), sql`, `)
const writeCards = preparedSql(sql`
  update ${product}
  set ${eachPrice((kind) => sql`${bare(product[kind])} = card.${sql.identifier(kind)}`)}
  from json_to_recordset(${given('cards')}::json)
    as card (id text, ${eachPrice((kind) => sql`${sql.identifier(kind)} bigint`)})
  where ${product.id} = card.id`)

/** The card of a product tells what was typed for all sizes, or else what the cheapest one costs. */
export async function priceCards(db: Db, ids: string[]) {
  const rows = await db.select().from(product).where(inArray(product.id, ids))
  const skus = byProduct(await db.select().from(sku).where(inArray(sku.productId, ids)))
  const cards = rows.map((goods) => {
    const type = readPriceType(goods.priceType)
    const card = pricesOnCard<MallPrices>(typedIn(goods), skus.get(goods.id) ?? [], type)
    return { id: goods.id, ...pricesAs(goods, (kind) => card[kind]) }
  })
  await writeCards(db, { cards: JSON.stringify(cards) })
}
