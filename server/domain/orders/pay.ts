import { and, eq, inArray, isNull, sql } from 'drizzle-orm'
import { staffEarnings } from '@contract/rules/company'
import { secondsLeftToPay, secondsToPay } from '@contract/rules/mallOrder'
import { allocate, paidForLines, splitGoodsPayment } from '@contract/rules/orderMoney'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { expertReward } from '@contract/rules/price'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Caller } from '../../context'
import { bare } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { account, orderItem, shop, shopOrder, staffMember, userCoupon } from '../../db/schema'
import { refuse } from '../../refusal'
import { notePayment } from '../people/customers'
import { noteBuyer } from '../people/follows'
import { noteSold } from '../products/shelf'
import { goodsMoneyFor, noGoodsMoney } from '../wallet/goodsMoney'
import { checkPayPassword } from '../wallet/payPassword'
import { comesBack, onPaid, refundPayment, startPayment } from '../wallet/payments'
import { hadBefore, payIn, totalOf, type Line, type Source } from '../wallet/shares'
import { storedValueFor } from '../wallet/storedValue'
import { freeBalanceOf } from '../wallet/wallet'
import { claim, orderOfLink } from './album/shared'
import { isBroughtBack } from './couriers'
import {
  checkOrder,
  expertOf,
  followParcels,
  isOpenTo,
  itemsOf,
  lockedOrder,
  notifyOf,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  saleOf,
  stepParcels,
  type Item,
  type Order,
  type Parcel,
} from './order'
import { timeToSend } from './timeToSend'

export interface PayWish {
  orderId: string
  remark: string
  payPassword: string
  /** The total that the buyer was shown; another one is refused. */
  total?: number
  /** Of the link by which somebody was sent the order of a customer without an account. */
  key?: string
}

async function payable(db: Db, caller: Caller, { orderId, remark, total, key }: PayWish) {
  const order = await (key === undefined
    ? orderOfBuyer(db, caller, orderId)
    : orderOfLink(db, caller, orderId, key))
  checkOrder(order, 'pay')
  // An album's order may be settled either way until it is paid.
  if (order.side === 'mall') {
    if (order.offline) refuse('该订单请与店主线下付款')
    if (secondsLeftToPay(+order.createTime, +now()) <= 0) refuse('已超过付款时间')
    if (!order.receivingId) refuse('请选择收货地址')
  }
  if (total !== undefined && total !== order.total) refuse('订单金额已变化，请确认后重新支付')
  // A later try may come from a screen that asks for none.
  if (remark) await db.update(shopOrder).set({ remark }).where(eq(shopOrder.id, orderId))
  return order
}

/** Answers the provider's order string. The order is paid when the provider says so. */
export async function payByProvider(
  db: Db,
  caller: Caller,
  wish: PayWish,
  provider: 'alipay' | 'wechat',
) {
  const { id, total, side, createTime } = await payable(db, caller, wish)
  if (!total) refuse('该订单无需在线支付，请选择余额')
  return startPayment(db, {
    provider,
    purpose: 'order',
    refId: id,
    cents: total,
    userId: caller.userId,
    ...(side === 'mall' && { until: new Date(+createTime + secondsToPay * 1000) }),
  })
}

onPaid('order', async (db, { id, refId, provider, cents, userId }) => {
  const order = await lockedOrder(db, refId)
  // Closed, paid in another way or re-priced meanwhile: the money goes back.
  if (!isOpenTo(order, 'pay') || order.total !== cents) {
    await refundPayment(db, id, cents)
    const [parcel] = await parcelsOf(db, refId)
    const what = parcel!.payTime ? '订单已付款，重复支付的' : '订单已变化，本次付款'
    const title = `${what}${sumText(yuan(cents))}${comesBack(provider)}`
    return notifyOf(db, order, await itemsOf(db, refId), parcel!, userId, title)
  }
  await settle(db, await claim(db, order, userId), provider, [
    { source: provider, sourceId: id, cents },
  ])
})

export async function payFromWallet(db: Db, caller: Caller, wish: PayWish) {
  await checkPayPassword(db, caller, wish.payPassword)
  await takeFromWallet(db, caller, wish)
}

/** For a caller that has checked the pay password already, before it wrote anything. */
export async function takeFromWallet(db: Db, caller: Caller, wish: PayWish) {
  const order = await payable(db, caller, wish)
  await settle(db, order, 'wallet', [{ source: 'wallet', cents: order.total }])
}

/** `told` is the split that the buyer was shown; another one is refused. */
export async function payFromGoodsMoney(
  db: Db,
  caller: Caller,
  wish: PayWish,
  told?: { fromWallet: number; fromGoodsMoney: number },
) {
  await checkPayPassword(db, caller, wish.payPassword)
  const order = await payable(db, caller, wish)
  const kept = await goodsMoneyFor(db, caller, order.id)
  if (!kept) return refuse(noGoodsMoney)
  const { supplierId, left } = kept
  const split = splitGoodsPayment(order.total, left, await freeBalanceOf(db, caller.userId))
  if (split.kind === 'short') return refuse('货款余额不足，请先充值')
  if (split.kind !== (told ? 'mixed' : 'enough')) return refuse('货款余额已变化，请重新确认支付')
  if (
    told &&
    (told.fromWallet !== split.fromWallet || told.fromGoodsMoney !== split.fromGoodsMoney)
  )
    refuse('支付金额已变化，请重新确认支付')
  await settle(db, order, 'goodsMoney', [
    { source: 'wallet', cents: split.fromWallet },
    { source: 'goodsMoney', sourceId: supplierId, cents: split.fromGoodsMoney },
  ])
}

