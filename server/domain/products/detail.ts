/*
 * Decides which products a viewer may see and buy, at what price, and builds the detail page from
 * that. A product is read as a pair of rows, the listing that was asked for and the content behind
 * it; variants hang on the content, and prices depend on the viewer's dealings with the content's
 * owner. Goods that were chosen earlier go through a looser query that drops the shelf conditions.
 * The detail page takes the strict way, and on a miss asks at the space's door before it reports
 * the goods as gone.
 */
import { and, asc, eq, isNull, or, sql } from 'drizzle-orm'
import type { MallProductDetail } from '@contract/families/shoppingMall/records'
import { may } from '@contract/rules/account'
import { yuan } from '@contract/rules/money'
import { audiences } from '@contract/rules/shelf'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { account, favourite, product, shop, sku, space } from '../../db/schema'
import { found } from '../../refusal'
import { dealingsWith, type Dealings } from '../people/dealings'
import {
  askAtDoor,
  contentProduct,
  isContent,
  isOnShelf,
  listedProduct,
  mayBeSeen,
  mayEnter,
  pricesSeen,
} from './products'

type Product = typeof product.$inferSelect
type Variant = typeof sku.$inferSelect

/** A product as one viewer may buy it. */
export interface SeenProduct {
  /**
   * The row whose id was asked for: its owner is the shop that shows the goods, and its state and
   * space count for the visit.
   */
  listed: Product
  /**
   * The row that has the texts, pictures, prices and variants. Its owner may be another shop.
   */
  content: Product
  dealings: Dealings
  /** False: it stands in a space whose pictures stay there. */
  mayKeep: boolean
  /** What few may see is passed on by its owner alone. */
  mayShare: boolean
  /** In the order of colours, then sizes. `paid` is missing where they may not buy. */
  variants: (Variant & { paid?: number })[]
}

/**
 * An id that fails one of the conditions is just missing from the rows, so whoever calls this has
 * to handle the gap. `mayKeep` holds for the shop itself, and for others unless the listing's
 * space is closed to sharing.
 */
const productsWith = prepared((db) =>
  db
    .select({
      listed: listedProduct,
      content: contentProduct,
      mayKeep: sql<boolean>`(${listedProduct.ownerId} = ${given('shopId')} or not exists (
        select 1 from ${space} where ${space.id} = ${listedProduct.spaceId} and not ${space.openShare}))`,
    })
    .from(listedProduct)
    .innerJoin(contentProduct, isContent)
    .where(
      and(
        sql`${listedProduct.id} = any(${given('ids')})`,
        isOnShelf(listedProduct),
        // A shop's own goods stand in its spaces whether or not they are on the front.
        or(
          isOnShelf(contentProduct),
          and(
            eq(contentProduct.ownerId, listedProduct.ownerId),
            isNull(contentProduct.deletedTime),
          ),
        ),
        mayBeSeen(contentProduct, contentProduct.ownerId, listedProduct.ownerId),
        or(eq(listedProduct.spaceId, ''), mayEnter(listedProduct.spaceId)),
      ),
    ),
)

/**
 * The detail page collects its colours by first appearance and so depends on this order.
 */
const variantsOf = prepared((db) =>
  db
    .select()
    .from(sku)
    .where(sql`${sku.productId} = any(${given('ids')})`)
    .orderBy(asc(sku.colorPlace), asc(sku.sizeType), asc(sku.sizePlace)),
)

/** Prices and variants of products on the shelf, for baskets and orders as for the detail. */
export async function productsFor(db: Db, caller: Caller, ids: string[]) {
  const rows = ids.length ? await productsWith(db, { ...caller, ids }) : []
  // Variants are looked up by the content's id; a listing's own id would find none where the
  // content is another row.
  const variants = rows.length
    ? await variantsOf(db, { ids: idsOf(rows.map(({ content }) => content)) })
    : []
  // Asked for the content's owner, not for the shop that lists it, and once for all rows together.
  const dealings = await dealingsWith(
    db,
    caller,
    rows.map((row) => row.content.ownerId),
  )
  // Keyed by the listing's id, as callers asked for it. The query sets no order, so look products
  // up by id and don't rely on their sequence.
  return new Map<string, SeenProduct>(
    rows.map((row) => {
      const { content, mayKeep } = row
      const settled = dealings(content.ownerId)
      const isForAll = content.jurisdiction === audiences.everybody
      // Both have to hold: the pictures may leave the space, and the goods are for everybody or
      // the viewer's shop owns the content.
      const mayShare = mayKeep && (isForAll || content.ownerId === caller.shopId)
      // Two listings of the same content each get their own copies, since what is paid is worked
      // out per listing.
      const priced = variants
        .filter(({ productId }) => productId === content.id)
        .map((variant) => ({ ...variant, paid: pricesSeen(variant, row, caller, settled).paid }))
      return [row.listed.id, { ...row, mayShare, dealings: settled, variants: priced }]
    }),
  )
}

/**
 * Here the right to see is a column and not a condition, so that a row comes back even for
 * somebody who may not know the product. Shelf state and deletion aren't looked at.
 */
