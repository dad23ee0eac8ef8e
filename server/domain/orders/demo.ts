/*
 * Fills a demo world with orders, carts and coupons by calling the same functions that serve real
 * requests, with the clock set back to the day of each step. `seed` goes through the tables one
 * entry after another; `play` takes an order from its making over payment and shipping to receipt,
 * and stops where its `until` says. `wanted` picks goods with enough stock for orders and carts
 * alike. The position of an entry in its table varies the goods, the provider and the courier, so
 * the result doesn't depend on chance.
 */
import { and, eq, inArray } from 'drizzle-orm'
import type { AfterSaleKind } from '@contract/rules/afterSale'
import { at } from '../../clock'
import type { Db } from '../../db/connection'
import { courierTrace, product, sku } from '../../db/schema'
import { callerFor, type DemoStep, type DemoWorld } from '../../demo/world'
import { arePaymentsPlayed } from '../../providers/paymentWays'
import { giveCoupon } from '../marketing/gifts'
import { bookPayment } from '../wallet/payments'
import { addToCart } from './cart'
import { askForAddress } from './addressChanges'
import { applyForRefund } from './afterSale'
import { traceSince } from './playedCouriers'
import { cancelOrder, closeBySeller } from './end'
import { makeOrder } from './make'
import { itemsOf, parcelsOf } from './order'
import { payByProvider } from './pay'
import { changeAmounts } from './prepare'
import { confirmReceipt, shipParcels } from './ship'

interface DemoOrder {
  /**
   * Buyer and shop are names that `world.idOf` and `callerFor` look up, so they have to match
   * people of the demo world.
   */
  buyer: string
  shop: string
  /** Days ago. */
  days: number
  /** The number of products, and of pieces of each. */
  products: [count: number, pieces: number]
  /**
   * The last step that is played. Apart from 'cancelled', which ends before payment, and 'closed',
   * which ends before shipping, each one includes those before it.
   */
  until: 'made' | 'cancelled' | 'paid' | 'closed' | 'shipped' | 'received'
  remark?: string
  /** In yuan. */
  newPrice?: number
  /** Asks for another address. */
  moves?: boolean
  /** Wants the money for the first product back. */
  asksBack?: { kind: AfterSaleKind; reason: string; explanation: string }
}

const lowerStore = '云裳服饰杭州武林店'
const orders: DemoOrder[] = [
  { buyer: '苏苏爱逛街', shop: '林夕女装', days: 24, products: [5, 1], until: 'received' },
  { buyer: '苏苏爱逛街', shop: '拾光饰品', days: 16, products: [2, 2], until: 'received' },
  { buyer: '顾先生', shop: '老周皮具', days: 11, products: [1, 1], until: 'closed' },
  { buyer: '苏苏爱逛街', shop: '步步鞋仓', days: 9, products: [1, 1], until: 'cancelled' },
  {
    buyer: '苏苏爱逛街',
    shop: '小满优选',
    days: 6,
    products: [2, 1],
    until: 'received',
    asksBack: {
      kind: 'return',
      reason: '部分货品选错',
      explanation: '尺码拍小了，吊牌还在',
    },
  },
  { buyer: '顾先生', shop: '林夕女装', days: 3, products: [1, 12], until: 'shipped' },
  { buyer: '苏苏爱逛街', shop: '林夕女装', days: 2, products: [2, 1], until: 'shipped' },
  { buyer: '林夕女装', shop: '拾光饰品', days: 5, products: [2, 1], until: 'received' },
  { buyer: '林夕女装', shop: '老周皮具', days: 1.8, products: [1, 1], until: 'shipped' },
  { buyer: '顾先生', shop: '小满优选', days: 1.6, products: [1, 1], until: 'shipped' },
  { buyer: '苏苏爱逛街', shop: '小满优选', days: 1.5, products: [1, 1], until: 'paid' },
  { buyer: '小满优选', shop: '小满优选', days: 1.4, products: [1, 3], until: 'paid' },
  {
    buyer: '苏苏爱逛街',
    shop: '林夕女装',
    days: 0.6,
    products: [4, 1],
    until: 'paid',
    remark: '麻烦周五前寄出，送人的，请帮忙剪掉吊牌，谢谢～',
    moves: true,
  },
  {
    buyer: '苏苏爱逛街',
    shop: '青禾童装',
    days: 0.3,
    products: [1, 2],
    until: 'paid',
    asksBack: {
      kind: 'refund',
      reason: '拍错/不收藏',
      explanation: '',
    },
  },
  { buyer: '顾先生', shop: '林夕女装', days: 0.02, products: [1, 2], until: 'made', newPrice: 238 },
  { buyer: '苏苏爱逛街', shop: '林夕女装', days: 0.01, products: [3, 1], until: 'made' },
  { buyer: '顾先生', shop: lowerStore, days: 8, products: [1, 2], until: 'received' },
  { buyer: '苏苏爱逛街', shop: lowerStore, days: 2.5, products: [2, 1], until: 'shipped' },
  { buyer: '顾先生', shop: lowerStore, days: 0.2, products: [1, 1], until: 'paid' },
]

