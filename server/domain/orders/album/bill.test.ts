import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../../tests/books'
import { signedHeaders, type Person } from '../../../../tests/people'
import { testServer } from '../../../../tests/server'
import { billed, writeBill } from '../../../../tests/trading'

const { db, origin, people, moveClock } = await testServer()
const { readSpreadsheet } = await import('../../../spreadsheet/read')
const { sku } = await import('../../../db/schema')
const { dayText, now } = await import('../../../clock')

afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

/** Two red M at the wholesale price and a black pack of four. */
async function choose(seller: Person) {
  const productId = seller.posts[0]!.id
  const list = [
    { productId, color: '红', size: 'M', num: 2, price: '99' },
    { productId, color: '黑', size: 'S-XL', num: 1, price: '99' },
  ]
  expect((await seller.postJson('/api/orderApi/addOrderProductSku', { list })).msg).toBe('操作成功')
  return productId
}
const sales = async (seller: Person) =>
  (await seller.get('/api/orderApi/doGetMySalesOrderList', {})).data.list

async function exported(who: Person, type: '1' | '2', days = 0) {
  const day = dayText(new Date(+now() + days * 24 * 3600_000))
  const asked = new URLSearchParams({ type, orderStatus: '0', startTime: day, endTime: day })
  const reply = await fetch(`${origin}/api/orderApi/exportOrder?${asked}`, {
    headers: signedHeaders(who.user.token),
  })
  return reply.ok
    ? {
        name: reply.headers.get('content-disposition'),
        rows: await readSpreadsheet(Buffer.from(await reply.arrayBuffer())),
      }
    : { status: reply.status }
}

test('a customer without an account is billed once: sent, paid, counted and exported', async () => {
  const { seller } = await people({ seller: { posts: 1 } })
  expect((await writeBill(seller)).msg).toBe('请选择商品')
  await choose(seller)
  const { list } = (await seller.get('/api/orderApi/doGetCreateOrderProductSkuList')).data
  expect(list).toMatchObject([{ price: '99', num: 3, list: [{ num: 2 }, { sizeTotal: 4 }] }])
  const home = async () => (await seller.get('/api/orderApi/jumpCreateOrderHome')).data
  expect(await home()).toMatchObject({ dayOrderNum: 0, day: '0' })

  const label = { logisticsCompany: '顺丰速运', logisticsCode: 'shunfeng', logisticsNumber: 'SF1' }
  const wish = { ...label, isPay: 1, isDeliver: 1, freight: '12' }
  expect((await writeBill(seller, { ...wish, orderTotalAmount: '500' })).msg).toContain(
    '金额已变化',
  )
  const replies = await Promise.all([writeBill(seller, wish), writeBill(seller, wish)])
  expect(replies.map(({ msg }) => msg).toSorted()).toEqual(['操作成功', '请选择商品'])
  expect(replies.find(({ data }) => data)!.data).toMatchObject({ type: 2, userName: '未登录' })
  const toHim = { buyId: '-1', buyName: '王老板', paymentMethod: '0', orderTotalAmount: '606' }
  expect(await sales(seller)).toMatchObject([{ orderStatus: '3', ...toHim, ...label }])
  expect(await home()).toMatchObject({ dayOrderNum: 1, day: '606', toBeCollectedNum: 0 })

  const file = await exported(seller, '1')
  expect(file.name).toContain('.xlsx')
  expect(file.rows!.map((row) => [row[3], row[9], row[14], row[17], row[18]])).toEqual([
    ['客户', '颜色', '金额', '应付', '实付'],
    ['王老板', '红', '198', '606', '606'],
    ['王老板', '黑', '396', '', ''],
  ])
  expect(await exported(seller, '1', -1)).toEqual({ status: 404 })
  // Nobody will say that it has come.
  await moveClock(30 * 24 * 3600_000)
  expect((await sales(seller))[0]!.orderStatus).toBe('5')
})