const withdrawnWith = prepared((db) =>
  db
    .select({
      listed: listedProduct,
      content: contentProduct,
      known: sql<boolean>`${and(
        mayBeSeen(contentProduct, contentProduct.ownerId, listedProduct.ownerId),
        or(eq(listedProduct.spaceId, ''), mayEnter(listedProduct.spaceId)),
      )}`,
    })
    .from(listedProduct)
    .innerJoin(contentProduct, isContent)
    .where(sql`${listedProduct.id} = any(${given('ids')})`),
)

/** Products that can't be bought any more, for whoever has chosen them; nameless where they may not know. */
export async function withdrawnProducts(db: Db, caller: Caller, ids: string[]) {
  const rows = ids.length ? await withdrawnWith(db, { ...caller, ids }) : []
  const contents = idsOf(rows.map(({ content }) => content))
  const variants = rows.length ? await variantsOf(db, { ids: contents }) : []
  // Stock is given as 0 whatever is stored, so a variant with 12 left can't be chosen again.
  return new Map(
    rows.map(({ listed, content, known }) => [
      listed.id,
      {
        listed,
        content: known ? content : { ...content, name: '', code: '', images: [] },
        variants: variants
          .filter(({ productId }) => productId === content.id)
          .map((variant) => ({ ...variant, stock: 0 })),
      },
    ]),
  )
}

/**
 * `id` is the listing's id, so a favourite belongs to the listing and not to the content behind
 * it.
 */
const sellerOf = prepared((db) =>
  db
    .select({
      owner: account,
      specsOne: shop.specsOne,
      specsTwo: shop.specsTwo,
      liked: sql<boolean>`exists (select 1 from ${favourite}
        where ${favourite.userId} = ${given('userId')} and ${favourite.targetId} = ${given('id')})`,
    })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.id))
    .where(eq(account.id, given('ownerId'))),
)

/** Goods on the shelf of a space that has another question by now haven't gone. */
async function askForProduct(db: Db, caller: Caller, id: string) {
  const isThere = and(eq(listedProduct.id, id), isOnShelf(listedProduct))
  const [row] = await db
    .select({ spaceId: listedProduct.spaceId })
    .from(listedProduct)
    .where(isThere)
  // A listing outside any space has '' here; nothing is asked, and the caller goes on to its
  // refusal.
  if (row?.spaceId) await askAtDoor(db, caller, row.spaceId)
}

export async function productDetail(
  db: Db,
  caller: Caller,
  id: string,
): Promise<Omit<MallProductDetail, 'payTrouble'>> {
  const known = (await productsFor(db, caller, [id])).get(id)
  // Has to come before `found`, which would otherwise end the request with the message that the
  // goods are gone, and the viewer would never get to the space's question.
  if (!known) await askForProduct(db, caller, id)
  const seen = found(known, '商品已下架')
  const { listed, content, dealings, variants } = seen
  // From here on the seller is the shop that lists the goods, while `dealings` are still those
  // with the content's owner.
  const { ownerId } = listed
  const [seller] = await sellerOf(db, { ...caller, id, ownerId })
  const { owner } = seller!
  const isMe = ownerId === caller.shopId
  // `paid` is taken out so that spreading `prices` below doesn't put it into the answer.
  const { paid, ...prices } = pricesSeen(content, seen, caller, dealings)
  const earns = caller.kind === 'expert' && caller.frontId === ownerId
  // A set keeps the order of insertion, so colours stay in the order of the variants. Red S, red
  // M, blue S gives red, then blue, and the list below has one entry for each.
  const colours = [...new Set(variants.map((variant) => variant.color))]
  return {
    id,
    shopProductId: id,
    productName: content.name,
    productCode: content.code,
    content: content.content,
    mainImage: content.images[0] ?? '',
    imageList: content.images,
    moreImageList: content.moreImages,
    specs: content.specs,
    statement: content.statement,
    video: content.video,
    specsOne: seller!.specsOne,
    specsTwo: seller!.specsTwo,
    list: colours.map((color) => ({
      color,
      sizeList: variants
        .filter((variant) => variant.color === color)
        .map((variant) => ({
          size: variant.size,
          price: yuan(variant.paid),
          tagPrice: pricesSeen(variant, seen, caller, dealings).tagPrice,
          skuStock: String(variant.stock),
          skuId: variant.id,
          shopSkuId: variant.id,
        })),
    })),
    priceType: content.priceType,
    state: listed.state,
    ...prices,
    role: dealings.partner || earns ? '3' : '1',
    isMe,
    takesApplications: may(personOf(owner).kind, 'companyBusiness'),
    mayKeep: seen.mayKeep,
    mayShare: seen.mayShare,
    forSome: content.jurisdiction !== audiences.everybody,
    isCollection: seller!.liked,
    productUserId: ownerId,
    sourceUserId: content.sourceUserId,
    userId: ownerId,
    head: owner.head,
    name: owner.name,
    shopName: owner.name,
  }
}