/**
 * `start` is only the beginning of a tracking number; `play` appends the rest and takes `start`
 * out of the label.
 */
const couriers = [
  { logisticsCode: 'zhongtong', logisticsCompany: '中通快递', start: '7563' },
  { logisticsCode: 'shunfeng', logisticsCompany: '顺丰速运', start: 'SF13' },
]

/** Products on the shelf of a shop, its own or a supplier's, of which there is enough. */
async function wanted(
  db: Db,
  world: DemoWorld,
  { shop, products: [count, num] }: Pick<DemoOrder, 'shop' | 'products'>,
  nth: number,
) {
  const listed = await db
    .select({ id: product.id, source: product.sourceProductId })
    .from(product)
    .where(
      and(
        eq(product.ownerId, world.idOf(shop)),
        eq(product.spaceId, ''),
        inArray(product.state, ['1', '2']),
      ),
    )
    .orderBy(product.id)
  // A lower store is the supplier of the goods that it has from its company.
  const variants = await db
    .select({ productId: sku.productId, id: sku.id, stock: sku.stock })
    .from(sku)
    .innerJoin(product, eq(product.id, sku.productId))
    .where(eq(product.ownerId, world.idOf(shop)))
    .orderBy(sku.id)
  // A product with a source takes its variants from the source's entry in the world; one that the
  // world doesn't list takes them from the database. The first variant with more than five pieces
  // to spare is used, so 12 pieces need a stock of at least 18. Hidden products, and those without
  // such a variant, drop out.
  const lines = listed.flatMap(({ id, source }) => {
    const one = world.products.find((products) => products.id === (source || id))
    const skus = one?.skus ?? variants.filter(({ productId }) => productId === id)
    const variant = skus.find(({ stock }) => stock > num + 5)
    return variant && !one?.hidden ? [{ productId: id, skuId: variant.id, num }] : []
  })
  const start = (nth * 3) % Math.max(1, lines.length - count)
  return lines.slice(start, start + count)
}

/**
 * The steps depend on each other: each needs the state that the one before left behind. A shop
 * without suitable goods gets no order.
 */
