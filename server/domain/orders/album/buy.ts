/*
 * Lets a buyer order from an album, either chosen colours of the cart or the goods of an earlier
 * order. Both sources are reduced by wantedOf to post, sku and count, which offeredPosts turns
 * into goods on offer from one seller. previewOrder works out the sums and reports a refusal as an
 * answer; submitOrder goes the same way with the cart lines locked, then makes the order and
 * starts its payment. putOrderInCart takes an earlier order back to the cart instead. submitOrder
 * needs a transaction, or the locks on the cart wouldn't last until its lines are deleted.
 */
import { and, eq, gt, inArray, sql } from 'drizzle-orm'
import type { AlbumOrderMade } from '@contract/families/orderApi'
import type { AlbumOrderPreview } from '@contract/families/shopCarApi'
import { orderWriters, type albumPayments } from '@contract/rules/albumOrder'
import { yuan } from '@contract/rules/money'
import type { Caller } from '../../../context'
import { now } from '../../../clock'
import { brought } from '../../../db/columns'
import type { Db } from '../../../db/connection'
import { account, albumCartLine, sku } from '../../../db/schema'
import { seeds } from '../../../demo/seeds'
import { found, Refusal, refuse } from '../../../refusal'
import { addressOf, findAddress, usualAddress } from '../../addresses/addresses'
import { postsFor } from '../../album/posts'
import { beyondStock, linesOfSize, skusOfPosts } from '../../album/spec'
import { checkPayPassword } from '../../wallet/payPassword'
import { freeBalanceOf } from '../../wallet/wallet'
import { lockedOrder, tellToSettle } from '../order'
import { gatheredOrder } from '../read'
import { payByProvider, takeFromWallet } from '../pay'
import { receiverOf } from '../prepare'
import { refuseHoarding } from '../stock'
import {
  soldByColour,
  freightOf,
  goodsCents,
  makeSale,
  offeredPosts,
  totalsOf,
  type WantedPost,
} from './sale'

/** Colours of posts as they lie in the buyer's cart, or the goods of an earlier order. */
interface Selection {
  list?: { productId: string; color: string }[]
  /**
   * If this is filled, list is ignored; an empty string counts as not given.
   */
  oldOrderId?: string
}

/** The chosen lines of the cart; while they are ordered, another request waits for them. */
async function linesInCart(
  db: Db,
  caller: Caller,
  chosen: { productId: string; color: string }[],
  ordering: boolean,
) {
  // Refused before the query, because without ids there is nothing to look up.
  if (!chosen.length) refuse('请选择要购买的商品')
  const ids = chosen.map(({ productId }) => productId)
  const lines = db
    .select({ line: albumCartLine, color: sku.color })
    .from(albumCartLine)
    .innerJoin(sku, eq(sku.id, albumCartLine.skuId))
    .where(
      and(
        eq(albumCartLine.userId, caller.userId),
        gt(albumCartLine.num, 0),
        inArray(albumCartLine.postId, ids),
      ),
    )
    .orderBy(albumCartLine.createTime, sku.colorPlace, sku.sizePlace)
  // Only the cart rows are locked, not the joined sku rows, so other buyers of the same goods
  // aren't held up by this.
  const there = await (ordering ? lines.for('update', { of: albumCartLine }) : lines)
  // The colours as the cart shows them; one that is named twice is still bought once.
  const wanted = new Set(
    chosen.flatMap(({ productId, color }) =>
      there.filter((one) => one.line.postId === productId && one.color === color),
    ),
  )
  // Something was chosen but none of it is in the cart: another request may have ordered it, or
  // the colour has a different name now. If only some of the choice is missing, the rest goes on.
  if (!wanted.size) refuse('购物车已更新，请刷新后重试')
  return Array.from(wanted, ({ line }) => line)
}

/**
 * Another person's order and one that isn't from an album get the same refusal, so the answer
 * doesn't tell which it was.
 */
async function purchase(db: Db, caller: Caller, orderId: string) {
  const bought = await gatheredOrder(db, orderId)
  const { buyerId, side } = bought.order
  return buyerId === caller.userId && side === 'album' ? bought : refuse('订单不存在')
}

/**
 * Takes over the counts but not the old prices; what the goods cost is left to offeredPosts.
 */
