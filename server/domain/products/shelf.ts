import { aliasedTable, and, eq, inArray, isNull, not, or, sql } from 'drizzle-orm'
import { may } from '@contract/rules/account'
import { readPriceType } from '@contract/rules/priceTypes'
import { audiences, shelfStates, type ShelfCode } from '@contract/rules/shelf'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import {
  account,
  favourite,
  libraryColor,
  librarySize,
  listing,
  product,
  sku,
  specImage,
} from '../../db/schema'
import { afterCommit, transaction } from '../../db/transaction'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { sellsFor } from '../people/belonging'
import { productsFor } from './detail'
import { learnVariants } from './library'
import { refreshListings } from './listings'
import { joinPieces } from './pieces'
import { moveStock } from './stock'
import { writeSizes } from './variants'

const ownAmong = (caller: Caller, ids: string[]) =>
  and(inArray(product.id, ids), eq(product.ownerId, caller.shopId), isNull(product.deletedTime))

/** Refuses unless all of the products were there: something is done to all or to none. */
function refuseMissing(rows: { id: string }[], ids: string[]) {
  if (!ids.length) refuse('请选择商品')
  if (rows.length < new Set(ids).size) refuse('商品不存在或已被删除')
}

/** Puts products of the caller's shop on the shelf, to its top or off it. */
export async function shelve(db: Db, caller: Caller, ids: string[], state: ShelfCode) {
  const rows = await db
    .update(product)
    .set({ state, pinnedTime: now() })
    .where(ownAmong(caller, ids))
    .returning({ id: product.id })
  refuseMissing(rows, ids)
  await refreshListings(db, rows)
  if (state === shelfStates.off) return
  const [hidden] = await db
    .select({ id: listing.productId })
    .from(listing)
    .where(and(inArray(listing.productId, ids), eq(listing.state, shelfStates.off)))
    .limit(1)
  if (hidden) refuse('供货店铺已下架该商品，暂时不能上架')
  await refuseUnsellable(db, ids)
}

/** Goods without a size or a price can't be bought, so they have no place on the front. */
export async function refuseUnsellable(db: Db, ids: string[]) {
  const unsized = sql<boolean>`${listing.sizes} = '{}'`
  const isPriced = sql`exists (select from ${sku} where ${sku.productId} = ${listing.shownId}
    and greatest(${sku.marketPrice}, ${sku.tagPrice}) > 0)`
  const [lacking] = await db
    .select({ name: product.name, unsized })
    .from(listing)
    .innerJoin(product, eq(product.id, listing.productId))
    .where(and(inArray(listing.productId, ids), or(unsized, not(isPriced))))
    .limit(1)
  if (!lacking) return
  const way = lacking.unsized ? '规格，请先编辑颜色和尺码' : '价格，请先编辑价格'
  refuse(`${lacking.name || '商品'}还没有${way}`)
}

const placed = aliasedTable(product, 'placed')
/** The shop lists it in a space too. */
export const inSpace = sql`exists (select 1 from ${product} ${placed}
  where ${placed.sourceProductId} = ${product.id} and ${placed.sourceProductId} <> ''
    and ${placed.ownerId} = ${product.ownerId} and ${placed.deletedTime} is null)`

/**
 * Products go for good; orders and favourites keep what they show of them. Those that stand in a space
 * too only leave the front.
 */
export async function deleteProducts(db: Db, caller: Caller, ids: string[]) {
  const gone = await db
    .update(product)
    .set({
      deletedTime: sql`case when not ${inSpace} then ${now().toISOString()}::timestamptz end`,
      state: sql`case when ${inSpace} then '' else ${product.state} end`,
    })
    .where(ownAmong(caller, ids))
    .returning({ id: product.id })
  refuseMissing(gone, ids)
  await refreshListings(db, gone)
}

const unsold = prepared((db) =>
  db
    .select({ id: product.id })
    .from(product)
    .where(and(sql`${product.id} = any(${given('ids')})`, sql`not ${product.sold}`)),
)

