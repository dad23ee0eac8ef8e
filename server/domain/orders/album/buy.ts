import { and, eq, gt, inArray } from 'drizzle-orm'
import type { AlbumOrderMade } from '@contract/families/orderApi'
import type { AlbumOrderPreview } from '@contract/families/shopCarApi'
import { orderWriters, type albumPayments } from '@contract/rules/albumOrder'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { account, albumCartLine, sku } from '../../../db/schema'
import { seeds } from '../../../demo/seeds'
import { found, Refusal, refuse } from '../../../refusal'
import { addressOf, findAddress, usualAddress } from '../../addresses/addresses'
import { checkPayPassword } from '../../wallet/payPassword'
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
  oldOrderId?: string
}

/** The chosen lines of the cart; while they are ordered, another request waits for them. */
async function linesInCart(
  db: Db,
  caller: Caller,
  chosen: { productId: string; color: string }[],
  ordering: boolean,
) {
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
  const there = await (ordering ? lines.for('update', { of: albumCartLine }) : lines)
  // The colours as the cart shows them; one that is named twice is still bought once.
  const wanted = new Set(
    chosen.flatMap(({ productId, color }) =>
      there.filter((one) => one.line.postId === productId && one.color === color),
    ),
  )
  if (!wanted.size) refuse('购物车已更新，请刷新后重试')
  return Array.from(wanted, ({ line }) => line)
}

async function linesOfOrder(db: Db, caller: Caller, orderId: string): Promise<WantedPost[]> {
  const { order, items } = await gatheredOrder(db, orderId)
  if (order.buyerId !== caller.userId || order.side !== 'album') refuse('订单不存在')
  return items.map(({ productId: postId, skuId, num }) => ({ postId, skuId, num }))
}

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

const nothing = {
  receivingId: '',
  receivingName: '',
  receivingPhone: '',
  address: '',
  goodsNum: 0,
  goodsAmount: '0',
  freight: '0',
  orderTotalAmount: '0',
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
    const wanted = await wantedOf(db, caller, selection)
    const { sellerId, sold } = await offeredPosts(db, caller, wanted)
    const to = await receiverFor(db, caller, receivingId)
    const { name, head } = await personWith(db, sellerId)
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
    if (!(error instanceof Refusal)) throw error
    return { ...nothing, code: '1', msg: error.message, oldOrderId }
  }
}

interface Submission extends Selection {
  payment: keyof typeof albumPayments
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
  if (payment === 'wallet') await checkPayPassword(db, caller, payPassword)
  const wanted = await wantedOf(db, caller, wish, true)
  const { sellerId, beyond, sold } = await offeredPosts(db, caller, wanted)
  if (!wish.oldOrderId) {
    const ids = wanted.map(({ skuId }) => skuId)
    const ordered = and(eq(albumCartLine.userId, caller.userId), inArray(albumCartLine.skuId, ids))
    await db.delete(albumCartLine).where(ordered)
  }
  const to = await addressOf(db, caller.userId, wish.receivingId)
  const freight = await freightOf(db, sellerId, sold, to.province)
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
  if (payment === 'alipay')
    return { ...made, alipay: await payByProvider(db, caller, toPay, 'alipay') }
  if (payment === 'wechat')
    return { ...made, wxpay: await payByProvider(db, caller, toPay, 'wechat') }
  if (payment === 'wallet') await takeFromWallet(db, caller, toPay)
  return made
}

seeds('albumOrders', ['album', 'orders'], () => import('./demo'))
