import { and, eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { albumOrderTabs } from '@/areas/orders/album/albumScreens'
import { faultsInBooks } from '../../../../tests/books'
import type { Person } from '../../../../tests/people'
import { testServer } from '../../../../tests/server'
import { leaveStock } from '../../../../tests/shelf'
import { orderFromAlbum, ordersIn, underTabs } from '../../../../tests/trading'

const { db, people } = await testServer()
const { notice, shop, sku } = await import('../../../db/schema')
const { moneyOnItsWay } = await import('../../wallet/shares')
const { balanceOf } = await import('../../wallet/wallet')
const { changeAccount } = await import('../../accounts/accounts')

const rich = { canSpend: 1000 }
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const done = '0000000'
const stockOf = async (seller: Person, size: string, color = '红', nth = 0) => {
  const rows = await db.select().from(sku).where(eq(sku.productId, seller.posts[nth]!.id))
  return rows.find((row) => row.size === size && row.color === color)!.stock
}

/** Two single M and one pack of four in red, at 199 a piece for strangers. */
async function fillCart(buyer: Person, seller: Person, nth = 0) {
  const productId = seller.posts[nth]!.id
  const list = [
    { productId, color: '红', size: 'M', num: 2 },
    { productId, color: '红', size: 'S-XL', num: 1 },
  ]
  expect((await buyer.postJson('/api/shopCarApi/insertShopCar', { list })).code).toBe(done)
  return { sellerId: seller.id, productId, color: '红' }
}
const addressOf = async ({ id, get }: Person) =>
  (await get('/api/userInfoApi/doGetReceivingList', { userId: id, type: '1' })).data.list[0]!.id

async function submit(buyer: Person, selection: object, paymentMethod: '0' | '1' | '2' | '4') {
  const receivingId = await addressOf(buyer)
  const wish = { paymentMethod, payPassword: '123456', receivingId, remark: '请尽快', ...selection }
  return buyer.postJson('/api/shopCarV2Api/shopCarSubmitOrder', wish)
}
const detail = async (who: Person, orderId: string) =>
  (await who.get('/api/orderApi/doGetOrderDetail', { orderId })).data
type Step = Parameters<Person['post']>[0]
const step = async (who: Person, name: string, orderId: string, more = {}) =>
  who.post(`/api/orderApi/${name}` as Step, { orderId, ...more } as never)

test('a list of the cart opens by its key: with prices for the buyer and the seller alone', async () => {
  const { seller, buyer, friend } = await people({ seller: { posts: 1 }, buyer: rich, friend: {} })
  const line = await fillCart(buyer, seller)
  const { data } = await buyer.post('/api/shopCarApi/shareShopCar', { sellerId: seller.id })
  const look = (who: Person, key = data.key) =>
    who.get('/api/shopCarApi/doGetSharedShopCar', { key })
  const shown = { buyerName: 'buyer', allTotal: 3, list: [{ list: [{ color: '红', total: 3 }] }] }
  for (const who of [seller, buyer])
    expect((await look(who)).data).toMatchObject({ ...shown, amount: '1194' })
  const seen = await look(friend)
  expect(seen.data).toMatchObject({ ...shown, amount: '' })
  expect(JSON.stringify(seen.data)).not.toMatch(/"(199|796|1194)"/)
  await buyer.postJson('/api/shopCarApi/deleteShopCar', { list: [line] })
  expect((await look(seller)).msg).toContain('已移出购物车')
  expect((await look(seller, '0')).msg).toContain('已移出购物车')
})

test('the goods of an order stand as they stood in the cart, each once however often it is named', async () => {
  const { seller, buyer } = await people({ seller: { posts: 2 }, buyer: rich })
  for (const nth of [0, 1]) await fillCart(buyer, seller, nth)
  const [group] = (await buyer.get('/api/shopCarApi/doGetMyShopCarList')).data.list
  const cart = group!.list
  const colours = cart.map(({ productId, color }) => ({ sellerId: seller.id, productId, color }))
  const list = [...colours, ...colours]
  const { data } = await buyer.postJson('/api/shopCarApi/jumpConfirmOrder', { list })
  const ids = (rows: { productId: string }[]) => rows.map(({ productId }) => productId)
  expect(ids(data.list[0]!.list)).toEqual(ids(cart))
  expect(data.goodsNum).toBe(6)
  const { orderId } = (await submit(buyer, { list }, '0')).data
  expect(ids((await detail(seller, orderId)).list)).toEqual(ids(cart))
})

test('from the cart to the receipt: prices, freight, stock and money agree', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  await seller.post('/api/freightTemplateApi/addFreightTemplate', {
    type: '1',
    provinceIds: '330000',
    firstNum: '1',
    firstFreight: '8',
    continuousNum: '1',
    continuousFreight: '1',
  })
  const line = await fillCart(buyer, seller)
  const cart = async () => (await buyer.get('/api/shopCarApi/doGetMyShopCarList')).data.list
  expect(await cart()).toMatchObject([
    { sellerUserId: seller.id, grey: false, list: [{ color: '红', total: 3, price: '199' }] },
  ])
  // Six pieces: the first costs 8, each other 1.
  const preview = await buyer.postJson('/api/shopCarApi/jumpConfirmOrder', { list: [line] })
  const sums = { goodsNum: 3, goodsAmount: '1194', freight: '13', orderTotalAmount: '1207' }
  expect(preview.data).toMatchObject({ code: '0', receivingName: '林小满', ...sums })
  expect((await submit(buyer, { list: [line] }, '4')).msg).toBe('余额不足')
  await buyer.post('/api/shopCarApi/updateShopCar', { ...line, size: 'M', num: 0 })
  expect((await submit(buyer, { list: [line], orderTotalAmount: '1207' }, '4')).msg).toContain(
    '订单金额已变化',
  )
  const twice = [1, 2].map(() => submit(buyer, { list: [line], orderTotalAmount: '807' }, '4'))
  const replies = await Promise.all(twice)
  expect(replies.map(({ msg }) => msg).toSorted()).toEqual([
    '操作成功',
    '购物车已更新，请刷新后重试',
  ])
  const { orderId } = replies.find(({ data }) => data)!.data
  expect(await cart()).toEqual([])
  expect(await stockOf(seller, 'S-XL')).toBe(4)
  expect([await balanceOf(db, buyer.id), await moneyOnItsWay(db, seller.id)]).toEqual([
    19300, 80700,
  ])

  const order = await detail(seller, orderId)
  expect(order).toMatchObject({ orderStatus: '2', paymentMethod: '4', remark: '请尽快' })
  expect(order.list[0]).toMatchObject({ goodsAmount: '796', total: 1, sizes: 'S-XL' })
  const size = { size: 'S-XL', sizeType: '2', onePrice: '199', sizeTotal: 4, num: 1 }
  expect(order.list[0]!.list).toMatchObject([size])
  const label = { logisticsCode: 'jd', logisticsCompany: '京东物流', logisticsNumber: 'JD1' }
  expect((await step(buyer, 'deliverGoodsOrder', orderId, label)).msg).toBe('订单不存在')
  expect((await step(seller, 'deliverGoodsOrder', orderId, label)).code).toBe(done)
  expect((await step(buyer, 'confirmReceipt', orderId)).code).toBe(done)
  // Out of the buyer's way; what was sold stays sold.
  expect((await step(buyer, 'closeMyOrder', orderId)).code).toBe(done)
  expect([await balanceOf(db, seller.id), await stockOf(seller, 'S-XL')]).toEqual([80700, 4])
})

