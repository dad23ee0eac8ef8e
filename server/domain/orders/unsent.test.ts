import { and, eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, billed, orderFromAlbum, ordered, payFromWallet } from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { notice, sku } = await import('../../db/schema')
const { balanceOf } = await import('../wallet/wallet')
const { moneyOnItsWay } = await import('../wallet/shares')
const { dayText, now } = await import('../../clock')

const day = 24 * 3600_000
const rich = { canSpend: 1000 }
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

/** Two red M, at 199 a piece. */
const order = async (buyer: Person, seller: Person, paymentMethod: '0' | '4') =>
  (await orderFromAlbum(buyer, seller, { paymentMethod })).data.orderId
const toldOf = async ({ id }: Person, orderId: string) => {
  const rows = await db
    .select({ title: notice.title })
    .from(notice)
    .where(and(eq(notice.userId, id), eq(notice.orderId, orderId)))
    .orderBy(notice.createTime)
  return rows.map(({ title }) => title)
}
const stateOf = async ({ get }: Person, orderId: string) =>
  (await get('/api/orderApi/doGetOrderDetail', { orderId })).data.orderStatus
const stockOf = async (seller: Person) => {
  const sizes = and(eq(sku.productId, seller.posts[0]!.id), eq(sku.size, 'M'), eq(sku.color, '红'))
  return (await db.select().from(sku).where(sizes))[0]!.stock
}
/** Two processes do what is due. */
const pass = async (days: number) => {
  await Promise.all([moveClock(days * day), moveClock(0)])
}

test('what was paid and never sent is paid back after 15 days, and its seller warned before', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const orderId = await order(buyer, seller, '4')
  const last = dayText(new Date(+now() + 15 * day))
  const paid = '买家已付款，请尽快发货'
  const reminder = `订单尚未发货，请在${last}前发货，逾期将自动退款给买家`
  const told = [paid]
  for (const [days, news] of [
    [2.9, []],
    [0.2, [reminder]],
    [8.8, []],
    [0.2, [reminder]],
    [2.8, []],
  ] as const) {
    await pass(days)
    told.push(...news)
    expect(await toldOf(seller, orderId)).toEqual(told)
  }
  expect([await stateOf(buyer, orderId), await stockOf(seller)]).toEqual(['2', 3])
  expect([await balanceOf(db, buyer.id), await moneyOnItsWay(db, seller.id)]).toEqual([
    60200, 39800,
  ])

  await pass(0.2)
  expect([await stateOf(buyer, orderId), await stockOf(seller)]).toEqual(['7', 5])
  expect([await balanceOf(db, buyer.id), await moneyOnItsWay(db, seller.id)]).toEqual([100000, 0])
  await pass(20)
  expect(await toldOf(seller, orderId)).toEqual([
    ...told,
    '订单超时未发货，￥398.00已自动退款给买家',
  ])
  expect(await toldOf(buyer, orderId)).toEqual(['商家超时未发货，￥398.00已原路退回'])
})

test('an order that was sent, or whose money the seller collected, is left alone', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const [sent, collected] = [await order(buyer, seller, '4'), await order(buyer, seller, '0')]
  const label = { logisticsCode: 'jd', logisticsCompany: '京东物流', logisticsNumber: 'JD1' }
  await seller.post('/api/orderApi/deliverGoodsOrder', { orderId: sent, ...label })
  await seller.post('/api/orderApi/confirmCollectionOrder', { orderId: collected })
  for (const days of [4, 9, 4]) await pass(days)
  expect([await stateOf(buyer, sent), await stateOf(buyer, collected)]).toEqual(['5', '2'])
  expect(await toldOf(seller, sent)).toEqual([
    '买家已付款，请尽快发货',
    '订单超时未确认，已自动确认收货',
  ])
  expect(await toldOf(seller, collected)).toEqual(['您有新订单，买家选择线下支付'])
})