async function linesOfOrder(db: Db, caller: Caller, orderId: string): Promise<WantedPost[]> {
  const { items } = await purchase(db, caller, orderId)
  return items.map(({ productId: postId, skuId, num }) => ({ postId, skuId, num }))
}

/** Puts into the cart what can still be bought of an earlier order, and names the rest. */
export async function putOrderInCart(db: Db, caller: Caller, orderId: string) {
  const { order, items } = await purchase(db, caller, orderId)
  const ids = items.map(({ productId }) => productId)
  const [posts, skus] = [await postsFor(db, caller, ids), await skusOfPosts(db, ids)]
  // Asked once, as an order has a single seller.
  const beyond = await beyondStock(db, order.sellerId)
  const lacking: string[] = []
  const lines: (typeof albumCartLine.$inferInsert)[] = []
  for (const { productId: postId, skuId, num: wanted, name, color, size } of items) {
    const [seen, offered] = [posts.get(postId), skus.find(({ id }) => id === skuId)]
    // The post must be visible to the buyer, the sku must still exist and at least one line must
    // be left for its size.
    const isOpen = seen && offered && linesOfSize(seen, offered).length > 0
    const stock = isOpen ? Math.max(0, offered.stock) : 0
    // With 5 wanted and 3 in stock, 3 go into the cart and the rest is named as lacking. A seller
    // who sells beyond the stock gives all 5, but only while the size is open; otherwise the stock
    // counts as 0 and nothing is added.
    const num = isOpen && beyond ? wanted : Math.min(wanted, stock)
    if (num) lines.push({ userId: caller.userId, skuId, postId, num, createTime: now() })
    if (num < wanted)
      lacking.push(`${name} ${color} ${size} ${num ? `仅剩${num}件` : '已售完或下架'}`)
  }
  // Besides telling the buyer, this keeps an empty list from the insert, which Drizzle rejects.
  if (!lines.length) refuse('该订单的商品已售完或下架')
  // The larger count stays: 2 in the cart and 3 brought make 3, while 6 in the cart remain 6.
  // Adding them up would make the cart grow with each repeat.
  await db
    .insert(albumCartLine)
    .values(lines)
    .onConflictDoUpdate({
      target: [albumCartLine.userId, albumCartLine.skuId],
      // A repeat changes nothing.
      set: { num: sql`greatest(${albumCartLine.num}, ${brought(albumCartLine.num)})` },
    })
  return { lacking }
}

/**
 * Only the cart is locked when ordering is set; an earlier order is merely read, as ordering it
 * again doesn't change it.
 */
const wantedOf = (
  db: Db,
  caller: Caller,
  { list = [], oldOrderId }: Selection,
  ordering = false,
) => (oldOrderId ? linesOfOrder(db, caller, oldOrderId) : linesInCart(db, caller, list, ordering))

/** The address that was picked; the usual one before that, and once it is deleted. */
const receiverFor = async (db: Db, { userId }: Caller, receivingId = '') =>
  (await findAddress(db, userId, receivingId)) ?? usualAddress(db, userId)

const personWith = async (db: Db, id: string) =>
  found((await db.select().from(account).where(eq(account.id, id)))[0])

/**
 * The sums and the list of a preview that was refused, so that the answer has the same fields in
 * both cases.
 */
const nothing = {
  receivingId: '',
  receivingName: '',
  receivingPhone: '',
  address: '',
  goodsNum: 0,
  goodsAmount: '0',
  freight: '0',
  orderTotalAmount: '0',
  walletBalance: '',
  list: [],
}