test('a price that is hidden, a post taken down, too few left: each says why it can’t be ordered', async () => {
  const { seller, other, buyer } = await people({
    seller: { posts: 2 },
    other: { posts: 1 },
    buyer: rich,
  })
  const [first, second] = [await fillCart(buyer, seller), await fillCart(buyer, seller, 1)]
  const foreign = await fillCart(buyer, other)
  const why = async (...list: object[]) =>
    (await buyer.postJson('/api/shopCarApi/jumpConfirmOrder', { list } as never)).data.msg
  expect(await why(first, foreign)).toBe('不可一次下单多家店铺')
  expect(await why(first, second)).toBe('')
  const rows = eq(sku.productId, first.productId)
  await leaveStock(db, rows, 1)
  expect(await why(first)).toContain('仅剩1件')
  expect(await submit(buyer, { list: [first] }, '0')).toMatchObject({ data: null })
  await db.update(shop).set({ beyondStock: true }).where(eq(shop.userId, seller.id))
  expect((await submit(buyer, { list: [first] }, '0')).code).toBe(done)
  expect(await stockOf(seller, 'M')).toBe(-1)
  const down = { id: second.productId, state: '0' as const }
  await seller.post('/api/productAlbumApi/updateAlbumState', down)
  const { data } = await buyer.get('/api/shopCarApi/doGetMyShopCarList')
  const left = data.list.find(({ sellerUserId }) => sellerUserId === seller.id)!
  expect(left.list).toMatchObject([{ state: '0', productId: second.productId }])
  expect(await why(second)).toContain('已下架')
})

