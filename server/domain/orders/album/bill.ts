/*
 * Keeps one pending bill per user as rows of billLine and turns it into an album order.
 * setBillLines, dropFromBill and billAgain write those rows; the other functions read them through
 * pendingLines, which pairs each row with its post and sku and passes over rows that have lost
 * either. makeBill reads the rows under a lock, deletes them, makes the sale, then records payment
 * and dispatch and tells the buyer. The lock and the delete hold together only inside one
 * transaction, so makeBill has to be given one as its db. Prices, freight and totals are compared
 * in cents; yuan turns them into text.
 */
import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import type {
  AlbumOrderMade,
  BillableProduct,
  BilledProduct,
  PendingBillProduct,
} from '@contract/families/orderApi'
import { orderWriters } from '@contract/rules/albumOrder'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { sum } from '@contract/rules/sum'
import { now } from '../../../clock'
import { personOf, type Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import type { PageWish } from '../../../db/lists'
import { account, address, billLine, shopOrder } from '../../../db/schema'
import { found, refuse } from '../../../refusal'
import { checkHere } from '../../accounts/accounts'
import { provinceAt } from '../../addresses/regions'
import { pageOfPosts } from '../../album/lists'
import { noteRecipient } from '../../people/phones'
import { coverOf, postsFor } from '../../album/posts'
import { priceLines } from '../../album/seen'
import { sizeNamed, skusOfPosts } from '../../album/spec'
import { announceParcel } from '../couriers'
import { lockedOrder, parcelsOf, tellBuyer } from '../order'
import { collectOffline } from '../pay'
import { gatheredOrder } from '../read'
import { inOwnAlbum } from './change'
import { soldByColour, freightOf, goodsCents, makeSale, type SoldPost } from './sale'

interface NamedSize {
  productId: string
  color: string
  size: string
  sizeType?: '1' | '2'
}

/** The goods on the next bill that the album still has; while they are billed another request waits. */
async function pendingLines(db: Db, caller: Caller, billing = false): Promise<SoldPost[]> {
  // Only builds the query; it runs when it is awaited below, which leaves room to add the lock
  // first. skuId settles the order of lines that were written at the same moment.
  const pending = db
    .select()
    .from(billLine)
    .where(eq(billLine.userId, caller.userId))
    .orderBy(billLine.createTime, billLine.skuId)
  // The row locks last until the transaction ends. Without one they would be gone before the
  // caller could delete the rows.
  const lines = await (billing ? pending.for('update') : pending)
  const ids = [...new Set(lines.map(({ postId }) => postId))]
  const [posts, skus] = [await postsFor(db, caller, ids), await skusOfPosts(db, ids)]
  // A line whose post or sku is missing is left out here but stays in the table, until makeBill or
  // billAgain empties the bill.
  return lines.flatMap(({ postId, skuId, num, price }) => {
    const [seen, sku] = [posts.get(postId), skus.find(({ id }) => id === skuId)]
    return seen && sku ? [{ seen, sku, num, price }] : []
  })
}

/**
 * Gathers the colour groups of soldByColour into one entry per product. Two groups of one
 * productId with num 2 and 3 become a single entry with num 5, whose list holds the sizes of both;
 * its other fields come from the first group.
 */
export async function pendingBill(db: Db, caller: Caller): Promise<PendingBillProduct[]> {
  const products = new Map<string, PendingBillProduct>()
  const sold = await pendingLines(db, caller)
  const weights = new Map(sold.map(({ seen: { post } }) => [post.id, post.weight]))
  for (const { list, productId, num, ...colour } of soldByColour(sold)) {
    const weight = weights.get(productId)!
    const product = products.get(productId) ?? { ...colour, productId, weight, num: 0, list: [] }
    product.num += num
    // The answer calls the unit price price where soldByColour says onePrice; the rest of the size
    // passes through unchanged.
    for (const { onePrice: price, ...size } of list)
      product.list.push({ ...size, price, productId, sellerId: caller.userId })
    products.set(productId, product)
  }
  return [...products.values()]
}

/** Counts replace those that were there; 0 takes a size off. */
export async function setBillLines(
  db: Db,
  caller: Caller,
  wishes: (NamedSize & { num: number; price?: number })[],
) {
  // One product may be wished in several sizes, so its id is asked for once, and posts and skus
  // are read before the loop instead of per wish.
  const ids = [...new Set(wishes.map(({ productId }) => productId))]
  const [posts, skus] = [await postsFor(db, caller, ids), await skusOfPosts(db, ids)]
  for (const { num, price, ...size } of wishes) {
    // Being able to see a post isn't enough: only goods from the caller's own album go on a bill.
    // A post that wasn't found fails the same test, since undefined is no user id.
    if (posts.get(size.productId)?.post.ownerId !== caller.userId) refuse('商品不存在')
    const { id: skuId } = found(sizeNamed(skus, size), '商品规格已变化，请重新选择')
    const line = and(eq(billLine.userId, caller.userId), eq(billLine.skuId, skuId))
    // There are three cases. A num of 0 deletes, and it doesn't matter if no line was there. A num
    // without a price changes a line that must exist, as an empty returning() gives found nothing:
    // { num: 3 } on a line priced 500 leaves it at 500. With a price the line is added or
    // overwritten.
    if (!num) await db.delete(billLine).where(line)
    else if (price === undefined)
      found((await db.update(billLine).set({ num }).where(line).returning())[0])
    else await putLine(db, caller, { skuId, postId: size.productId, num, price })
  }
}

/**
 * Writes a line or overwrites the one for the same user and sku, which relies on a unique key over
 * those two columns. createTime isn't among the overwritten fields, so a changed line keeps its
 * place in the order that pendingLines reads.
 */
const putLine = (
  db: Db,
  { userId }: Caller,
  line: Pick<typeof billLine.$inferInsert, 'skuId' | 'postId' | 'num' | 'price'>,
) =>
  db
    .insert(billLine)
    .values({ ...line, userId, createTime: now() })
    .onConflictDoUpdate({
      target: [billLine.userId, billLine.skuId],
      set: { num: line.num, price: line.price },
    })

/**
 * Takes off every colour and size of the post at once, where setBillLines with 0 takes off a
 * single size.
 */
export const dropFromBill = (db: Db, { userId }: Caller, postId: string) =>
  db.delete(billLine).where(and(eq(billLine.userId, userId), eq(billLine.postId, postId)))

/** The own posts, those of the bill apart; a page is full as long as there are more. */
export async function billableProducts(
  db: Db,
  caller: Caller,
  { limit = 10, offset = 1, after, text }: PageWish & { after?: string; text: string },
) {
  // The whole bill is needed, not just a page of it: its posts are both the first list of the
  // answer and what has to be kept out of the second.
  const billed = await pendingLines(db, caller)
  const taken = new Set(billed.map(({ seen }) => seen.post.id))
  // offset counts pages from 1. Without after, everything from the start is read and the last page
  // cut out: limit 10 and offset 3 give most 30 and the slice 20 to 30. With after, reading starts
  // behind that place, so most is 10 and the slice 0 to 10.
  const most = after ? limit : offset * limit
  const rows: { id: string; place: string }[] = []
  // Billed posts drop out after reading, so one read may not fill the page. If 4 of 10 posts are
  // billed, 6 remain and another 10 are read; the slice below cuts off what is too many.
  for (let last = after; rows.length < most;) {
    const page = await pageOfPosts(db, caller, caller.userId, { text, after: last, limit: most })
    rows.push(...page.filter(({ id }) => !taken.has(id)))
    // Taken from the unfiltered page: if all its posts were billed, the filtered rows would give
    // no new place and the same page would be read again.
    last = page.at(-1)?.place
    // A page that came back short was the last one. If the last was exactly full, the next read is
    // empty and ends the loop here.
    if (page.length < most) break
  }
  const shown = rows.slice(most - limit, most)
  const ids = shown.map(({ id }) => id)
  const posts = await postsFor(db, caller, ids)
  const others = shown.flatMap(({ id, place }): BillableProduct[] => {
    const row = posts.get(id)
    if (!row) return []
    const { post } = row
    // The first price line stands for the post; a post without one shows an empty price.
    const [price] = priceLines(post.prices, row)
    return [
      {
        productId: id,
        place,
        mainImage: coverOf(post),
        productName: post.name,
        productCode: post.code,
        price: price?.price ?? '',
      },
    ]
  })
  return { list1: billedProducts(billed), list2: others }
}

/**
 * One entry per post, in the order in which the posts first appear on the bill. The price shown is
 * that of the first line alone, while num and the total cover all lines: sizes at 500 and 700
 * cents show the price of the 500 one if it comes first.
 */
function billedProducts(billed: SoldPost[]): BilledProduct[] {
  const ids = [...new Set(billed.map(({ seen }) => seen.post.id))]
  return ids.map((productId) => {
    const sizes = billed.filter(({ seen }) => seen.post.id === productId)
    const { post } = sizes[0]!.seen
    return {
      productId,
      mainImage: coverOf(post),
      productName: post.name,
      productCode: post.code,
      price: yuan(sizes[0]!.price),
      num: sum(sizes, ({ num }) => num),
      goodsTotalPrice: yuan(goodsCents(sizes)),
    }
  })
}

/** The freight of the pending bill to the address of an earlier order. */
export async function freightOfBill(db: Db, caller: Caller, receivingId: string) {
  // The newest order wins if several went to this receiver. An empty receivingId matches none, and
  // then before is undefined and freightOf gets no province.
  const [before] = await db
    .select({ provinceId: shopOrder.provinceId })
    .from(shopOrder)
    .where(
      and(
        eq(shopOrder.receivingId, receivingId),
        eq(shopOrder.sellerId, caller.userId),
        // In the text, because only then the index of albums' orders serves.
        sql`${shopOrder.side} = 'album' and ${shopOrder.receivingId} <> ''`,
      ),
    )
    .orderBy(desc(shopOrder.createTime))
    .limit(1)
  const sold = await pendingLines(db, caller)
  return sold.length ? freightOf(db, caller.userId, sold, before?.provinceId) : 0
}

/** The goods of an earlier order, as far as they still exist, take the place of the pending bill. */
export async function billAgain(db: Db, caller: Caller, orderId: string) {
  // The order is read and checked before anything is deleted, so a refusal leaves the pending bill
  // as it was.
  const { order, items } = await gatheredOrder(db, orderId)
  if (order.side !== 'album' || order.sellerId !== caller.userId) refuse('订单不存在')
  const skus = await skusOfPosts(
    db,
    items.map(({ productId }) => productId),
  )
  // The old bill goes even if none of the order's goods exist any more; the new one is then empty.
  // Counts and prices are those of the order, not today's.
  await db.delete(billLine).where(eq(billLine.userId, caller.userId))
  for (const { skuId, productId: postId, num, price } of items)
    if (skus.some(({ id }) => id === skuId))
      await putLine(db, caller, { skuId, postId, num, price })
  // '-1' stands for a customer without an account, the same value that makeBill accepts as buyId,
  // so these fields can go straight into a new bill.
  return {
    buyId: order.buyerId || '-1',
    buyName: order.buyerName,
    receivingId: order.receivingId,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    receivingAddress: order.receivingAddress,
  }
}

export interface Bill {
  /**
   * The id of an account, or '-1' for a customer who has none; other ids that match no account are
   * refused.
   */
  buyId: string
  deliveryMethod: string
  receivingId: string
  receivingName: string
  receivingPhone: string
  receivingAddress: string
  /**
   * In cents. Left out, it counts as 0 and, unless freightFixed says otherwise, isn't fixed; a
   * written 0 is fixed.
   */
  freight?: number
  /**
   * A fixed freight stays when quantities or the province change later; one that isn't fixed is
   * worked out anew by changeQuantity and changeDelivery.
   */
  freightFixed?: boolean
  remark: string
  shipperName: string
  shipperPhone: string
  /** The seller has the money. */
  isPay: boolean
  /** The goods are gone. */
  isDeliver: boolean
  /**
   * These three reach the parcel only with isDeliver, and announceParcel also needs both the code
   * and the number.
   */
  logisticsCompany: string
  logisticsCode: string
  logisticsNumber: string
  /** The sum that the seller was shown. */
  total?: number
}

/** Codes of the region, where the address is one that this seller or buyer has; a typed one tells the province. */
async function regionOf(db: Db, people: string[], { receivingId, receivingAddress }: Bill) {
  // The text must match as well as the id: once the seller has edited a picked address, its stored
  // region may no longer be true, so the province is read from the text instead.
  const known = and(
    eq(address.id, receivingId),
    inArray(address.userId, people),
    eq(address.allAddress, receivingAddress),
  )
  const [row] = await db.select().from(address).where(known)
  return row
    ? { provinceId: row.province, cityId: row.city, regionId: row.region, street: row.address }
    : { provinceId: provinceAt(receivingAddress) }
}

/**
 * A sale that the seller writes down for a customer, who needs no account. The pending bill becomes
 * the order, so that a second tap finds nothing. What isn't there is sold all the same: it may have
 * left the shop long ago.
 */
export async function makeBill(db: Db, caller: Caller, bill: Bill): Promise<AlbumOrderMade> {
  if (!bill.receivingName.trim()) refuse('请选择客户')
  const sold = await pendingLines(db, caller, true)
  if (!sold.length) refuse('请选择商品')
  await db.delete(billLine).where(eq(billLine.userId, caller.userId))
  const freight = bill.freight ?? 0
  // Compares with the goods as they were just locked. Goods of 12000 and a freight of 800 need a
  // total of 12800. The refusal is thrown, so the transaction brings back the deleted lines.
  if (bill.total !== undefined && bill.total !== goodsCents(sold) + freight)
    refuse('订单金额已变化，请确认后重新提交')
  const ids = [caller.userId, bill.buyId]
  const people = await db.select().from(account).where(inArray(account.id, ids))
  // The query promises no order, so the rows are matched by id. For '-1' there is no row and buyer
  // stays undefined.
  const [seller, buyer] = ids.map((id) => people.find((row) => row.id === id))
  if (!buyer && bill.buyId !== '-1') refuse('客户不存在')
  if (buyer) checkHere(personOf(buyer))
  const { receivingId, receivingName, receivingPhone, receivingAddress } = bill
  const { shipperName, shipperPhone, deliveryMethod, remark } = bill
  const { logisticsCompany, logisticsCode, logisticsNumber } = bill
  // Only an order without a buyer's account gets a key. The empty string for the others adds no
  // field when it is spread into the order below.
  const shareKey = buyer ? '' : crypto.randomUUID()
  const label = { logisticsCompany, logisticsCode, logisticsNumber }
  const orderId = await makeSale(db, {
    sold,
    seller: seller!,
    freight,
    beyond: true,
    buyer: buyer ?? {
      id: '',
      name: receivingName,
      head: '',
    },
    order: {
      receivingId,
      receivingName,
      receivingPhone,
      receivingAddress,
      remark,
      shipperName,
      shipperPhone,
      deliveryMethod,
      offline: true,
      ...(shareKey && { shareKey }),
      ...(await regionOf(db, ids, bill)),
    },
    parcel: {
      freightFixed: bill.freightFixed ?? bill.freight !== undefined,
      ...(bill.isDeliver && {
        ...label,
        deliveryTime: now(),
      }),
    },
  })
  if (bill.isPay) await collectOffline(db, inOwnAlbum(caller), orderId)
  if (bill.isDeliver && logisticsCode && logisticsNumber)
    await announceParcel(db, label, receivingPhone)
  // Read after the payment was noted, so that the message and the recipient rest on the order as
  // it now stands.
  const order = await lockedOrder(db, orderId)
  const due = `${sumText(yuan(order.total))}${bill.isPay ? '，已付款' : '待付款'}`
  const [parcel] = await parcelsOf(db, orderId)
  if (bill.isDeliver) await noteRecipient(db, [parcel!.supplierId], order)
  await tellBuyer(db, order, parcel!, `${seller!.name}为您开了采购单，${due}`)
  return {
    type: orderWriters.seller,
    orderId,
    userName: buyer?.name ?? '未登录',
    userHead: buyer?.head ?? '',
    mainImage: coverOf(sold[0]!.seen.post),
    sellerId: bill.buyId,
    shareKey,
  }
}