test('a seller of the mall who always says no has to give the money back after 15 days', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const [refused, silent, patient] = [
    await ordered(buyer, seller),
    await ordered(buyer, seller),
    await ordered(buyer, seller),
  ]
  for (const orderId of [refused, silent, patient]) await payFromWallet(buyer, orderId)
  const refuse = async (orderId: string) => {
    const { id: afterSaleId } = await askForMoney(buyer, orderId)
    const answer = { afterSaleId, type: '2', examineRemark: '马上发货' } as const
    return (await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', answer)).msg
  }
  await pass(14)
  expect(await refuse(refused)).toBe('操作成功')
  const { id: afterSaleId } = await askForMoney(buyer, patient)
  await buyer.post('/api/afterSaleApi/cancelAfterSale', { afterSaleId })
  await pass(1.1)
  expect(await refuse(refused)).toBe('付款后已超过15天未发货，不能再驳回退款')
  await pass(2.1)
  expect(await balanceOf(db, buyer.id)).toBe(100000 - 2 * 15900)
  await pass(13)
  expect(await balanceOf(db, buyer.id)).toBe(100000 - 15900)
  expect((await toldOf(buyer, silent)).at(-1)).toBe('商家超时未发货，￥159.00已原路退回')
  await pass(14)
  expect(await balanceOf(db, buyer.id)).toBe(100000)
})

test('goods that their buyer came for are received, however they were paid', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const pickup = { buyId: buyer.id, deliveryMethod: '3' } as const
  const { orderId: inApp } = await billed(seller, undefined, pickup)
  await payFromWallet(buyer, inApp)
  const { orderId: outside } = await billed(seller, undefined, { ...pickup, isPay: 1 })
  await pass(3.1)
  const end = dayText(new Date(+now() + 11.9 * day))
  for (const person of [seller, buyer])
    expect((await toldOf(person, outside)).at(-1)).toBe(
      `订单为自提，将于${end}自动确认收货，如有问题请联系对方`,
    )
  await pass(12)
  expect([await stateOf(buyer, inApp), await stateOf(buyer, outside)]).toEqual(['5', '5'])
  expect([await balanceOf(db, seller.id), await stockOf(seller)]).toEqual([19800, 1])
})

test('an order that was paid outside the app stays open while its people agree on another address', async () => {
  const { mall, album, buyer } = await people({
    mall: { products: 1, shop: { offline: true } },
    album: { posts: 1 },
    buyer: rich,
  })
  const [bought, chosen] = [await ordered(buyer, mall), await order(buyer, album, '0')]
  await mall.post('/api/mallOrderApi/confirmCollectionOrder', { orderId: bought })
  await album.post('/api/orderApi/confirmCollectionOrder', { orderId: chosen })
  await pass(20)
  const region = { provinceId: '310000', cityId: '310100', regionId: '310101' }
  const to = { ...region, address: '南京东路1号' }
  await buyer.post('/api/mallOrderApi/updateOrderReceiving', { orderId: bought, ...to })
  await pass(9)
  const detail = { orderId: bought }
  const { data } = await mall.get('/api/mallOrderApi/doGetMySalesOrderDetail', detail)
  const { addressModificationId } = data.map
  const grant = { ...detail, addressModificationId, state: '2' } as const
  await mall.post('/api/mallOrderApi/examineAddressModification', grant)
  const receiver = { receivingId: '', receivingName: '王老板', receivingPhone: '13900000000' }
  const delivery = { ...receiver, ...to, receivingAddress: '', shipperName: '', shipperPhone: '' }
  const moved = await album.post('/api/orderApi/updateOrderDetail', {
    orderId: chosen,
    ...delivery,
  })
  expect(moved.msg).toBe('操作成功')
  const states = async () => [
    (await mall.get('/api/mallOrderApi/doGetMySalesOrderDetail', detail)).data.orderStatus,
    await stateOf(album, chosen),
  ]
  await pass(29)
  expect(await states()).toEqual(['2', '2'])
  await pass(1.1)
  expect(await states()).toEqual(['7', '6'])
})