test('each tab of both sides holds the orders of its name, and no other', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1, stock: 40 }, buyer: rich })
  const label = { logisticsCode: 'jd', logisticsCompany: '京东物流', logisticsNumber: 'JD1' }
  const collect = (orderId: string) => step(seller, 'confirmCollectionOrder', orderId)
  const send = async (orderId: string) => {
    await collect(orderId)
    await step(seller, 'deliverGoodsOrder', orderId, label)
  }
  const ways = {
    unpaid: () => {},
    paid: collect,
    shipped: send,
    suspended: (orderId: string) => step(seller, 'pendingOrders', orderId),
    refunded: async (orderId: string) => {
      await collect(orderId)
      await step(seller, 'orderRefund', orderId)
    },
    done: async (orderId: string) => {
      await send(orderId)
      await step(buyer, 'confirmReceipt', orderId)
    },
    closed: (orderId: string) => step(seller, 'closeMyOrder', orderId),
  }
  const made = await ordersIn(ways, async () => {
    const line = await fillCart(buyer, seller)
    return (await submit(buyer, { list: [line] }, '0')).data.orderId
  })
  const rest = { 已发货: ['shipped'], '挂起/退款': ['suspended', 'refunded'], 已完成: ['done'] }
  const all = { 全部: Object.keys(ways), ...rest }
  const sold = await underTabs(made, albumOrderTabs.seller, (queryStatus) =>
    seller.get('/api/orderApi/doGetMySalesOrderList', { queryStatus }),
  )
  expect(sold).toEqual({ ...all, 待收款: ['unpaid'], 待配货: ['paid'], 已关闭: ['closed'] })
  const bought = await underTabs(made, albumOrderTabs.buyer, (queryStatus) =>
    buyer.get('/api/orderApi/doGetMyPurchaseOrderList', { queryStatus }),
  )
  expect(bought).toEqual({ ...all, 待付款: ['unpaid'], 待发货: ['paid'] })
})

test('an unpaid order is changed by its seller alone, set aside, collected and given back', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const line = await fillCart(buyer, seller)
  const { orderId } = (await submit(buyer, { list: [line] }, '0')).data
  const size = { ...line, size: 'M', sizeType: '1' }
  expect((await step(buyer, 'updateOrderDetailSku', orderId, { ...size, num: 1 })).data).toBeNull()
  await step(seller, 'updateOrderDetailSku', orderId, { ...size, num: 4 })
  expect(await stockOf(seller, 'M')).toBe(1)
  expect(await detail(buyer, orderId)).toMatchObject({ orderTotalAmount: '1592', total: 5 })
  await step(seller, 'updateOrderDetailSku', orderId, { ...size, num: 0 })
  const last = { ...line, size: 'S-XL', num: 0 }
  expect((await step(seller, 'updateOrderDetailSku', orderId, last)).msg).toContain('至少保留一件')
  await step(seller, 'updateOrderAmountV2', orderId, { goodsPrice: '700.5', freight: '0' })
  const repriced = { discountAmount: '95.5', orderTotalAmount: '700.5', goodsTotalAmount: '796' }
  expect(await detail(buyer, orderId)).toMatchObject(repriced)

  const steps = ['pendingOrders', 'pendingOrders', 'recoveryOrders', 'confirmCollectionOrder']
  const said = []
  for (const name of steps) said.push((await step(seller, name, orderId)).msg)
  expect(said).toEqual(['操作成功', '订单已挂起', '操作成功', '操作成功'])
  const paid = { orderStatus: '2', paymentMethod: '0' }
  expect(await detail(buyer, orderId)).toMatchObject(paid)
  // The buyer still had the unpaid order on the screen.
  const late = await step(buyer, 'closeMyOrder', orderId, { seen: '1' })
  expect(late.msg).toContain('请确认后再操作')
  expect((await step(seller, 'orderRefund', orderId)).data).toEqual({ state: 0 })
  expect((await step(seller, 'orderRefund', orderId)).msg).toBe('订单已退款')
  const told = await db.select().from(notice).where(eq(notice.userId, buyer.id))
  expect(told.map(({ title }) => title)).toContain('商家已退款')
  expect(await stockOf(seller, 'S-XL')).toBe(5)
  expect((await step(seller, 'closeMyOrder', orderId)).code).toBe(done)
  expect([await stockOf(seller, 'M'), await stockOf(seller, 'S-XL')]).toEqual([5, 5])
  await step(seller, 'deletedOrder', '', { type: '1', orderIds: orderId })
  const sold = await seller.get('/api/orderApi/doGetMySalesOrderList', {})
  const bought = await buyer.get('/api/orderApi/doGetMyPurchaseOrderList', { queryStatus: 6 })
  expect([sold.data.list, bought.data.list.map((row) => row.orderId)]).toEqual([[], [orderId]])
  // The mall counts only its own.
  const elsewhere = await buyer.post('/api/mallOrderApi/deleteOrderByBuyer', { orderId })
  expect(elsewhere.msg).toBe('订单不存在')
})