/** The sums of an order that isn't made yet, or the reason why it can't be. */
export async function previewOrder(
  db: Db,
  caller: Caller,
  selection: Selection,
  receivingId?: string,
): Promise<AlbumOrderPreview> {
  const oldOrderId = selection.oldOrderId ?? ''
  try {
    // Nothing is locked or taken here, so the sums can change before the order is submitted;
    // submitOrder checks the total for that reason.
    const wanted = await wantedOf(db, caller, selection)
    const { sellerId, sold } = await offeredPosts(db, caller, wanted)
    const to = await receiverFor(db, caller, receivingId)
    const { name, head } = await personWith(db, sellerId)
    // A buyer without an address still gets a preview, with the freight worked out for no known
    // province.
    const freight = await freightOf(db, sellerId, sold, to?.province)
    return {
      code: '0',
      msg: '',
      oldOrderId,
      receivingId: to?.id ?? '',
      receivingName: to?.name ?? '',
      receivingPhone: to?.phone ?? '',
      address: to?.allAddress ?? '',
      ...totalsOf(sold, freight),
      walletBalance: yuan(await freeBalanceOf(db, caller.userId)),
      list: [
        {
          sellerId,
          sellerHead: head,
          sellerName: name,
          list: soldByColour(sold),
        },
      ],
    }
  } catch (error) {
    // Only a refusal is meant for the buyer's eyes. Other errors go on to the caller instead of
    // passing for a reason not to buy.
    if (!(error instanceof Refusal)) throw error
    return { ...nothing, code: '1', msg: error.message, oldOrderId }
  }
}

interface Submission extends Selection {
  payment: keyof typeof albumPayments
  /**
   * Looked at only if payment is 'wallet'.
   */
  payPassword: string
  receivingId: string
  remark: string
  /** The sum that the buyer was shown. */
  total?: number
}

/**
 * Makes the order and begins its payment. What was ordered leaves the cart in the same transaction, so
 * that a repeat finds nothing to order.
 */
export async function submitOrder(db: Db, caller: Caller, wish: Submission) {
  const { payment, payPassword, remark } = wish
  // Checked first, so that a wrong password neither locks the cart nor makes an order.
  if (payment === 'wallet') await checkPayPassword(db, caller, payPassword)
  const wanted = await wantedOf(db, caller, wish, true)
  const { sellerId, beyond, sold } = await offeredPosts(db, caller, wanted)
  // Deletes exactly the skus that were locked above, so other lines of the cart stay. Goods of an
  // earlier order didn't come from the cart, and the same goods lying there are left alone.
  if (!wish.oldOrderId) {
    const ids = wanted.map(({ skuId }) => skuId)
    const ordered = and(eq(albumCartLine.userId, caller.userId), inArray(albumCartLine.skuId, ids))
    await db.delete(albumCartLine).where(ordered)
  }
  // Unlike the preview, this doesn't fall back on the usual address: the order goes to the one
  // that was picked or isn't made.
  const to = await addressOf(db, caller.userId, wish.receivingId)
  const freight = await freightOf(db, sellerId, sold, to.province)
  // Both sides are in cents: goods of 9900 with a freight of 600 must have been shown as 10500.
  // The refusal undoes the removal from the cart along with the rest of the transaction.
  if (wish.total !== undefined && wish.total !== goodsCents(sold) + freight)
    refuse('订单金额已变化，请确认后重新提交')
  // Who pays at once keeps nothing from others; who sells beyond the stock has always more.
  if (!beyond && payment !== 'wallet')
    await refuseHoarding(
      db,
      caller.userId,
      sold.map((one) => one.sku),
    )
  const [buyer, seller] = [await personWith(db, caller.userId), await personWith(db, sellerId)]
  const orderId = await makeSale(db, {
    sold,
    buyer,
    seller,
    beyond,
    freight,
    order: {
      ...receiverOf(to),
      remark,
      byBuyer: true,
      offline: payment === 'parties',
    },
  })
  // Reads the order back after makeSale, so the message works with the stored row.
  await tellToSettle(db, await lockedOrder(db, orderId))
  const toPay = { orderId, remark: '', payPassword: '' }
  const made: AlbumOrderMade = {
    shareKey: '',
    type: orderWriters.buyer,
    orderId,
    userName: seller.name,
    userHead: seller.head,
    sellerId,
    mainImage: soldByColour(sold)[0]!.mainImage,
  }
  // The two providers only begin the payment here; what payByProvider returns goes to the buyer's
  // side with the order. The wallet is charged at once, and with 'parties' the order is returned
  // as it is, marked offline.
  if (payment === 'alipay')
    return { ...made, alipay: await payByProvider(db, caller, toPay, 'alipay') }
  if (payment === 'wechat')
    return { ...made, wxpay: await payByProvider(db, caller, toPay, 'wechat') }
  if (payment === 'wallet') await takeFromWallet(db, caller, toPay)
  return made
}

// The import sits inside a function, so the demo module is loaded only if that function is called.
seeds('albumOrders', ['album', 'orders'], () => import('./demo'))