/** First the money that the customer paid in, then the bonus; the wallet adds what is missing. */
export async function payFromStoredValue(
  db: Db,
  caller: Caller,
  wish: PayWish,
  toldFromWallet = 0,
) {
  await checkPayPassword(db, caller, wish.payPassword)
  const order = await payable(db, caller, wish)
  const kept = await storedValueFor(db, caller.userId, order.id)
  if (!kept) return refuse('该订单不支持储值支付，请选择其他支付方式')
  const split = splitGoodsPayment(order.total, kept.left, await freeBalanceOf(db, caller.userId))
  if (split.kind === 'short') return refuse('储值和余额不足，请选择其他支付方式')
  if (split.fromWallet !== toldFromWallet) refuse('储值余额已变化，请重新确认支付')
  const stored = Math.min(kept.stored, split.fromGoodsMoney)
  const sourceId = kept.shopId
  await settle(db, order, 'storedValue', [
    { source: 'storedValue', sourceId, cents: stored },
    { source: 'bonus', sourceId, cents: split.fromGoodsMoney - stored },
    { source: 'wallet', cents: split.fromWallet },
  ])
}

/** The seller has the money already, outside the app. */
export async function collectOffline(db: Db, caller: Caller, orderId: string) {
  const { order } = await orderOfSupplier(db, caller, orderId)
  checkOrder(order, 'collect')
  if (!order.offline && order.side === 'mall') refuse('该订单不是线下付款订单')
  await settle(db, order, '', [{ source: 'parties', cents: order.total }])
}

const writePaid = preparedSql(sql`
  update ${orderItem}
  set ${bare(orderItem.paid)} = line.paid, ${bare(orderItem.commission)} = line.commission
  from json_to_recordset(${given('lines')}::json) as line (id text, paid bigint, commission bigint)
  where ${orderItem.id} = line.id`)

/**
 * The order is paid: what was paid for each item, and who gets how much of it, is written now and
 * never worked out again.
 */
async function settle(db: Db, order: Order, paidBy: Order['paidBy'], sources: Source[]) {
  const step = paidBy ? 'pay' : 'collect'
  const parcels = (await parcelsOf(db, order.id)).filter(({ state }) =>
    isOpenTo(order, step, state),
  )
  const times = { payTime: now(), ...timeToSend({ ...order, offline: !paidBy }, parcels[0]!) }
  const isHandedOver = await haveLeft(db, parcels)
  await stepParcels(db, order, parcels, isHandedOver ? 'payAfterwards' : step, times)
  const items = await itemsOf(db, order.id)
  const terms = await staffTerms(db, items, parcels)
  const written: { id: string; paid: number; commission: number }[] = []
  const lines = parcels.flatMap((parcel): Line[] => {
    const contents = items.filter(({ parcelId }) => parcelId === parcel.id)
    const money = paidForLines(parcel, contents)
    written.push(...contents.map(({ id }, n) => ({ id, ...money[n]! })))
    const goods = contents.map((item, n) => lineOf(parcel, item, money[n]!))
    // The freight is for the courier: nobody earns on it.
    const freight = lineOf(parcel, undefined, { paid: parcel.freight, commission: 0 })
    return [...creditStaff(terms, goods), freight]
  })
  await writePaid(db, { lines: JSON.stringify(written) })
  const shared = await creditExperts(db, order, items, sources, lines)
  await payIn(db, { ofId: order.id, payerId: order.buyerId }, sources, shared)
  if (order.couponId)
    await db.update(userCoupon).set({ state: 'used' }).where(eq(userCoupon.orderId, order.id))
  await db.update(shopOrder).set({ paidBy, offline: !paidBy }).where(eq(shopOrder.id, order.id))
  await noteBuyer(db, order.sellerId, order.buyerId)
  await notePayment(db, { ...saleOf(order, parcels), paid: order.total })
  if (order.side === 'mall')
    await noteSold(
      db,
      items.flatMap((item) => [item.productId, item.sourceProductId]),
    )
  await followParcels(db, order)
  for (const parcel of parcels) {
    await tellReseller(db, order, items, parcel, written)
    await tellExperts(db, order, items, parcel, shared)
  }
  // A seller who has collected the money knows.
  if (!paidBy || isHandedOver) return
  for (const parcel of parcels)
    await notifyOf(db, order, items, parcel, parcel.supplierId, '买家已付款，请尽快发货')
}

/** Goods that were sent before they are paid, and that their courier hasn't brought back. */
async function haveLeft(db: Db, parcels: Parcel[]) {
  for (const parcel of parcels)
    if (parcel.deliveryTime && !(await isBroughtBack(db, parcel))) return true
  return false
}