test('what was agreed for an order holds for each piece of it', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1, stock: 9 }, buyer: rich })
  const line = await fillCart(buyer, seller)
  const { orderId } = (await submit(buyer, { list: [line] }, '0')).data
  const count = (size: string, num: number) =>
    step(seller, 'updateOrderDetailSku', orderId, { ...line, size, num })
  await count('S-XL', 0)
  await count('M', 4)
  await step(seller, 'updateOrderAmountV2', orderId, { goodsPrice: '600' })
  const sums = []
  for (const num of [5, 4, 3]) {
    await count('M', num)
    sums.push((await detail(buyer, orderId)).orderTotalAmount)
  }
  expect(sums).toEqual(['750', '600', '450'])

  // A third of ￥100 can't be paid, and nobody loses a cent by it.
  await step(seller, 'updateOrderAmountV2', orderId, { goodsPrice: '100' })
  await count('M', 2)
  await count('M', 3)
  expect((await detail(buyer, orderId)).orderTotalAmount).toBe('100')
})

test('both sides find an order by what the search promises', async () => {
  const { seller, buyer, other } = await people({ seller: { posts: 2 }, buyer: rich, other: rich })
  const order = async (who: Person, nth: number, remark: string) =>
    (await submit(who, { list: [await fillCart(who, seller, nth)], remark }, '0')).data.orderId
  const [first, second] = [await order(buyer, 0, '要吊牌 Urgent'), await order(other, 1, '')]
  const found = async (queryKey: string, who = seller) => {
    const side = who === seller ? 'Sales' : 'Purchase'
    const reply = await who.get(`/api/orderApi/doGetMy${side}OrderList`, { queryKey })
    return reply.data.list.map(({ orderId }) => orderId)
  }
  const { list } = await detail(seller, first)
  const name = list[0]!.productName
  const all = [second, first]
  const texts = { '': all, [first]: [first], '吊牌 urgent': [first], [name]: [first] }
  for (const [text, orders] of Object.entries({ ...texts, buyer: [first], 林小满: all, '%': [] }))
    expect(await found(text), text).toEqual(orders)
  expect([await found('seller', buyer), await found('buyer', buyer)]).toEqual([[first], []])

  const to = { receivingName: '王老板', receivingPhone: '13900000000', receivingAddress: '沈阳' }
  expect((await step(seller, 'updateOrderDetail', second, to)).msg).toBe('操作成功')
  expect([await found('王老板'), await found('0000000 王')]).toEqual([[second], [second]])
})

