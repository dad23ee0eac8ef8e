/*
 * Orders are left unpaid or unsent while the clock is moved, and their status, notices and stock
 * are checked on both sides of each time limit. Calls that move the clock add up within a test, so
 * the waits must be read as a running sum. Buyers' orders close by themselves, while bills and
 * suspended orders stay. The later tests are about people who order all the goods again and again
 * without paying, and about those who must not be taken for them.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { and, eq, like, sql } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billed,
  billFor,
  buy,
  orderFromAlbum,
  ordered,
  payFromWallet,
} from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { now } = await import('../../clock')
const { notice, orderItem, orderParcel, shop, shopOrder, sku } = await import('../../db/schema')
const { leavings } = await import('../accounts/leaving')

const day = 24 * 3600_000
const rich = { canSpend: 1000 }
// Whatever a test did to orders, payments and stock, the books must still be in order after it.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const fromAlbum = async (...wish: Parameters<typeof orderFromAlbum>) =>
  (await orderFromAlbum(...wish)).data.orderId
/**
 * A checkout that was merely opened closes without a word to anybody. The saved remark makes it an
 * order that both sides hear of.
 */
async function onMall(buyer: Person, seller: Person) {
  const orderId = await ordered(buyer, seller, 2)
  await buyer.post('/api/mallOrderApi/updateOrderRemark', { orderId, remark: '' })
  return orderId
}

const statusOf = async (orderId: string) =>
  (await db.select().from(shopOrder).where(eq(shopOrder.id, orderId)))[0]!.status
const step = (who: Person, name: 'pendingOrders' | 'recoveryOrders' | 'closeMyOrder', id: string) =>
  who.post(`/api/orderApi/${name}`, { orderId: id })

test('who ordered before it was noted who writes an order has a week from the update on, and bills stay', async () => {
  const { seller, buyer, fan } = await people({
    seller: { posts: 1, stock: 50 },
    buyer: rich,
    fan: rich,
  })
  const bought = [
    await fromAlbum(buyer, seller),
    await fromAlbum(buyer, seller, { paymentMethod: '2' }),
  ]
  // Whoever has sent something there can choose that address for a bill.
  const sent = await fromAlbum(fan, seller, { paymentMethod: '4' })
  // The parcel is marked as sent straight in the database, which is enough for the fan's address
  // to be offered for a bill.
  await db.update(orderParcel).set({ deliveryTime: now() }).where(eq(orderParcel.orderId, sent))
  const [order] = await db.select().from(shopOrder).where(eq(shopOrder.id, sent))
  const { receivingId, receivingName, receivingPhone, receivingAddress } = order!
  const known = { receivingId, receivingName, receivingAddress, buyId: fan.id }
  const bills = [
    await billFor(buyer, seller),
    (await billed(seller, receivingPhone, known)).orderId,
    (await billed(seller, receivingPhone, { ...known, freight: '5' })).orderId,
  ]
  // As they stood when the update came, long after.
  const longAgo = new Date(+now() - 90 * day)
  // There is no condition, so buyers' orders and bills alike now look as if nobody had noted who
  // wrote them, with a last change 90 days back.
  await db.update(shopOrder).set({ byBuyer: false, changeTime: longAgo })
  const [file] = readdirSync('server/db/migrations').filter((name) => /whose_orders/.test(name))
  const update = readFileSync(`server/db/migrations/${file}`, 'utf8')
  // Where no order tells since when it is noted, each may be a bill.
  await db.execute(sql.raw(update))
  // The first run finds no order with the note, so it has nothing to tell the old ones from and
  // marks none.
  expect(await db.$count(shopOrder, eq(shopOrder.byBuyer, true))).toBe(0)
  // This order is written with the note. It gives the second run the moment from which a missing
  // note means something.
  await fromAlbum(buyer, seller)
  await db.execute(sql.raw(update))
  const states = (orderIds: string[]) => Promise.all(orderIds.map(statusOf))
  // The week counts from the update and not from the change 90 days ago, or both orders would be
  // closed at once. They stand at 6.9 days and are closed at 7.1.
  await moveClock(6.9 * day)
  expect(await states(bought)).toEqual(['unpaid', 'unpaid'])
  await moveClock(0.2 * day)
  expect(await states(bought)).toEqual(['closed', 'closed'])
  await moveClock(30 * day)
  expect(await states(bills)).toEqual(['unpaid', 'unpaid', 'unpaid'])
})

