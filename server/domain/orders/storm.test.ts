/*
 * Ten shoppers at once throw 25 random acts each at a small market, and the totals are checked
 * afterwards. The market has one supplier, whose goods stand in three listings. Buying fills a
 * shared list of orders, and the other acts draw from its last eight, so that they meet on the
 * same rows. Keys of payments that began are shared too, for the provider's reports. The money is
 * summed once before the storm and once after it, and both sums must agree.
 */
import { eq, sql, type SQL } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { closeOrder, receive, ship } from '../../../tests/trading'

/**
 * The modules below are imported only once the server has been set up. As static imports they
 * would be evaluated before testServer has run.
 */
const { db, people, moveClock } = await testServer()
const { product, sku } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { now } = await import('../../clock')
const { newId } = await import('../../ids')
const { bookPayment } = await import('../wallet/payments')

const rich = { balance: 5000, payPassword: true, address: true }

interface Order {
  who: Person
  orderId: string
}

/** A supplier's goods in its own shop and in those of two partners; everybody buys everywhere. */
async function market() {
  const { supplier, one, two, buyer } = await people({
    supplier: { products: 1, stock: 40 },
    one: { partnerOf: ['supplier'], goodsMoney: 600, ...rich },
    two: { partnerOf: ['supplier'], ...rich },
    buyer: { coupon: { of: 'supplier', amount: 20, from: 100 }, ...rich },
  })
  const { id: sourceProductId, skus } = supplier.products[0]!
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, sourceProductId))
  // The partners' listings are plain product rows that point to the supplier's product and bring
  // no sku. An order through any of the three listings therefore draws on the same stock.
  const listed = [one, two].map(({ id: ownerId }) => {
    const sourceUserId = supplier.id
    return { id: newId(), ownerId, sourceProductId, sourceUserId, createTime: now() }
  })
  await db.insert(product).values(listed)
  const listings = [sourceProductId, ...listed.map(({ id }) => id)]
  return { supplier, buyers: [one, two, buyer], skus, listings }
}

const total = async (query: SQL) => {
  const { rows } = (await db.execute(query)) as unknown as { rows: { n: string }[] }
  return Number(rows[0]!.n)
}
/** What is in the wallets and on its way there, less what providers paid in. */
const money = () =>
  total(sql`select (select coalesce(sum(balance), 0) from wallet)
    + (select coalesce(sum(cents), 0) from money_on_way where state = 'held')
    - (select coalesce(sum(cents - refunded), 0) from payment where state = 'paid') n`)

test('whatever everybody does at once, no cent and no piece is lost or made', async () => {
  const { supplier, buyers, skus, listings } = await market()
  const before = await money()
  let seed = 7
  // The row of numbers is the same on each run, though the order of replies decides who draws
  // which. The first draw is 7 * 48271 = 337897, and 337897 % 3 = 1 picks `two` among the buyers.
  const random = (most: number) => (seed = (seed * 48271) % 2147483647) % most
  const any = <T>(list: readonly T[]) => list[random(list.length)]!
  const orders: Order[] = []
  const started: string[] = []

  async function buy() {
    const who = any(buyers)
    const list = [{ skuId: any(skus).id, num: 1 + random(2) }]
    const made = await who.postJson('/api/mallOrderApi/orderSubmit', {
      productId: any(listings),
      list,
    })
    if (made.data) orders.push({ who, orderId: made.data.orderId })
    return made
  }
  async function pay({ who, orderId }: Order) {
    const paymentMethod = any(['1', '2', '4', '8'] as const)
    const wish = { orderId, paymentMethod, payPassword: '123456', remark: '' }
    const reply = await who.post('/api/mallOrderApi/orderPayment', wish)
    const key = reply.data?.alipay ?? reply.data?.wxpay
    // A key stays in the list after it was booked, so a later draw can report the same payment
    // again, which must not add money twice.
    if (key) started.push(key)
    return reply
  }
  async function payMixed({ who, orderId }: Order) {
    const { data: loan } = await who.post('/api/shoppingMall/doGetLoan', { orderId })
    const { data: seen } = await who.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
    const distributorPrice = loan.surplusPrice || '0'
    // The wallet pays what the loan leaves: a total of 100.00 with a surplus of 30 gives 70.00.
    const balance = (Number(seen?.orderTotalAmount ?? 0) - Number(distributorPrice)).toFixed(2)
    const wish = { orderId, payPassword: '123456', remark: '', balance, distributorPrice }
    return who.post('/api/mallOrderApi/orderMixedPayment', wish)
  }
  async function useCoupon({ who, orderId }: Order) {
    const { data } = await who.get('/api/couponApi/doGetMyCouponByOrderId', { orderId })
    const couponId = data.list[0]?.id
    return couponId ? who.post('/api/mallOrderApi/applyCoupon', { orderId, couponId }) : undefined
  }
  const hearProvider = async () => {
    if (started.length) await transaction(db, (tx) => bookPayment(tx, any(started)))
  }
  const reprice = ({ orderId }: Order) => {
    const fields = { orderId, goodsPrice: String(random(300)), freight: String(random(9)) }
    return supplier.post('/api/mallOrderApi/modifyOrderAmount', fields)
  }
  const send = ({ orderId }: Order) => ship(supplier, orderId)
  const close = ({ orderId }: Order) => closeOrder(supplier, orderId)
  const cancel = ({ who, orderId }: Order) =>
    who.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' })
  const take = ({ who, orderId }: Order) => receive(who, orderId)
  // An act that stands here twice is drawn twice as often, so paying has 2 chances in 14 and
  // cancelling has 1.
  const acts: ((order: Order) => Promise<{ code: string } | void>)[] = [
    ...[buy, pay, pay, payMixed, hearProvider, hearProvider, useCoupon],
    ...[reprice, send, send, close, cancel, take, take],
  ]

  const somebody = async () => {
    await buy()
    for (let n = 0; n < 25; n++) {
      // Refusals are welcome here, since many acts come too late or too early; only the code
      // 0000500 fails the test. Acts that had nothing to do give no reply and pass.
      const reply = await any(acts)(any(orders.slice(-8)))
      expect(reply?.code).not.toBe('0000500')
    }
  }
  await Promise.all(Array.from({ length: 10 }, somebody))
  for (const order of orders) await send(order)
  // Each order is received twice at the same moment, so that a seller who were paid twice would
  // show in the sums.
  await Promise.all(orders.flatMap((order) => [take(order), take(order)]))
  // Two servers close the unpaid orders.
  await Promise.all([moveClock(3601_000), moveClock(0)])

  expect(await money()).toBe(before)
  // Without this the sums could agree merely because no order got to its end.
  const ended = await total(sql`select count(*) n from mall_order where status = '5'`)
  expect(ended).toBeGreaterThan(0)
  const wrongWallets = sql`select count(*) n from wallet w where balance <>
    (select sum(cents) from balance_record r where r.user_id = w.user_id)`
  expect(await total(wrongWallets)).toBe(0)
  const sold = sql`select coalesce(sum(num), 0) n from mall_item i
    join mall_package p on p.id = i.package_id where p.state in ('2', '3', '5')`
  // Four skus with 40 pieces each make 160, so 25 sold pieces must leave 135.
  expect(await total(sql`select sum(stock) n from sku`)).toBe(160 - (await total(sold)))
}, 60_000)