async function play(db: Db, world: DemoWorld, one: DemoOrder, nth: number) {
  const { until, days, remark = '', newPrice, moves, asksBack } = one
  // The moment `later` days after the order was made, but no later than halfway to now. An order
  // of 6 days ago is shipped 5.6 days ago, and received 3 days ago rather than 2, so no step falls
  // into the future.
  const after = (later: number) => world.daysAgo(days - Math.min(later, days / 2))
  const buyer = await callerFor(db, world, one.buyer)
  const lines = await wanted(db, world, one, nth)
  if (!lines.length) return
  const orderId = await at(after(0), () => makeOrder(db, buyer, lines))
  // Callers that act for the suppliers, one for each parcel. Only the two ids are replaced; the
  // other fields stay those of the buyer.
  const suppliers = (await parcelsOf(db, orderId)).map(({ supplierId }) => ({
    ...buyer,
    userId: supplierId,
    shopId: supplierId,
  }))
  // Stands before the early return, since the order with a new price stays unpaid. 238 yuan are
  // passed as 23800 cents.
  if (newPrice) await changeAmounts(db, suppliers[0]!, orderId, { goodsPrice: newPrice * 100 })
  if (until === 'cancelled')
    await at(after(0.01), () => cancelOrder(db, buyer, orderId, '我不想买了'))
  if (until === 'made' || until === 'cancelled') return

  // Starting and booking the payment share one moment, about a minute and a half after the order
  // was made. Odd entries pay by one provider and even ones by the other.
  await at(after(0.001), async () => {
    const wish = { orderId, remark, payPassword: '' }
    await bookPayment(db, await payByProvider(db, buyer, wish, nth % 2 ? 'wechat' : 'alipay'))
  })
  if (moves)
    await askForAddress(db, buyer, orderId, {
      provinceId: '310000',
      cityId: '310100',
      regionId: '310101',
      address: '南京东路299号宏伊国际广场19楼前台',
    })
  const sent = after(0.4)
  if (until === 'closed')
    for (const supplier of suppliers)
      await at(sent, () => closeBySeller(db, supplier, orderId, '暂无库存'))
  if (until === 'shipped' || until === 'received')
    for (const [n, supplier] of suppliers.entries()) {
      // Goes on by one with each parcel, so two parcels of one order travel with different
      // couriers.
      const { start, ...courier } = couriers[(nth + n) % couriers.length]!
      // The end of the order id tells orders apart, and `n` the parcels within one.
      const logisticsNumber = `${start}${orderId.slice(-8)}${n}`
      const label = { ...courier, logisticsNumber }
      await at(sent, () => shipParcels(db, supplier, orderId, undefined, label))
      const { logisticsCode: code } = courier
      // The trace starts at the time of shipping and not now, so that it agrees with the age of
      // the order.
      await db.insert(courierTrace).values({ code, number: logisticsNumber, ...traceSince(sent) })
    }
  if (until === 'received') await at(after(4), () => confirmReceipt(db, buyer, orderId))
  if (asksBack) {
    // Asked for 0.1 days ago, which lies after the last step of both orders that do so: one was
    // paid almost 0.3 days ago, the other received 3 days ago.
    const [item] = await itemsOf(db, orderId)
    const wish = { orderId, itemId: item!.id, ...asksBack }
    await at(world.daysAgo(0.1), () => applyForRefund(db, buyer, wish))
  }
}

/** Amounts in yuan; `days` are left. */
const coupons = [
  ['苏苏爱逛街', '林夕女装', 20, 200, 12],
  ['苏苏爱逛街', '林夕女装', 50, 500, 30],
  ['苏苏爱逛街', '拾光饰品', 5, 0, 7],
  ['苏苏爱逛街', '步步鞋仓', 30, 299, -2],
  ['林夕女装', '老周皮具', 20, 300, 15],
  ['小满优选', '林夕女装', 10, 199, 9],
] as const

/**
 * The number is that of different products; `seed` puts one piece of each into the cart.
 */
const carts = [
  ['苏苏爱逛街', '林夕女装', 2],
  ['苏苏爱逛街', '步步鞋仓', 1],
  ['林夕女装', '老周皮具', 1],
  ['顾先生', '潮男研究所', 2],
] as const

/** Orders in every state, made the way the app makes them, so that stock and money agree. */
export const seed: DemoStep = async (db, world) => {
  // They are paid through the stand-in for the providers.
  if (!arePaymentsPlayed()) return
  // One after another, as each order takes from the stock that the next one finds.
  for (const [nth, one] of orders.entries()) await play(db, world, one, nth)
  for (const [nth, [buyer, shop, count]] of carts.entries()) {
    const lines = await wanted(db, world, { shop, products: [count, 1] }, nth + 1)
    if (lines.length) await addToCart(db, await callerFor(db, world, buyer), lines)
  }
  // Negative days to `daysAgo` lie ahead: 12 days left become `daysAgo(-12)`. The coupon with -2
  // ended two days ago and shows what an expired one looks like.
  for (const [holder, shop, amount, least, days] of coupons)
    await giveCoupon(db, world.idOf(holder), {
      shopId: world.idOf(shop),
      amount: amount * 100,
      minCondition: least * 100,
      startTime: world.daysAgo(20),
      endTime: world.daysAgo(-days),
    })
}
