import { eq, sql, type SQL } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { callerOf, closeOrder, receive, ship } from '../../../tests/trading'
import type { Db } from '../../db/connection'

const { db, people, moveClock } = await testServer()
const { address, afterSale, orderItem, product, sku } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { now } = await import('../../clock')
const { newId } = await import('../../ids')
const { Refusal } = await import('../../refusal')
const { applyForRefund, approveRefund, postReturn, receiveReturn } = await import('./afterSale')
const { bookPayment } = await import('../wallet/payments')
const { balanceOf } = await import('../wallet/wallet')
const { applyForWithdrawal } = await import('../wallet/withdrawals')

const rich = { balance: 5000, payPassword: true, address: true }

interface Order {
  who: Person
  orderId: string
}

/** A supplier's goods in its own shop and in those of two partners; everybody buys everywhere. */
async function market() {
  const { supplier, one, two, buyer } = await people({
    supplier: { products: 1, stock: 40, address: true },
    one: { partnerOf: ['supplier'], goodsMoney: 600, ...rich },
    two: { partnerOf: ['supplier'], ...rich },
    buyer: { coupon: { of: 'supplier', amount: 20, from: 100 }, ...rich },
  })
  const { id: sourceProductId, skus } = supplier.products[0]!
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, sourceProductId))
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

test('whatever everybody does at once, no cent and no piece is lost or made', async () => {
  const { supplier, buyers, skus, listings } = await market()
  const [home] = await db.select().from(address).where(eq(address.userId, supplier.id))
  const returnTo = home!.id
  let seed = 7
  const random = (most: number) => (seed = (seed * 48271) % 2147483647) % most
  const any = <T>(list: readonly T[]) => list[random(list.length)]!
  const orders: Order[] = []
  const started: string[] = []

  async function buy() {
    const who = any(buyers)
    const list = [any(skus), any(skus)].map(({ id: skuId }) => ({ skuId, num: random(3) }))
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
    if (key) started.push(key)
    return reply
  }
  async function payMixed({ who, orderId }: Order) {
    const { data: loan } = await who.post('/api/shoppingMall/doGetLoan', { orderId })
    const { data: seen } = await who.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
    const distributorPrice = loan.surplusPrice || '0'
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
    if (started.length) await transaction(db, (tx) => bookPayment(tx, any(started.slice(-6))))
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
  /** A step of a case; what isn't possible as things stand is refused, and nothing else may happen. */
  const ofCase = (step: (tx: Db, order: Order) => Promise<unknown>) => async (order: Order) => {
    await transaction(db, (tx) => step(tx, order)).catch((error) => {
      if (!(error instanceof Refusal)) throw error
    })
  }
  const anyCase = async (tx: Db) =>
    (await tx.select({ id: afterSale.id }).from(afterSale)).at(-1 - random(4))?.id ?? ''
  const askBack = ofCase(async (tx, { who, orderId }) => {
    const items = await tx.select().from(orderItem).where(eq(orderItem.orderId, orderId))
    const wish = { orderId, itemId: any(items).id, kind: any(['refund', 'return'] as const) }
    await applyForRefund(tx, callerOf(who), { ...wish, reason: '其他原因' })
  })
  const grant = ofCase(async (tx) =>
    approveRefund(tx, callerOf(supplier), await anyCase(tx), returnTo),
  )
  const sendBack = ofCase(async (tx, { who }) =>
    postReturn(tx, callerOf(who), await anyCase(tx), { logisticsCode: 'sf', logisticsNumber: '1' }),
  )
  const takeBack = ofCase(async (tx) => receiveReturn(tx, callerOf(supplier), await anyCase(tx)))
  /** What was earned may be gone when it has to come back. */
  const withdraw = ofCase(async (tx) => {
    const { id: userId } = any([supplier, buyers[1]!])
    const payee = { openId: 'wx', wechatName: '' }
    await applyForWithdrawal(tx, { userId, cents: await balanceOf(tx, userId), ...payee })
  })
  type Act = (order: Order) => Promise<{ code: string } | void>
  const often = (times: number, ...acts: Act[]) => Array<Act[]>(times).fill(acts).flat()
  const acts: Act[] = [
    ...[buy, payMixed, useCoupon, reprice, close, cancel, withdraw],
    ...often(3, hearProvider, grant, sendBack, takeBack),
    ...often(5, pay, send, take, askBack),
  ]

  const somebody = async () => {
    for (let n = 0; n < 30; n++) {
      const reply = await any(acts)(any(orders.slice(-8)))
      expect(reply?.code).not.toBe('0000500')
    }
  }
  await Promise.all(Array.from({ length: 10 }, buy))
  for (let round = 0; round < 3; round++) {
    await Promise.all(Array.from({ length: 10 }, somebody))
    expect(await faultsInBooks(db)).toEqual([])
  }
  for (const order of orders) await send(order)
  await Promise.all(orders.flatMap((order) => [take(order), take(order)]))
  // Two servers close the unpaid orders.
  await Promise.all([moveClock(3601_000), moveClock(0)])

  expect(await faultsInBooks(db)).toEqual([])
  const ended = await total(sql`select count(*) n from shop_order where status = 'done'`)
  expect(ended).toBeGreaterThan(0)
  const refunded = await total(sql`select count(*) n from after_sale where state = 'refunded'`)
  expect(refunded).toBeGreaterThan(0)
  const sold = sql`select coalesce(sum(num), 0) n from order_item where not restocked`
  expect(await total(sql`select sum(stock) n from sku`)).toBe(160 - (await total(sold)))
}, 120_000)