test('what was handed over before it is paid counts as sent once it is; a fan can pay it too', async () => {
  const { seller, fan } = await people({
    seller: { posts: 1, stock: 1 },
    fan: { balance: 1000, payPassword: true, follows: ['seller'] },
  })
  await choose(seller)
  const made = await writeBill(seller, { buyId: fan.id, isDeliver: 1, logisticsNumber: 'A1' })
  const { orderId } = made.data
  expect((await sales(seller))[0]).toMatchObject({ orderStatus: '1', freight: '0' })
  await seller.post('/api/orderApi/updateOrderAmountV2', { orderId, goodsPrice: '600' })
  const pay = { orderId, paymentMethod: '4' as const, payPassword: '123456' }
  expect((await fan.post('/api/shopCarV2Api/orderPay', pay)).msg).toBe('操作成功')
  expect((await sales(seller))[0]).toMatchObject({ orderStatus: '3', paymentMethod: '4' })
  // More than there was: it had left the shop.
  const rows = await db.select().from(sku).where(eq(sku.productId, seller.posts[0]!.id))
  expect(Math.min(...rows.map(({ stock }) => stock))).toBe(-1)
  const file = await exported(fan, '2')
  // The app knows the purchases among the saved files by that.
  expect(file.name).toMatch(/\.XLSX$/)
  // Its sizes, less the discount, with the freight: a raised price adds up, too.
  expect(file.rows![1]!.slice(15, 18)).toEqual(['-6', '0', '600'])

  // What was left unfinished for somebody else isn't billed to this one.
  const other = { productId: seller.posts[0]!.id, color: '红', size: 'S', num: 1, price: '99' }
  await seller.postJson('/api/orderApi/addOrderProductSku', { list: [other] })
  const again = await seller.post('/api/orderApi/anotherOrderBySeller', { orderId })
  expect(again.data).toMatchObject({ buyId: fan.id, receivingName: '王老板' })
  expect((await fan.post('/api/orderApi/anotherOrderBySeller', { orderId })).msg).toBe('订单不存在')
  const { data } = await seller.get('/api/orderApi/doGetMyProductAndOrderProduct', {})
  expect(data).toMatchObject({ list1: [{ num: 3, goodsTotalPrice: '594' }], list2: [] })
})

test('the spreadsheet says of each order what was paid for it and kept', async () => {
  const { seller, fan } = await people({
    seller: { posts: 1, stock: 99 },
    fan: { canSpend: 5000, follows: ['seller'] },
  })
  const orders: string[] = []
  for (const _ of ['unpaid', 'closed', 'refunded', 'paid']) {
    await choose(seller)
    orders.push((await writeBill(seller, { buyId: fan.id })).data.orderId)
  }
  const [, closed, refunded, paid] = orders
  for (const orderId of [refunded!, paid!])
    await fan.post('/api/shopCarV2Api/orderPay', {
      orderId,
      paymentMethod: '4',
      payPassword: '123456',
    })
  await seller.post('/api/orderApi/closeMyOrder', { orderId: closed!, goodsBack: '' })
  await seller.post('/api/orderApi/orderRefund', { orderId: refunded! })
  const { rows } = await exported(seller, '1')
  const sums = rows!.slice(1).flatMap((row) => (row[17] ? [[row[2], row[17], row[18]]] : []))
  expect(sums.toSorted()).toEqual([
    ['已关闭', '594', '0'],
    ['已退款', '594', '0'],
    ['待收款', '594', '0'],
    ['待配货', '594', '594'],
  ])
})

test('what left unpaid is back on the shelf only when its seller says so', async () => {
  const { seller, fan } = await people({
    seller: { posts: 1, stock: 5 },
    fan: { follows: ['seller'] },
  })
  const handOver = async () => {
    await choose(seller)
    return (await writeBill(seller, { buyId: fan.id, isDeliver: 1, logisticsNumber: 'A1' })).data
      .orderId
  }
  /** Of red M and the black pack. */
  const left = async () => {
    const rows = await db.select().from(sku).where(eq(sku.productId, seller.posts[0]!.id))
    const of = (color: string, size: string) =>
      rows.find((row) => row.color === color && row.size === size)!.stock
    return [of('红', 'M'), of('黑', 'S-XL')]
  }
  const close = (who: Person, orderId: string, more = {}) =>
    who.post('/api/orderApi/closeMyOrder', { orderId, ...more })

  const first = await handOver()
  const refused = '商品已发出，请联系卖家关闭订单'
  expect((await close(fan, first, { goodsBack: 1 })).msg).toBe(refused)
  await seller.post('/api/orderApi/pendingOrders', { orderId: first })
  expect((await close(fan, first, { goodsBack: 1 })).msg).toBe(refused)
  await seller.post('/api/orderApi/recoveryOrders', { orderId: first })
  expect([(await sales(seller))[0]!.orderStatus, await left()]).toEqual(['1', [3, 4]])

  const size = { productId: seller.posts[0]!.id, color: '红', size: 'M' }
  const counts = [
    { num: 1, goodsBack: 0, stock: 3 },
    // The piece that was taken off the bill by mistake never came back.
    { num: 2, goodsBack: 0, stock: 3 },
    { num: 3, goodsBack: 0, stock: 2 },
    { num: 1, goodsBack: 1, stock: 4 },
  ]
  for (const { stock, ...count } of counts) {
    const wish = { orderId: first, ...size, ...count }
    expect((await seller.post('/api/orderApi/updateOrderDetailSku', wish)).msg).toBe('操作成功')
    expect((await left())[0], JSON.stringify(count)).toBe(stock)
  }
  expect((await close(seller, first)).msg).toBe('操作成功')
  expect([(await sales(seller))[0]!.orderStatus, await left()]).toEqual(['6', [4, 4]])

  expect((await close(seller, await handOver(), { goodsBack: 1 })).msg).toBe('操作成功')
  expect(await left()).toEqual([4, 4])
})