test('what a buyer ordered and nobody settled for a week closes by itself, and both hear of it', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, posts: 1, stock: 20, shop: { offline: true } },
    buyer: rich,
  })
  const forgotten = [
    await onMall(buyer, seller),
    await fromAlbum(buyer, seller),
    // The cashier was left: the seller can still collect it.
    await fromAlbum(buyer, seller, { paymentMethod: '2' }),
  ]
  const onlyLookedAt = await ordered(buyer, seller, 2)
  const bill = await billFor(buyer, seller)
  const suspended = await fromAlbum(buyer, seller)
  await step(seller, 'pendingOrders', suspended)
  const touched = [await onMall(buyer, seller), await fromAlbum(buyer, seller)]
  const states = (orderIds: string[]) => Promise.all(orderIds.map(statusOf))

  // On day 5 one order gets a new price and the other is suspended and taken up again. Either
  // starts the week anew, so on day 7.1 they have waited 2.1 days and stay open.
  await moveClock(5 * day)
  const [first, second] = touched as [string, string]
  const price = { goodsPrice: '50', freight: '0' }
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId: first, ...price })
  await step(seller, 'pendingOrders', second)
  await step(seller, 'recoveryOrders', second)
  await moveClock(1.9 * day)
  expect(await states(forgotten)).toEqual(['unpaid', 'unpaid', 'unpaid'])
  // Two processes look at once.
  await Promise.all([moveClock(0.2 * day), moveClock(0)])
  expect(await states(forgotten)).toEqual(['closed', 'closed', 'closed'])
  expect(await states(touched)).toEqual(['unpaid', 'unpaid'])
  for (const orderId of forgotten) {
    const about = and(eq(notice.orderId, orderId), like(notice.title, '%自动关闭'))
    const told = await db.select().from(notice).where(about)
    // Exactly one notice for each side is allowed, though two processes closed the orders at once.
    // Both lists are sorted because the rows come in no fixed order.
    const one = told.map(({ userId, title }) => `${userId} ${title}`).toSorted()
    const both = [seller.id, buyer.id].toSorted()
    expect(one).toEqual(both.map((id) => `${id} 订单7天未付款，已自动关闭`))
    const items = await db.select().from(orderItem).where(eq(orderItem.orderId, orderId))
    // The goods went back into stock as the order closed.
    expect(items.map(({ restocked }) => restocked)).toEqual([true])
  }
  // It closes as well, but as nobody was told that it existed, nobody is told of its end.
  expect(await statusOf(onlyLookedAt)).toBe('closed')
  expect(await db.$count(notice, eq(notice.orderId, onlyLookedAt))).toBe(0)
  await moveClock(30 * day)
  expect(await states(touched)).toEqual(['closed', 'closed'])
  expect(await states([bill, suspended])).toEqual(['unpaid', 'suspended'])
})