test('who wants the same again pays what it costs today, also later and from the wallet', async () => {
  const { seller, buyer, other } = await people({ seller: { posts: 1 }, buyer: rich, other: rich })
  const line = await fillCart(buyer, seller)
  await buyer.post('/api/shopCarApi/updateShopCar', { ...line, size: 'S-XL', num: 0 })
  const first = (await submit(buyer, { list: [line] }, '0')).data.orderId
  await step(seller, 'updateOrderAmountV2', first, { goodsPrice: '1' })
  const again = await buyer.post('/api/orderApi/anotherOrderByBuy', { orderId: first })
  expect(again.data).toMatchObject({ code: '0', goodsAmount: '398', oldOrderId: first })
  const foreign = await other.post('/api/orderApi/anotherOrderByBuy', { orderId: first })
  expect(foreign.data).toMatchObject({ code: '1', msg: '订单不存在' })
  const { orderId, wxpay } = (await submit(buyer, { oldOrderId: first }, '2')).data
  expect(wxpay).toBeTruthy()
  await step(seller, 'updateOrderAmountV2', orderId, { goodsPrice: '500' })
  const pay = (orderTotalAmount: string) =>
    buyer.post('/api/shopCarV2Api/orderPay', {
      orderId,
      orderTotalAmount,
      paymentMethod: '4',
      payPassword: '123456',
    })
  expect((await pay('398')).msg).toContain('订单金额已变化')
  expect((await pay('500')).code).toBe(done)
  expect(await detail(buyer, orderId)).toMatchObject({ orderStatus: '2', paymentMethod: '4' })
  expect(
    (await buyer.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' })).data,
  ).toBeNull()
})

test('who wants the same again finds what is left of it in the cart, and reads what is missing', async () => {
  const { seller, buyer } = await people({ seller: { posts: 3 }, buyer: { canSpend: 5000 } })
  const list = []
  for (const nth of [0, 1, 2]) list.push(await fillCart(buyer, seller, nth))
  const { orderId } = (await submit(buyer, { list }, '4')).data
  const [gone, few, there] = seller.posts.map(({ id }) => id) as [string, string, string]
  await seller.post('/api/productAlbumApi/updateAlbumState', { id: gone, state: '0' })
  await leaveStock(db, and(eq(sku.productId, few), eq(sku.size, 'M')), 1)
  const again = async () =>
    (await buyer.post('/api/orderApi/putOrderInCart', { orderId })).data.lacking.toSorted()
  const lacking = await again()
  expect(lacking).toHaveLength(3)
  expect(lacking.filter((text) => text.endsWith('红 M 仅剩1件'))).toHaveLength(1)
  // The same tap after a lost answer.
  expect(await again()).toEqual(lacking)
  const cart = (await buyer.get('/api/shopCarApi/doGetMyShopCarList')).data.list[0]!.list
  expect(Object.fromEntries(cart.map(({ productId, total }) => [productId, total]))).toEqual({
    [few]: 2,
    [there]: 3,
  })
})

test('what staff sell from their own album is theirs to withdraw, not their company’s', async () => {
  const { staff, company, buyer } = await people({
    staff: { posts: 1 },
    company: {},
    buyer: { ...rich, balance: 2000 },
  })
  // Its rule for what sending costs holds for them, too: they can't set one.
  await company.post('/api/freightTemplateApi/addFreightTemplate', {
    type: '1',
    provinceIds: '330000',
    firstNum: '9',
    firstFreight: '8',
    continuousNum: '1',
    continuousFreight: '1',
  })
  await changeAccount(db, staff.id, { sysLevel: '88', companyId: company.id })
  const line = await fillCart(buyer, staff)
  const { orderId } = (await submit(buyer, { list: [line] }, '4')).data
  const label = { logisticsCode: 'jd', logisticsCompany: '京东物流', logisticsNumber: 'JD2' }
  expect((await step(company, 'deliverGoodsOrder', orderId, label)).msg).toBe('订单不存在')
  expect((await step(staff, 'deliverGoodsOrder', orderId, label)).code).toBe(done)
  await step(buyer, 'confirmReceipt', orderId)
  expect([await balanceOf(db, staff.id), await balanceOf(db, company.id)]).toEqual([120200, 0])
  const income = await staff.get('/api/moneyApi/doGetBalanceRecordList', { type: '1' })
  expect(income.data?.list).toMatchObject([{ price: '1202', orderId }])
})

test('an unpaid order goes where its address says now, at the freight there', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  for (const [provinceIds, firstFreight] of [
    ['330000', '8'],
    ['650000', '30'],
  ] as const)
    await seller.post('/api/freightTemplateApi/addFreightTemplate', {
      type: '1',
      provinceIds,
      firstNum: '9',
      firstFreight,
      continuousNum: '1',
      continuousFreight: '1',
    })
  const { orderId } = (await orderFromAlbum(buyer, seller)).data
  const [home] = (
    await buyer.get('/api/userInfoApi/doGetReceivingList', { userId: buyer.id, type: '1' })
  ).data.list
  const far = { province: '650000', city: '650100', region: '650102', address: '人民路1号' }
  const whom = { id: home!.id, type: '1', name: '林小满', phone: '13800000001' } as const
  await buyer.post('/api/userInfoApi/updateReceiving', { ...whom, ...far })
  expect(await detail(seller, orderId)).toMatchObject({
    receivingAddress: expect.stringContaining('人民路1号'),
    freight: '30',
  })

  const path = '/api/orderApi/doGetOrderDetailByDelivery'
  const change = async (more: object) => {
    const { data } = await seller.get(path, { orderId })
    const { province: provinceId, city: cityId, region: regionId, ...form } = data
    const codes = { provinceId, cityId, regionId }
    await step(seller, 'updateOrderDetail', orderId, { ...form, ...codes, ...more })
    return (await detail(seller, orderId)).freight
  }
  expect(await change({ provinceId: '330000', cityId: '330100', regionId: '330106' })).toBe('8')
  expect(await change({ freight: '' })).toBe('0')
})

test('a refunded order that its seller puts aside stays refunded to its buyer', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const { orderId } = (await orderFromAlbum(buyer, seller, { paymentMethod: '4' })).data
  await step(seller, 'orderRefund', orderId)
  await step(seller, 'closeMyOrder', orderId)
  const states = [seller, buyer].map(async (who) => (await detail(who, orderId)).orderStatus)
  expect(await Promise.all(states)).toEqual(['6', '7'])
})