test('the freight of a bill to a typed address follows its pieces', async () => {
  const { seller } = await people({ seller: { posts: 1 } })
  await seller.post('/api/freightTemplateApi/addFreightTemplate', {
    type: '1',
    provinceIds: '440000',
    firstNum: '2',
    firstFreight: '10',
    continuousNum: '1',
    continuousFreight: '5',
  })
  const { orderId } = await billed(seller, undefined, { receivingAddress: '广州市天河区1号' })
  const size = { productId: seller.posts[0]!.id, color: '红', size: 'M' }
  await seller.post('/api/orderApi/updateOrderDetailSku', { orderId, ...size, num: 3 })
  const { data } = await seller.get('/api/orderApi/doGetOrderDetailByDelivery', { orderId })
  expect(data).toMatchObject({ freight: '15', receivingAddress: '广州市天河区1号', address: '' })
})

test('a bill beyond the stock can be counted down by mistake, and up again', async () => {
  const { seller } = await people({ seller: { posts: 1 } })
  const { orderId } = await billed(seller, undefined, {}, 7)
  const size = { orderId, productId: seller.posts[0]!.id, color: '红', size: 'M' }
  for (const num of [6, 7])
    expect((await seller.post('/api/orderApi/updateOrderDetailSku', { ...size, num })).msg).toBe(
      '操作成功',
    )
})

test('a page of what can be billed is full as long as there are more', async () => {
  const { seller } = await people({ seller: { posts: 13 } })
  const ask = async (more = {}) =>
    (await seller.get('/api/orderApi/doGetMyProductAndOrderProduct', { limit: 10, ...more })).data
  const newest = (await ask()).list2[0]!.productId
  const line = { productId: newest, color: '红', size: 'M', num: 1, price: '1' }
  await seller.postJson('/api/orderApi/addOrderProductSku', { list: [line] })
  const first = await ask()
  const second = await ask({ offset: 2, after: first.list2.at(-1)!.place })
  expect([first, second].map(({ list2 }) => list2.length)).toEqual([10, 2])
  expect((await ask({ offset: 2 })).list2).toEqual(second.list2)
  expect((await ask({ queryKey: '动态12' })).list2).toHaveLength(1)
  await seller.post('/api/orderApi/addOrderProductSkuDelete', { productId: newest })
  expect((await ask()).list1).toEqual([])
})

test('clearing some days takes away what is sent, closed or given back, the last day too', async () => {
  const { seller, other } = await people({ seller: { posts: 1 }, other: { posts: 1 } })
  const made = async (who: Person, more = {}) => {
    await choose(who)
    return (await writeBill(who, { logisticsNumber: 'A1', ...more })).data.orderId
  }
  const kept = [await made(seller), await made(seller, { isPay: 1 })]
  await made(seller, { isPay: 1, isDeliver: 1 })
  const [closed, refunded] = [await made(seller), await made(seller, { isPay: 1 })]
  await seller.post('/api/orderApi/closeMyOrder', { orderId: closed })
  await seller.post('/api/orderApi/orderRefund', { orderId: refunded })
  await made(other, { isPay: 1, isDeliver: 1 })
  const clear = (startTime: string, endTime: string) =>
    seller.post('/api/orderApi/deletedOrder', { type: '2', orderIds: '', startTime, endTime })
  const today = dayText(now())
  const before = (days: number) => dayText(new Date(+now() - days * 24 * 3600_000))
  await clear(before(9), before(1))
  expect(await sales(seller)).toHaveLength(5)
  await clear(before(9), today)
  expect((await sales(seller)).map(({ orderId }) => orderId).toSorted()).toEqual(kept.toSorted())
  expect(await sales(other)).toHaveLength(1)
})