test('what was paid outside the app and never sent ends alone, or by its buyer, and both read the sum', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, posts: 1, stock: 20, shop: { offline: true } },
    buyer: rich,
  })
  const collect = async (side: 'mallOrderApi' | 'orderApi', orderId: string) => {
    await seller.post(`/api/${side}/confirmCollectionOrder`, { orderId })
    expect(await statusOf(orderId)).toBe('paid')
    return orderId
  }
  // The six orders are made one after the other, and all are paid by the time the clock first
  // moves. Each order on the mall holds 2 pieces of the same product, which the stock further down
  // relies on.
  const [mall, album, touched, calledOff, closed, bill] = [
    await collect('mallOrderApi', await onMall(buyer, seller)),
    await collect('orderApi', await fromAlbum(buyer, seller)),
    await collect('mallOrderApi', await onMall(buyer, seller)),
    await collect('mallOrderApi', await onMall(buyer, seller)),
    await collect('orderApi', await fromAlbum(buyer, seller)),
    await collect('orderApi', await billFor(buyer, seller)),
  ]
  const toldOf = async (orderId: string) => {
    const told = await db.select().from(notice).where(eq(notice.orderId, orderId))
    const last = [seller, buyer].map(({ id }) => told.findLast(({ userId }) => userId === id))
    return last.map((row) => row?.title)
  }
  // The wish is still open when the buyer cancels the order. The cancelling has to end it too,
  // which its state shows below.
  const { id: afterSaleId } = await askForMoney(buyer, calledOff)
  await buyer.post('/api/mallOrderApi/cancelOrder', { orderId: calledOff, reason: '卖家缺货' })
  await step(buyer, 'closeMyOrder', closed)
  for (const [orderId, paid] of [
    [calledOff, '318'],
    [closed, '398'],
  ] as const) {
    expect(await statusOf(orderId)).toBe('closed')
    const words = `买家已取消订单，线下已付的￥${paid}.00请双方自行结清`
    expect(await toldOf(orderId)).toEqual([words, words])
  }
  // A bill was written by the seller, so its buyer can't close it once it is noted as paid.
  expect(await step(buyer, 'closeMyOrder', bill)).toMatchObject({ msg: '订单已付款，等待发货' })
  // No screen of an album would ever show such a wish, and it would hold both.
  await expect(askForMoney(buyer, bill)).rejects.toThrow('该商品暂不能申请售后')
  const wish = await buyer.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })
  expect(wish.data.state).toBe('6')

  // These orders have 30 days, with reminders 12 and 3 days before the end. On day 23.1 the one of
  // day 18 has gone out and the one of day 27 hasn't.
  await moveClock(23.1 * day)
  for (const orderId of [mall, album])
    expect(await toldOf(orderId)).toEqual(Array(2).fill(expect.stringMatching(/^订单未发货，将于/)))
  // Both still talk about this one.
  const { id: wishId } = await askForMoney(buyer, touched)
  const answer = { afterSaleId: wishId, type: '2', examineRemark: '定制已完成，后天发货' } as const
  // The seller refuses, and as the money isn't held by the app, talking about the order starts its
  // 30 days anew. From day 23.1 they now run to day 53.1.
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', answer)
  // This makes day 29.9, just before the end for the two untouched orders, and the next step makes
  // day 30.2.
  await moveClock(6.8 * day)
  expect([await statusOf(mall), await statusOf(album)]).toEqual(['paid', 'paid'])
  await moveClock(0.3 * day)
  expect([await statusOf(mall), await statusOf(album)]).toEqual(['closed', 'closed'])
  const ended = '订单超时未发货，已自动关闭，线下已付的￥318.00请双方自行结清'
  expect(await toldOf(mall)).toEqual([ended, ended])
  // On day 50.2 the touched order still has three days left. The bill has no clock at all, as its
  // seller noted the payment.
  await moveClock(20 * day)
  expect([await statusOf(touched), await statusOf(bill)]).toEqual(['paid', 'paid'])
  const left = await db.select().from(sku).where(eq(sku.productId, seller.products[0]!.id))
  // Of the three mall orders only the touched one still holds its 2 pieces; the other two gave
  // theirs back. The sort compares numbers, since the default one compares text.
  expect(left.map(({ stock }) => stock).toSorted((a, b) => a - b)).toEqual([18, 20, 20, 20])
  await moveClock(7.1 * day)
  expect([await statusOf(touched), await statusOf(bill)]).toEqual(['closed', 'paid'])
  // What a seller has noted on a bill holds nobody else.
  const tie = leavings.get('orders')!.tie!
  // The bill is the last of the six that is still open, and it keeps its seller from leaving but
  // not its buyer.
  expect([await tie(db, buyer.id), await tie(db, seller.id)]).toEqual([
    '',
    expect.stringContaining('订单'),
  ])
})