/** A partner sees each sale, and what it brings. */
async function tellReseller(
  db: Db,
  order: Order,
  items: Item[],
  parcel: Parcel,
  money: { id: string; commission: number }[],
) {
  const { distributorId } = parcel
  if (distributorId === order.buyerId) return
  const sold = new Set(items.flatMap((item) => (item.parcelId === parcel.id ? [item.id] : [])))
  const earned = sum(money, ({ id, commission }) => (sold.has(id) ? commission : 0))
  const title = `您分销的商品已售出，佣金${sumText(yuan(earned))}`
  await notifyOf(db, order, items, parcel, distributorId, title)
}

/** An expert hears of what was bought by somebody they brought, and what that brings them. */
async function tellExperts(db: Db, order: Order, items: Item[], parcel: Parcel, lines: Line[]) {
  const inParcel = items.filter(({ parcelId }) => parcelId === parcel.id)
  for (const expertId of new Set(inParcel.map((item) => expertOf(order, item)))) {
    const brought = inParcel.filter((item) => expertOf(order, item) === expertId)
    const ids = new Set(brought.map(({ id }) => id))
    const parts = lines.flatMap((line) => (ids.has(line.itemId ?? '') ? line.parts : []))
    const earned = sum(parts, ({ role, cents }) => (role === 'expert' ? cents : 0))
    if (!earned) continue
    const title = `您带来的买家已付款，佣金${sumText(yuan(earned))}`
    await notifyOf(db, order, brought, parcel, expertId, title)
  }
}

/** The terms on which companies employ whoever sold these on the mall. */
async function staffTerms(db: Db, items: Item[], parcels: Parcel[]) {
  const staffIds = parcels
    .filter(({ side }) => side === 'mall')
    .flatMap((parcel) => [parcel.staffId, ...items.map((item) => item.staffId ?? '')])
    .filter(Boolean)
  return staffIds.length
    ? db.select().from(staffMember).where(inArray(staffMember.userId, staffIds))
    : []
}

/** Each of the staff earns on what was sold through the own shop. */
function creditStaff(terms: (typeof staffMember.$inferSelect)[], lines: Line[]): Line[] {
  const sellers = [...new Set(lines.map(({ staffId = '' }) => staffId))]
  return sellers.flatMap((id) => {
    const sold = lines.filter(({ staffId = '' }) => staffId === id)
    const own = terms.find((one) => one.userId === id && one.companyId === sold[0]!.supplierId)
    if (!own) return sold
    const earned = staffEarnings(
      own,
      sold.map(({ parts, pieces = 0 }) => ({ pieces, paid: sum(parts, ({ cents }) => cents) })),
    )
    return sold.map((line, n) => ({ ...line, staffEarnings: earned[n]! }))
  })
}

/**
 * An expert has a part only of money that comes in now, as large as it was when the order was made, and is
 * paid by whose front sold the item: a partner out of the commission.
 */
async function creditExperts(
  db: Db,
  order: Order,
  items: Item[],
  sources: Source[],
  lines: Line[],
): Promise<Line[]> {
  const broughtBy = new Map(items.map((item) => [item.id, expertOf(order, item)]))
  const ids = [...new Set(broughtBy.values())].filter(Boolean)
  const comesIn = totalOf(sources.filter((source) => !hadBefore(source)))
  if (!ids.length || !comesIn) return lines
  const experts = await db
    .select({ userId: account.id, shopId: shop.userId, percent: shop.expertPercent })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.jumpShopId))
    // Whoever has given up the account could never use the money.
    .where(and(inArray(account.id, ids), account.isExpert, isNull(account.removalTime)))
  const paidNow = allocate(
    comesIn,
    lines.map(({ parts }) => totalOf(parts)),
  )
  return lines.map((line, n) => {
    const { itemId = '', supplierId, distributorId, parts } = line
    const expert = experts.find(({ userId }) => userId === broughtBy.get(itemId))
    if (expert?.shopId !== (distributorId || supplierId)) return line
    const pays = distributorId ? 'partner' : 'supplier'
    const has = sum(parts, ({ role, cents }) => (role === pays ? cents : 0))
    const cents = expertReward(paidNow[n]!, order.expertPercent ?? expert.percent, has)
    const left = parts.map((part) =>
      part.role === pays ? { ...part, cents: part.cents - cents } : part,
    )
    return { ...line, parts: [{ userId: expert.userId, role: 'expert', cents }, ...left] }
  })
}

/** The partner's part first, the rest is the supplier's. */
function lineOf(
  { id: parcelId, supplierId, distributorId, staffId, side }: Parcel,
  item: Item | undefined,
  { paid, commission }: { paid: number; commission: number },
): Line {
  return {
    parcelId,
    itemId: item?.id ?? '',
    supplierId,
    staffId: item?.staffId ?? staffId,
    distributorId,
    side,
    pieces: item ? item.num * item.pieces : 0,
    parts: [
      {
        userId: distributorId,
        role: 'partner',
        cents: commission,
      },
      {
        userId: supplierId,
        role: 'supplier',
        cents: paid - commission,
      },
    ],
  }
}
