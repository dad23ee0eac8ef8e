import { and, desc, eq, gt, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type {
  MallCart,
  MallCartGroup,
  MallCartItem,
  SharedCart,
} from '@contract/families/shoppingMall/cart'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import { personOf, type Caller } from '../../context'
import { brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { account, cartLine, listing, product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { refuseShort } from './stock'
import { productsFor, withdrawnProducts, type SeenProduct } from '../products/detail'
import { goneSizes, toldAs } from '../products/pieces'
import { mayBeSeen } from '../products/products'
import { creditedAt } from './through'

export interface Wish {
  productId: string
  skuId: string
  num: number
  staffId?: string
  expertId?: string
}

const variantOf = (seen: SeenProduct | undefined, skuId: string) =>
  found(
    found(seen, '商品已下架').variants.find(({ id }) => id === skuId),
    '商品规格已变化，请重新选择',
  )

interface InCart extends Pick<SeenProduct, 'listed' | 'content'> {
  variants: Pick<SeenProduct['variants'][number], 'id' | 'color' | 'size' | 'stock' | 'paid'>[]
}

/** The lines of a cart. Those without `paid` can't be bought; they may be again one day. */
async function linesOf(db: Db, caller: Caller) {
  const lines = await db
    .select()
    .from(cartLine)
    .where(and(eq(cartLine.userId, caller.userId), gt(cartLine.num, 0)))
    .orderBy(desc(cartLine.createTime), desc(cartLine.id))
  const ids = [...new Set(lines.map((line) => line.productId))]
  const products = new Map<string, InCart>(await productsFor(db, caller, ids))
  const gone = ids.filter((id) => !products.has(id))
  for (const [id, one] of await withdrawnProducts(db, caller, gone)) products.set(id, one)
  const variantFor = ({ productId, skuId }: (typeof lines)[number]) =>
    products.get(productId)?.variants.find(({ id }) => id === skuId)
  const lost = lines.filter((line) => !variantFor(line)).map(({ skuId }) => skuId)
  const former = await goneSizes(db, lost)
  return lines.flatMap((line) => {
    const seen = products.get(line.productId)
    if (!seen) return []
    const variant = variantFor(line)
    if (variant) return [{ ...line, seen, color: variant.color, paid: variant.paid }]
    const size = former.get(line.skuId)
    if (!size) return []
    const lostSize = { id: line.skuId, ...size, stock: 0, paid: undefined }
    return [
      { ...line, seen: { ...seen, variants: [lostSize] }, color: size.color, paid: undefined },
    ]
  })
}

type Line = Awaited<ReturnType<typeof linesOf>>[number]

const isForSale = ({ paid }: Line) => paid !== undefined

function sumOf(all: Line[]) {
  const lines = all.filter(isForSale)
  return {
    allTotal: sum(lines, ({ num }) => num),
    amount: yuan(sum(lines, ({ num, paid = 0 }) => num * paid)),
  }
}

export const cartTotals = async (db: Db, caller: Caller) => sumOf(await linesOf(db, caller))

const badgeOf = prepared((db) =>
  db
    .select({
      num: sql<number>`coalesce(sum(${cartLine.num}), 0)::int`,
      hidden: sql<boolean>`coalesce(bool_or(${product.hide} or ${listing.ownerId} <> ${cartLine.sellerId}), false)`,
    })
    .from(cartLine)
    .innerJoin(listing, and(eq(listing.productId, cartLine.productId), gt(listing.state, '0')))
    .innerJoin(sku, and(eq(sku.id, cartLine.skuId), eq(sku.productId, listing.shownId)))
    .innerJoin(product, eq(product.id, listing.shownId))
    .where(
      and(
        eq(cartLine.userId, given('userId')),
        mayBeSeen(listing, listing.ownerId, listing.supplierId),
      ),
    ),
)

/** Pieces in the cart. Hidden prices and goods of spaces count for some viewers only. */
export async function piecesInCart(db: Db, caller: Caller) {
  const [badge] = await badgeOf(db, { ...caller })
  return badge!.hidden ? (await cartTotals(db, caller)).allTotal : badge!.num
}

export const readCart = async (db: Db, caller: Caller) => grouped(db, await linesOf(db, caller))

/** Lets a seller see these of what the caller wants to buy there, and no others. */
export async function shareCart(db: Db, { userId }: Caller, sellerId: string, skuIds: string[]) {
  await db
    .update(cartLine)
    .set({ shared: inArray(cartLine.skuId, skuIds) as SQL<boolean> })
    .where(and(eq(cartLine.userId, userId), eq(cartLine.sellerId, sellerId)))
}

export async function sharedCart(
  db: Db,
  caller: Caller,
  buyerId: string,
  sellerId: string,
): Promise<SharedCart> {
  if (caller.userId !== buyerId && caller.shopId !== sellerId)
    refuse('只有买家和卖家可以查看该清单')
  const [row] = await db.select().from(account).where(eq(account.id, buyerId))
  const buyer = found(row, '买家不存在')
  const lines = await linesOf(db, { ...personOf(buyer), tokenHash: '' })
  const shown = lines.filter((line) => line.shared && line.sellerId === sellerId && isForSale(line))
  if (!shown.length) refuse('清单里的商品已下单或已移出购物车')
  return { ...(await grouped(db, shown)), buyerName: buyer.name, buyerHead: buyer.head }
}

/** The cart by seller and staff shop, then by colour, the newest line first. */
async function grouped(db: Db, lines: Line[]): Promise<MallCart> {
  const sellerIds = [...new Set(lines.map((line) => line.sellerId))]
  const sellers = sellerIds.length
    ? await db
        .select({ id: account.id, name: account.name, head: account.head })
        .from(account)
        .where(inArray(account.id, sellerIds))
    : []
  const groups = new Map<string, MallCartGroup>()
  const items = new Map<string, MallCartItem>()
  for (const line of lines) {
    const { sellerId, staffId, productId, color, seen } = line
    const key = JSON.stringify([productId, color])
    if (items.has(key)) continue
    const item = itemOf(
      seen,
      color,
      lines.filter((one) => one.productId === productId && one.color === color),
    )
    items.set(key, item)
    const groupKey = `${sellerId} ${staffId}`
    const group = groups.get(groupKey)
    if (group) group.list.push(item)
    else {
      const seller = sellers.find(({ id }) => id === sellerId)
      groups.set(groupKey, {
        sellerUserId: sellerId,
        sellerUserName: seller?.name ?? '',
        sellerUserHead: seller?.head ?? '',
        staffId,
        grey: false,
        list: [item],
      })
    }
  }
  return { ...sumOf(lines), list: [...groups.values()] }
}

function itemOf({ listed, content, variants }: InCart, color: string, lines: Line[]): MallCartItem {
  const sizes = variants.filter((variant) => variant.color === color)
  return {
    shopProId: listed.id,
    productId: listed.id,
    color,
    productName: content.name,
    productCode: content.code,
    mainImage: content.images[0] ?? '',
    price: yuan(lines.find(isForSale)?.paid),
    state: lines.some(isForSale) ? '1' : '0',
    total: sum(lines, ({ num }) => num),
    num: sum(sizes, ({ stock }) => stock),
    list: sizes.map((variant) => ({
      size: variant.size,
      num: lines.find(({ skuId }) => skuId === variant.id)?.num ?? 0,
      skuStock: String(variant.stock),
      skuId: variant.id,
      price: yuan(variant.paid),
    })),
  }
}

/** Puts goods into the cart; the same size again adds up, and never beyond its stock. */
export async function addToCart(db: Db, caller: Caller, wishes: Wish[]) {
  if (!wishes.some(({ num }) => num > 0)) refuse('购买数量不能为0')
  const products = await productsFor(db, caller, [...new Set(wishes.map((wish) => wish.productId))])
  const named = wishes.flatMap(({ staffId = '', expertId = '' }) => [staffId, expertId])
  const { staffIn, expertIn } = await creditedAt(db, named)
  for (const { productId, skuId, num, staffId = '', expertId = '' } of wishes) {
    if (num === 0) continue
    const seen = products.get(productId)
    const { paid, stock } = variantOf(seen, skuId)
    if (paid === undefined) refuse('该商品价格未对您开放，暂不能购买')
    // Whoever brought the buyer here last is credited.
    const newest = (column: PgColumn) =>
      sql`case when ${brought(column)} <> '' or ${cartLine.num} = 0
        then ${brought(column)} else ${column} end`
    const [line] = await db
      .insert(cartLine)
      .values({
        id: newId(),
        userId: caller.userId,
        productId,
        skuId,
        sellerId: seen!.listed.ownerId,
        staffId: staffIn(staffId, seen!.listed.ownerId),
        expertId: expertIn(expertId, [seen!.listed.ownerId, seen!.content.ownerId]),
        num,
        createTime: now(),
      })
      .onConflictDoUpdate({
        target: [cartLine.userId, cartLine.skuId, cartLine.sellerId],
        set: {
          // The same goods may stand on the front and in a space.
          productId,
          num: sql`${cartLine.num} + ${brought(cartLine.num)}`,
          staffId: newest(cartLine.staffId),
          expertId: newest(cartLine.expertId),
          createTime: now(),
        },
      })
      .returning({ num: cartLine.num })
    if (line!.num <= stock) continue
    const before = line!.num - num
    const beside = before ? `，购物车中已有${before}件` : ''
    await refuseShort(db, caller.userId, skuId, `库存仅剩${stock}件${beside}`)
  }
}

/** Sets the pieces of one size of something in the cart. Fewer are always welcome. */
export async function setPieces(db: Db, caller: Caller, { productId, skuId, num }: Wish) {
  const lines = await db
    .select()
    .from(cartLine)
    .where(and(eq(cartLine.userId, caller.userId), eq(cartLine.productId, productId)))
    .for('update')
  const line = lines.find((one) => one.skuId === skuId)
  const beside = found(line ?? lines[0], '购物车已更新，请刷新后重试')
  if (num > (line?.num ?? 0)) {
    const products = await productsFor(db, caller, [productId])
    const { stock } = variantOf(products.get(productId), skuId)
    if (num > stock) await refuseShort(db, caller.userId, skuId, `库存仅剩${stock}件`)
  }
  if (line) await db.update(cartLine).set({ num }).where(eq(cartLine.id, line.id))
  else if (num) await db.insert(cartLine).values({ ...beside, id: newId(), skuId, num })
}

/** Takes colours out of the cart, with all of their sizes. */
export async function removeFromCart(
  db: Db,
  caller: Caller,
  colours: { productId: string; color: string }[],
) {
  for (const { productId, color } of colours)
    await db
      .delete(cartLine)
      .where(
        and(
          eq(cartLine.userId, caller.userId),
          eq(cartLine.productId, productId),
          eq(toldAs(cartLine.skuId), color),
        ),
      )
}