test('who wants again what the own open order holds is led back to that order, days later too', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, shop: { offline: true } },
    buyer: rich,
  })
  const orderId = await ordered(buyer, seller, 5)
  // The order holds all five pieces, so a new one would find nothing left. The same id must come
  // back instead of a refusal.
  await moveClock(3 * day)
  expect(await ordered(buyer, seller, 5)).toBe(orderId)
})

const fromMall = async (buyer: Person, seller: Person) => {
  const { msg, data } = await buy(buyer, seller, 5)
  // The order's id is read only when this is called. A refused purchase can so still hand back its
  // message.
  const cancel = () =>
    buyer.post('/api/mallOrderApi/cancelOrder', { orderId: data!.orderId, reason: '' })
  return { msg, cancel }
}
const fromPosts = async (buyer: Person, seller: Person) => {
  const { msg, data } = await orderFromAlbum(buyer, seller, { num: 5 })
  return { msg, cancel: () => step(buyer, 'closeMyOrder', data.orderId) }
}
/** Takes all that there is, and lets it go again, three times in a day. */
async function hoard(all: typeof fromMall, hoarder: Person, seller: Person) {
  // The order is let go before the hour passes, so the goods are free again for the next round and
  // only the habit is left to be judged.
  for (let times = 0; times < 3; times++) {
    await (await all(hoarder, seller)).cancel()
    await moveClock(3600_000)
  }
}

test.for([
  { from: 'a mall that is paid outside the app', all: fromMall },
  { from: 'an album', all: fromPosts },
])('nobody keeps the goods of $from from others by orders that are never paid', async ({ all }) => {
  const { seller, hoarder, buyer } = await people({
    seller: {
      products: 1,
      posts: 1,
      shop: { offline: true },
    },
    hoarder: rich,
    buyer: rich,
  })
  await hoard(all, hoarder, seller)
  expect((await all(hoarder, seller)).msg).toContain('多次下单未付款')
  // Another buyer gets all five pieces in the same moment, so the refused attempt held nothing
  // back.
  expect((await all(buyer, seller)).msg).toBe('操作成功')
})

test('who pays at once is welcome, and so is everybody where more is sold than there is', async () => {
  const { seller, hoarder } = await people({ seller: { posts: 1 }, hoarder: rich })
  await hoard(fromPosts, hoarder, seller)
  expect((await orderFromAlbum(hoarder, seller, { paymentMethod: '4' })).msg).toBe('操作成功')
  // Where a shop sells beyond its stock, nobody can keep goods from others, so the same person may
  // order five again without paying.
  await db.update(shop).set({ beyondStock: true }).where(eq(shop.userId, seller.id))
  expect((await fromPosts(hoarder, seller)).msg).toBe('操作成功')
})

test('who cancels once, orders again and pays can buy what is left', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const wrong = await ordered(buyer, seller, 4)
  await buyer.post('/api/mallOrderApi/cancelOrder', { orderId: wrong, reason: '' })
  // Of five pieces this leaves one. A single cancelled order must not count against the buyer who
  // wants it an hour later.
  await payFromWallet(buyer, await ordered(buyer, seller, 4))
  await moveClock(3600_000)
  expect((await buy(buyer, seller, 1)).msg).toBe('操作成功')
})

test('bills that a seller wrote, and what a seller has set aside, make nobody a hoarder', async () => {
  const { seller, fan } = await people({ seller: { posts: 1 }, fan: rich })
  for (let times = 0; times < 3; times++)
    await step(seller, 'closeMyOrder', await billFor(fan, seller, 5))
  await moveClock(3600_000)
  const orderId = await fromAlbum(fan, seller, { num: 4 })
  // The fan's four pieces stay unpaid because the seller set the order aside, so they don't speak
  // against the fan.
  await step(seller, 'pendingOrders', orderId)
  await moveClock(3600_000)
  expect((await orderFromAlbum(fan, seller, { num: 1 })).msg).toBe('操作成功')
  const left = await db.select().from(sku).where(eq(sku.productId, seller.posts[0]!.id))
  // Four suspended pieces and one new one use up a size of five, so the last order did take the
  // last piece.
  expect(Math.min(...left.map(({ stock }) => stock))).toBe(0)
})