/** From the first payment on a product stands among those that were sold; the buyer doesn't wait for that. */
export async function noteSold(db: Db, ids: string[]) {
  const first = idsOf(await unsold(db, { ids }))
  if (!first.length) return
  await afterCommit(db, (database) =>
    transaction(database, async (later) => {
      const rows = await later
        .update(product)
        .set({ sold: true })
        .where(inArray(product.id, first))
        .returning({ id: product.id })
      await refreshListings(later, rows)
    }),
  )
}

/**
 * Lists a supplier's product in the partner's own shop. False: it stands there already. Partners
 * that belong to a company sell for it without asking.
 */
export async function sellFor(db: Db, caller: Caller, id: string) {
  const { content } = found((await productsFor(db, caller, [id])).get(id), '商品已下架')
  if (!content.state) refuse('该商品未在店铺上架')
  const forCompany = may(caller.kind, 'resell') && caller.upperId === content.ownerId
  // A partner's prices alone don't say so: money that is left there opens them too.
  const partners = and(eq(account.id, caller.userId), sellsFor(content.ownerId, caller.userId))
  if (!forCompany && !(await db.$count(account, partners))) refuse('您还不是该店铺的合伙人')
  const added = await db
    .insert(product)
    .values({
      id: newId(),
      ownerId: caller.shopId,
      sourceUserId: content.sourceUserId,
      sourceProductId: content.id,
      createTime: now(),
    })
    .onConflictDoNothing()
    .returning({ id: product.id })
  await refreshListings(db, added)
  return added.length > 0
}

/**
 * Copies products of a company into the shops that belong to it, variants and stock included; the copy
 * goes its own way from then on, and isn't made twice. Sellers without a company copy special offers
 * from each other, without cost price, notes and partners' prices.
 */
export async function copyToShop(db: Db, caller: Caller, ids: string[]) {
  const products = await productsFor(db, caller, ids)
  const copies: { id: string }[] = []
  for (const id of ids) {
    const { listed, content, variants } = found(products.get(id), '商品已下架')
    const ofCompany = caller.kind === 'store' && listed.ownerId === caller.companyId
    const isOffer = readPriceType(content.priceType) === 'offer'
    const offered = caller.kind === 'seller' && isOffer && variants.every(({ paid }) => paid)
    if (listed.ownerId === caller.shopId || !(ofCompany || offered))
      refuse('只能同步所属公司的商品')
    const secret = ofCompany ? {} : { partnerPrice: null, costPrice: null, remarks: '' }
    const [copy] = await db
      .insert(product)
      .values({
        ...content,
        ...secret,
        id: newId(),
        ownerId: caller.shopId,
        copiedProductId: content.id,
        spaceId: '',
        draftId: null,
        typedPrices: {},
        state: shelfStates.on,
        // Only a company can let visitors see a hidden price.
        hide: false,
        sold: false,
        ranking: null,
        jurisdiction: audiences.everybody,
        people: [],
        createTime: now(),
      })
      .onConflictDoNothing()
      .returning({ id: product.id })
    if (!copy) continue
    copies.push(copy)
    if (variants.length === 0) continue
    const copied = variants.map(({ paid, ...variant }) => ({
      ...variant,
      partnerPrice: ofCompany ? variant.partnerPrice : null,
      id: newId(),
      productId: copy.id,
    }))
    await writeSizes(
      db,
      copied.map((variant) => ({ ...variant, stock: 0 })),
    )
    await joinPieces(db, idsOf(copied))
    await learnVariants(db, caller.shopId, copied)
    const pieces = copied.map((variant) => ({
      skuId: variant.id,
      delta: Math.max(0, variant.stock),
    }))
    await moveStock(db, pieces, { reason: 'copy' })
  }
  await refreshListings(db, copies)
}

onErase('products', {
  owns: [favourite, libraryColor, librarySize, specImage],
  async close(db, userId) {
    const gone = await db
      .update(product)
      .set({ deletedTime: now() })
      .where(and(eq(product.ownerId, userId), isNull(product.deletedTime)))
      .returning({ id: product.id })
    await refreshListings(db, gone)
  },
  erase(db, userId) {
    const pictures = { images: [], moreImages: [], video: '', specs: '', statement: '' }
    return db.update(product).set(pictures).where(eq(product.ownerId, userId))
  },
})

seeds('products', ['accounts'], () => import('./demo'))
