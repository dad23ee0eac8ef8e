import { and, eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { signedHeaders, type Person } from '../../../tests/people'
import { sendGoods } from '../../../tests/billing'
import { testServer } from '../../../tests/server'
import { readSpreadsheet } from '../../spreadsheet/read'

const { db, people, origin, moveClock } = await testServer()
const { revenueRecord: noted, salesBill, sku } = await import('../../db/schema')

const day = '2027-01-31'
const own = '/api/openOrderApi'
const company = '/api/dravikApi'

async function addCustomer(seller: Person, name = '阿芳女装', phone = '13800010001') {
  const form = { region: '浙江', name, address: '', contactName: '', phone }
  await seller.post(`${own}/addCustomer`, form)
  const { data } = await seller.get(`${own}/getCustomerList`, { queryKey: name })
  return data.customerList[0]!
}

const goodsOf = (seller: Person, counts: number[], price = 50) =>
  counts.flatMap((num, n) => (num ? [{ skuId: seller.products[0]!.skus[n]!.id, num, price }] : []))

const form = {
  createTime: day,
  buyName: '阿芳女装',
  staffName: '小周',
  remark: '',
  freightMethod: '寄付',
  freight: 10,
  logisticsName: '',
  logisticsNumber: '',
  isDeliverGoods: '1',
}
async function written(seller: Person, counts: number[], buyId = '') {
  const { data } = await seller.post(`${own}/getNewOrder`, {})
  const order = { ...form, id: data.id, buyId }
  const goods = goodsOf(seller, counts)
  const reply = await seller.postJson(`${own}/submitNewOrder`, { order, goods })
  expect(reply.code).toBe('0000000')
  return order
}
const stockOf = async ({ products }: Person) => {
  const rows = await db.select().from(sku).where(eq(sku.productId, products[0]!.id))
  return products[0]!.skus.map(({ id }) => rows.find((row) => row.id === id)!.stock)
}
const bills = async (seller: Person, wish = {}) =>
  (await seller.get(`${own}/doGetOrderList`, { queryKey: '', buyId: '', ...wish })).data

/** The number of a bill for this customer. */
async function billedTo(seller: Person, buyId: string) {
  await written(seller, [1], buyId)
  return (await bills(seller)).orderList[0]!.orderCode
}

test('a sheet of bills has all that match, whatever page was on the screen', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  for (let n = 0; n < 3; n++) await written(seller, [1])
  const wish = new URLSearchParams({ queryKey: '', buyId: '', limit: '1', offset: '2' })
  const headers = signedHeaders(seller.user.token)
  const reply = await fetch(`${origin}${own}/exportOrderList?${wish}`, { headers })
  const rows = await readSpreadsheet(Buffer.from(await reply.arrayBuffer()))
  expect(rows.map(([, , , customer]) => customer)).toEqual(['客户', ...Array(3).fill('阿芳女装')])
})

test('a size that leaves the shop while its bill is written is named', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id } = (await seller.post(`${own}/getNewOrder`, {})).data
  const [one] = seller.products[0]!.skus
  await db.delete(sku).where(eq(sku.id, one!.id))
  const order = { ...form, id, buyId: '' }
  const reply = await seller.postJson(`${own}/submitNewOrder`, {
    order,
    goods: goodsOf(seller, [1]),
  })
  expect(reply.msg).toContain(`${one!.color} ${one!.size}已从店铺下架`)
})

test('a bill takes stock once, an edit books the difference, and its sums are those of its lines', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const order = await written(seller, [2, 3, 0, 0])
  expect(await stockOf(seller)).toEqual([3, 2, 5, 5])
  const [first] = (await bills(seller)).orderList
  expect(first).toMatchObject({ num: 5, goodsPrice: '250', freight: '10', orderPrice: '260' })

  const again = { order, goods: goodsOf(seller, [2, 3, 0, 0]) }
  for (const _ of [1, 2]) await seller.postJson(`${own}/updateOrder`, again)
  expect(await stockOf(seller)).toEqual([3, 2, 5, 5])
  const { version: _, ...same } = first!
  expect((await bills(seller)).orderList).toMatchObject([same])

  await seller.postJson(`${own}/updateOrder`, { order, goods: goodsOf(seller, [0, 7, 1, 0], 40.5) })
  expect(await stockOf(seller)).toEqual([5, -2, 4, 5])
  expect((await bills(seller)).orderList).toMatchObject([{ num: 8, goodsPrice: '324' }])
})

test('whoever saves on top of what they have not seen is refused, and the same save again is not', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const order = await written(seller, [1, 0, 0, 0])
  const opened = async () =>
    (await seller.get(`${own}/doGetOrderDetail`, { orderId: order.id })).data.order.version
  const save = (version: string, draftId: string, counts: number[]) => {
    const goods = goodsOf(seller, counts)
    return seller.postJson(`${own}/updateOrder`, { order: { ...order, version, draftId }, goods })
  }
  const version = await opened()
  const codes = async (...replies: ReturnType<typeof save>[]) =>
    (await Promise.all(replies)).map(({ code }) => code)
  const raced = await codes(save(version, '1', [1, 2]), save(version, '2', [1, 0, 4]))
  expect(raced.toSorted()).toEqual(['0000000', '0000009'])
  const winner = raced[0] === '0000000' ? '1' : '2'
  expect(await opened()).toBe(winner)
  // Its answer was lost, and a piece was added before it was sent again.
  expect(await codes(save(version, winner, [2, 2]))).toEqual(['0000000'])
  expect(await stockOf(seller)).toEqual([3, 3, 5, 5])

  const seen = await opened()
  await seller.post(`${own}/updateOrderDeliverGoodsState`, { id: order.id, state: '0' })
  expect(await codes(save(seen, '3', [1]))).toEqual(['0000009'])
  expect(await codes(save(await opened(), '3', [1]))).toEqual(['0000000'])
})

test('payments and customers are not saved over either', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id, version, ...customer } = await addCustomer(seller)
  const orderCode = await billedTo(seller, id)
  const rename = (name: string) => {
    const { region, address, contactName, phone } = customer
    const typed = { id, version, draftId: name, region, name, address, contactName, phone }
    return seller.post(`${own}/updateCustomer`, typed)
  }
  expect([(await rename('A')).code, (await rename('B')).code]).toEqual(['0000000', '0000009'])

  const { id: paymentId } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, { buyId: id }))
    .data
  const pay = (draftId: string, amountCollected: number) =>
    seller.post(`${own}/updateRevenueRecords`, {
      id: paymentId,
      version: '',
      draftId,
      orderCode,
      buyId: id,
      ourAccount: '微信',
      statementDate: day,
      amountCollected,
      moneyRemark: '定金',
    })
  expect([(await pay('1', 5)).code, (await pay('1', 6)).code]).toEqual(['0000000', '0000000'])
  expect((await pay('2', 7)).code).toBe('0000009')
})

test('numbers asked for at once differ, and one that was never used is in no list', async () => {
  const { seller } = await people({ seller: {} })
  const ask = () => seller.post(`${own}/getNewOrder`, {})
  const replies = await Promise.all([ask(), ask(), ask(), ask()])
  expect(new Set(replies.map(({ data }) => data.orderCode)).size).toBe(4)
  expect(await bills(seller)).toEqual({ orderList: [], orderTotal: 0 })
})

test('a bill opens with all sizes of its colours, in their order and at the billed price', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  // 红 S, 红 M, 黑 S, 黑 M
  const order = await written(seller, [0, 2, 0, 0])
  const sizes = async () => {
    const { data } = await seller.get(`${own}/doGetOrderDetail`, { orderId: order.id })
    return data.goodsList.map(({ color, sizeList }) => [
      color,
      ...sizeList.map(({ size, num, price }) => `${size} ${num} ${price}`),
    ])
  }
  expect(await sizes()).toEqual([['红', 'S 0 50', 'M 2 50']])
  // Goods that are gone from the shop stay as they were written.
  await db.delete(sku).where(and(eq(sku.productId, seller.products[0]!.id), eq(sku.size, 'M')))
  expect(await sizes()).toEqual([['红', 'S 0 50', 'M 2 50']])
  await db.update(salesBill).set({ locked: true }).where(eq(salesBill.id, order.id))
  expect(await sizes()).toEqual([['红', 'M 2 50']])
})

test('a locked bill stays as it is', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const order = await written(seller, [1, 0, 0, 0])
  await db.update(salesBill).set({ locked: true }).where(eq(salesBill.id, order.id))
  const goods = goodsOf(seller, [4, 0, 0, 0])
  const replies = [
    await seller.postJson(`${own}/updateOrder`, { order, goods }),
    await seller.post(`${own}/updateOrderDeliverGoodsState`, { id: order.id, state: '0' }),
  ]
  for (const { msg } of replies) expect(msg).toBe('该单据已锁定，不能修改')
  expect(await stockOf(seller)).toEqual([4, 5, 5, 5])
  expect((await bills(seller)).orderList).toMatchObject([{ lock: '1', isDeliverGoods: '1' }])
})

test('a book is closed to everybody else, and nobody bills the goods of others', async () => {
  const { seller, other } = await people({ seller: { products: 1 }, other: { products: 1 } })
  const order = await written(seller, [1, 0, 0, 0])
  const customer = await addCustomer(seller)
  expect((await other.get(`${own}/doGetOrderDetail`, { orderId: order.id })).msg).toBe('单据不存在')
  const theirs = await other.postJson(`${own}/updateOrder`, { order, goods: goodsOf(other, [1]) })
  expect(theirs.msg).toBe('单据不存在')
  const { data } = await other.post(`${own}/getNewOrder`, {})
  const stolen = { order: { ...order, id: data.id }, goods: goodsOf(seller, [1]) }
  expect((await other.postJson(`${own}/submitNewOrder`, stolen)).msg).toContain('规格已变化')
  const named = { ...stolen, order: { ...stolen.order, buyId: customer.id } }
  expect((await other.postJson(`${own}/submitNewOrder`, named)).msg).toBe('客户不存在')
  expect((await other.get(`${company}/getCustomerList`, { queryKey: '' })).msg).toBe(
    '您没有权限进行此操作',
  )
})

test('a bill that was sent on is read with its link alone', async () => {
  const { seller, friend } = await people({ seller: { products: 1 }, friend: {} })
  await written(seller, [1, 0, 0, 0])
  const { id: xsId, shareKey } = (await bills(seller)).orderList[0]!
  const read = (key: string) => friend.get(`${own}/doGetSharedOrder`, { xsId, key })
  const { data } = await read(shareKey)
  expect(data).toMatchObject({
    shopName: 'seller',
    owed: '60',
    order: { num: 1, orderPrice: '60' },
  })
  expect(data.goodsList[0]!.sizeList).toMatchObject([{ size: 'S', num: 1 }])
  // The note has neither the prices of others nor what the seller keeps to themselves.
  const told = [data, data.order, data.customer, data.goodsList[0]].flatMap((part) =>
    Object.keys(part!),
  )
  expect(told.filter((key) => /^price|region|staff|brand|stock|type/i.test(key))).toEqual([])
  expect((await read('')).msg).toBe('单据不存在')

  // The customer still wants to know what was bought when the seller is long gone.
  const leave = (agreed: string) =>
    seller.post('/api/loginApi/logOut', { userId: '', token: '', removeAccount: true, agreed })
  const { msg } = await leave('')
  expect(msg).toBe('您的出库单还有￥60.00没有收款，注销后将无法查看。确定注销吗？')
  await leave(msg)
  await moveClock(6 * 24 * 3600_000)
  const later = (await read(shareKey)).data
  expect(later).toMatchObject({ order: data.order, customer: { name: data.customer.name } })
  expect(later.goodsList).toEqual(data.goodsList)
})

test('where the shop has another price by now, nothing is saved before the customer was told', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { product } = await import('../../db/schema')
  const order = { ...form, freight: 0, freightTyped: false, buyId: '' }
  const { id } = (await seller.post(`${own}/getNewOrder`, {})).data
  const save = async (price: number, num = 2) => {
    const goods = goodsOf(seller, [num], price).map((line) => ({ ...line, typed: false }))
    return (await seller.postJson(`${own}/submitNewOrder`, { order: { ...order, id }, goods })).msg
  }
  expect(await save(150)).toContain('总金额现为￥318.00')
  expect(await bills(seller)).toMatchObject({ orderTotal: 0 })
  expect(await save(159)).toBe('操作成功')
  // From now on that is the price of this bill.
  await db.update(product).set({ marketPrice: 9900 }).where(eq(product.id, seller.products[0]!.id))
  expect(await save(159, 3)).toBe('操作成功')
  expect((await bills(seller)).orderList).toMatchObject([{ goodsPrice: '477' }])
})

test('a bill of before the update follows the rules where its sums are theirs', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { salesBillLine } = await import('../../db/schema')
  const { data } = await seller.get('/api/freightTemplateApi/doGetProvince')
  const zhejiang = data.list.flatMap(({ list }) => list).find(({ name }) => name === '浙江')!
  const amounts = { firstNum: 3, firstFreight: 10, continuousNum: 1, continuousFreight: 2 }
  const rule = { type: '1' as const, provinceIds: zhejiang.id, ...amounts }
  await seller.post('/api/freightTemplateApi/addFreightTemplate', rule)
  const { id: buyId } = await addCustomer(seller)
  const { id: orderId } = await written(seller, [1], buyId)
  const taken = async (freight: number, price: number) => {
    await db.update(salesBill).set({ freight, terms: null, typedFreight: null })
    await db.update(salesBillLine).set({ price, typed: true, weight: '', pieces: 1 })
    const { agreeOnFormerBills } = await import('./formerBills')
    await agreeOnFormerBills(db)
    const { data: bill } = await seller.get(`${own}/doGetOrderDetail`, { orderId })
    return [bill.typedFreight, bill.goodsList[0]!.typedPrice, bill.agreed.terms.rule?.firstFreight]
  }
  expect(await taken(1000, 15900)).toEqual([null, null, '10'])
  expect(await taken(1200, 5000)).toEqual(['12', '50', '10'])
})

test('a bill follows its sizes and colours, whatever they are called by now', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  // 红 S, 红 M, 黑 S, 黑 M: the seller finds that the sizes were one off.
  const { id: orderId } = await written(seller, [0, 2, 0, 0])
  const [s, m] = seller.products[0]!.skus.map(({ id }) => id)
  const rename = (id = '', names: { size?: string; color?: string }) =>
    db.update(sku).set(names).where(eq(sku.id, id))
  await rename(m, { size: 'L' })
  await rename(s, { size: 'M' })
  const billed = async () => {
    const { goodsList } = (await seller.get(`${own}/doGetOrderDetail`, { orderId })).data
    return goodsList.map(({ color, sizeList }) =>
      [color, ...sizeList.map(({ size, num }) => `${size} ${num}`)].join(' '),
    )
  }
  expect(await billed()).toEqual(['红 M 0 L 2'])
  for (const id of [s, m]) await rename(id, { color: '玫红' })
  expect(await billed()).toEqual(['玫红 M 0 L 2'])
})

test('billed goods that a partner took off and on again are those in the shop', async () => {
  const { seller, partner } = await people({
    seller: { products: 1 },
    partner: { account: { shopType: '2' }, partnerOf: ['seller'] },
  })
  const mall = '/api/shoppingMall'
  async function listed() {
    await partner.post(`${mall}/addAgentProduct`, { shopProId: seller.products[0]!.id })
    const { data } = await partner.get(`${mall}/doGetProductList`, { shopUserId: partner.id })
    return data.list[0]!.shopProductId
  }
  const shopProId = await listed()
  const { id: orderId } = await written({ ...partner, products: seller.products }, [2])
  await partner.post(`${mall}/deleteProduct`, { shopProId })
  const productId = await listed()
  expect(productId).not.toBe(shopProId)
  const { data } = await partner.get(`${own}/doGetOrderDetail`, { orderId })
  expect(data.goodsList).toMatchObject([{ productId, sizeList: [{ num: 2 }, { num: 0 }] }])
})

test('a company and its staff write in one book', async () => {
  const { head } = await people({ head: { account: { sysLevel: '0' }, products: 1 } })
  const codes = { sysLevel: '88', companyId: head.id, staffName: 'A01 小雅' }
  const { staff } = await people({ staff: { account: codes } })
  const { data } = await head.post(`${company}/getNewOrder`, {})
  const { buyName: name, logisticsNumber: _, ...shared } = form
  const order = {
    ...shared,
    name,
    xsId: data.id,
    khId: '',
    logisticsName: '中通快递',
    ckId: '50',
  }
  const goods = [{ spbmId: head.products[0]!.skus[0]!.id, num: 2, price: 50 }]
  const payment = { expenseItem: '货款', ourAccount: '微信 微信', paymentMethod: '微信' }
  const revenueRecord = { ...payment, amountCollected: 60, moneyRemark: '' }
  const bill = { order: { ...order, staffCode: '', createUserName: '小周' }, goods, revenueRecord }
  const submit = () => head.postJson(`${company}/submitNewOrder`, bill)
  await Promise.all([submit(), submit(), submit()])
  expect(await stockOf(head)).toEqual([3, 5, 5, 5])
  // Its answer was lost, and the sum was corrected before it was sent again.
  bill.revenueRecord.amountCollected = 70
  expect((await submit()).code).toBe('0000000')
  const changed = await head.postJson(`${company}/updateOrder`, {
    ...bill,
    revenueRecord: { ...revenueRecord, amountCollected: '' },
  })
  expect(changed.code).toBe('0000000')

  const seen = await staff.get(`${company}/doGetOrderDetail`, { xsId: data.id })
  expect(seen.data.order).toMatchObject({ goodsPrice: '100', orderPrice: '110' })
  const payments = await staff.get(`${company}/doGetRevenueRecords`, { queryKey: data.orderCode })
  expect(payments.data.list).toMatchObject([
    { amountCollected: '70', orderCode: data.orderCode, ourAccount: '微信' },
  ])
  const { staffList } = (await staff.get(`${company}/getStaffList`, {})).data
  expect(staffList.map((one) => one.name)).toEqual(['head', 'A01 小雅'])
})

test('customers keep the price of their level, whichever other level goes', async () => {
  const { head } = await people({ head: { account: { sysLevel: '0' }, products: 1 } })
  const prices = async (...levels: [name: string, discount: string][]) => {
    await head.postJson('/api/companyApi/updateCompanyLevelConfig', {
      type: '2',
      lists: levels.map(([name, discount]) => ({ name, discount, type: '2', levelCode: '' })),
    })
    const { product } = (
      await head.get(`${company}/doGetProductDetail`, { spxxId: head.products[0]!.id })
    ).data
    const { priceList } = (await head.get(`${company}/doGetPriceList`, {})).data
    return [
      priceList.map(({ key, name }) => key + name).join(' '),
      product.priceOne,
      product.priceTwo,
      product.priceFour,
    ]
  }
  expect(await prices(['老客户', '6'], ['批发', '5'])).toEqual([
    '1老客户 2批发 4零售价',
    '119',
    '100',
    '159',
  ])
  await head.post(`${company}/addCustomer`, {
    accountType: '批发商',
    region: '浙江',
    simplify: '阿芳',
    name: '阿芳女装',
    address: '杭州',
    contactName: '阿芳',
    phone: '13800010001',
    priceType: '老客户',
    priceKey: '1',
  })
  const buysAt = async () =>
    (await head.get(`${company}/getCustomerList`, { queryKey: '' })).data.customerList[0]!.priceType
  expect(await buysAt()).toBe('老客户')
  expect(await prices(['', ''], ['批发', '5'])).toEqual(['2批发 4零售价', '159', '100', '159'])
  expect(await buysAt()).toBe('零售价')
})

test('an article is found by its own number, however many others have it within theirs', async () => {
  const { seller } = await people({ seller: { products: 52 } })
  const { product } = await import('../../db/schema')
  const { refreshListings } = await import('../products/listings')
  for (const [n, { id }] of seller.products.entries())
    await db
      .update(product)
      .set({ code: n ? `${n}8` : '8' })
      .where(eq(product.id, id))
  await refreshListings(db, seller.products)
  const asked = { queryKey: '8' }
  const { productList } = (await seller.get(`${own}/doGetProductByCode`, asked)).data
  expect([productList.length, productList[0]!.productCode]).toEqual([50, '8'])
  const scanned = await seller.get(`${own}/doGetProductByBarCode`, asked)
  expect(scanned.data.product?.productCode).toBe('8')
})

test('bills are found by article number, customer and day', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const customer = await addCustomer(seller)
  const { product } = await import('../../db/schema')
  await db.update(product).set({ code: 'LX-2088' }).where(eq(product.id, seller.products[0]!.id))
  await written(seller, [1, 0, 0, 0], customer.id)
  const found = async (wish: object) => (await bills(seller, wish)).orderTotal
  expect(await found({ queryKey: '208' })).toBe(1)
  expect(await found({ queryKey: '209' })).toBe(0)
  expect(await found({ buyId: customer.id })).toBe(1)
  expect(await found({ startTime: `${day} 00:00:00`, endTime: `${day} 23:59:59` })).toBe(1)
  expect(await found({ startTime: '2027-02-01 00:00:00' })).toBe(0)
})

test('a payment is corrected or deleted until something of it is settled', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const customer = await addCustomer(seller)
  const orderCode = await billedTo(seller, customer.id)
  const { data } = await seller.post(`${own}/doGetRevenueRecordsNumber`, { buyId: customer.id })
  const payment = { id: data.id, buyId: customer.id, orderCode, ourAccount: '微信' }
  const save = (amountCollected: number) =>
    seller.post(`${own}/updateRevenueRecords`, {
      ...payment,
      amountCollected,
      statementDate: day,
      moneyRemark: '定金',
    })
  const listed = async () =>
    (await seller.get(`${own}/doGetRevenueRecords`, { queryKey: '', state: '-1' })).data.list
  expect(await listed()).toEqual([])
  await save(100)
  await save(120.5)
  expect(await listed()).toMatchObject([{ amountCollected: '120.5', buyName: '阿芳女装' }])
  const { examineRecord, settleRecord } = await import('./revenue')
  await expect(settleRecord(db, data.id, 5000)).rejects.toThrow('请先审核')
  await examineRecord(db, data.id)
  await settleRecord(db, data.id, 5000)
  await save(120.5)
  const remove = () => seller.post(`${own}/deleteRevenueRecordsDetailById`, { id: data.id })
  expect((await remove()).msg).toBe('该账单已销账，不能删除')
  await expect(settleRecord(db, data.id, 7051)).rejects.toThrow('销账金额有误')
  await settleRecord(db, data.id, 7050)
  expect(await listed()).toMatchObject([{ writeOffSign: '1', writeOffAmount: '120.5' }])
  expect((await save(1)).msg).toBe('该账单已销账，不能修改')
})

test('a payment names a bill and a sum, but an old one without them can still be corrected', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id: buyId } = await addCustomer(seller)
  const orderCode = await billedTo(seller, buyId)
  const { id } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, { buyId })).data
  const save = async (typed: object) => {
    const payment = { id, buyId, orderCode, ourAccount: '微信', statementDate: day }
    const sums = { amountCollected: 5, moneyRemark: '货款' }
    return (await seller.post(`${own}/updateRevenueRecords`, { ...payment, ...sums, ...typed })).msg
  }
  expect(await save({ orderCode: '2701319999' })).toBe('单号不存在，请核对')
  expect(await save({ amountCollected: 0 })).toBe('请添加金额')
  expect(await save({})).toBe('操作成功')
  // It was noted by mistake.
  expect(await save({ amountCollected: 0 })).toBe('操作成功')
  const old = { billCode: '旧单', amount: 0 }
  await db.update(noted).set(old).where(eq(noted.id, id))
  expect(await save({ orderCode: '旧单', amountCollected: 0 })).toBe('操作成功')
})

test('two people who note the same money are asked, and one of them takes it back', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id: buyId } = await addCustomer(seller)
  const orderCode = await billedTo(seller, buyId)
  const owed = async () =>
    (await seller.get(`${own}/doGetOrderDetailByOrderCode`, { orderCode })).data.owed
  const note = async () => {
    const { id } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, { buyId })).data
    return async (amountCollected: number, confirmed = false) => {
      const payment = { id, buyId, orderCode, ourAccount: '微信', statementDate: day }
      const sent = { ...payment, amountCollected, moneyRemark: '货款', confirmed }
      const { code, msg } = await seller.post(`${own}/updateRevenueRecords`, sent)
      return [code, msg]
    }
  }
  const [first, second] = [await note(), await note()]
  const replies = await Promise.all([first(60), second(60)])
  expect(replies.map(([code]) => code).toSorted()).toEqual(['0000000', '0000010'])
  expect(replies.flat().join()).toContain('该单已收款￥60.00，已付清')
  expect(await owed()).toBe('0')
  const asked = replies[0]![0] === '0000000' ? second : first
  expect(await asked(60, true)).toEqual(['0000000', '操作成功'])
  expect(await owed()).toBe('-60')
  expect(await asked(0)).toEqual(['0000000', '操作成功'])
  expect(await owed()).toBe('0')
})

test('payments tell what they come to, and how much of it came today', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id: known } = await addCustomer(seller)
  const codes = [await billedTo(seller, ''), await billedTo(seller, known)]
  const { dayText, ago, day: aDay } = await import('../../clock')
  const pay = async (orderCode: string, daysAgo: number, amountCollected: number) => {
    // For a name that was only typed on the bill.
    const buyer = { buyId: '', buyName: '阿芳女装' }
    const { id } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, buyer)).data
    const payment = { id, orderCode, buyId: '', ourAccount: '现金', moneyRemark: '货款' }
    const statementDate = dayText(ago(daysAgo * aDay))
    const sent = { ...payment, statementDate, amountCollected }
    return (await seller.post(`${own}/updateRevenueRecords`, sent)).msg
  }
  expect(await pay(codes[0]!, 1, 100)).toBe('操作成功')
  expect(await pay(codes[0]!, 0, 20.5)).toBe('操作成功')
  expect(await pay(codes[1]!, 0, 5)).toBe('操作成功')
  const { data } = await seller.get(`${own}/doGetRevenueRecords`, { queryKey: '' })
  expect(data).toMatchObject({ total: 3, amount: '125.5', today: '25.5' })
})

test('what was paid for a bill was paid by its customer, whoever that is by now', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id: chen } = await addCustomer(seller, '老陈')
  const order = await written(seller, [1])
  const { orderCode } = (await bills(seller)).orderList[0]!
  const wish = { buyId: '', buyName: order.buyName }
  const { id } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, wish)).data
  const payment = { id, orderCode, buyId: '', ourAccount: '微信', statementDate: day }
  const pay = async (amountCollected: number) => {
    const sent = { ...payment, amountCollected, moneyRemark: '货款' }
    return (await seller.post(`${own}/updateRevenueRecords`, sent)).msg
  }
  expect(await pay(20)).toBe('操作成功')
  await seller.postJson(`${own}/updateOrder`, {
    order: { ...order, buyId: chen, buyName: '老陈' },
    goods: goodsOf(seller, [1]),
  })
  const found = async (queryKey: string) =>
    (await seller.get(`${own}/doGetRevenueRecords`, { queryKey })).data.list
  expect(await found('老陈')).toMatchObject([{ buyId: chen, buyName: '老陈' }])
  expect(await found(order.buyName)).toEqual([])
  expect(await pay(30)).toBe('操作成功')
  expect(await found('老陈')).toMatchObject([{ amountCollected: '30' }])

  // Before the update it stayed with whom the bill had named first.
  const former = { customerId: '', customerName: order.buyName, text: order.buyName, words: [] }
  await db.update(noted).set(former).where(eq(noted.id, id))
  const { followFormerCustomers } = await import('./formerBills')
  await followFormerCustomers(db)
  expect(await found('老陈')).toMatchObject([{ buyId: chen, buyName: '老陈' }])
})

test('another sum is examined anew, and one that is settled by then is finished', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const orderCode = await billedTo(seller, '')
  const wish = { buyId: '', buyName: form.buyName }
  const { id } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, wish)).data
  const { examineRecord, settleRecord } = await import('./revenue')
  const signs = async (amountCollected: number) => {
    const payment = { id, orderCode, buyId: '', ourAccount: '微信', statementDate: day }
    const sent = { ...payment, amountCollected, moneyRemark: '货款' }
    await seller.post(`${own}/updateRevenueRecords`, sent)
    const { list } = (await seller.get(`${own}/doGetRevenueRecords`, { queryKey: '' })).data
    return [list[0]!.examineSign, list[0]!.writeOffSign]
  }
  await signs(10)
  await examineRecord(db, id)
  expect(await signs(10)).toEqual(['1', '0'])
  expect(await signs(100)).toEqual(['0', '0'])
  await examineRecord(db, id)
  await settleRecord(db, id, 6000)
  expect(await signs(60)).toEqual(['1', '1'])
})

test('a bill tells what was paid for it in all', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id: buyId } = await addCustomer(seller)
  const orderCode = await billedTo(seller, buyId)
  const orderId = (await bills(seller)).orderList[0]!.id
  const pay = async (ourAccount: string, ...amounts: number[]) => {
    const { id } = (await seller.post(`${own}/doGetRevenueRecordsNumber`, { buyId })).data
    const payment = { id, buyId, orderCode, ourAccount, statementDate: day, moneyRemark: '货款' }
    for (const amountCollected of amounts)
      await seller.post(`${own}/updateRevenueRecords`, {
        ...payment,
        amountCollected,
        confirmed: true,
      })
  }
  const paid = async () =>
    (await seller.get(`${own}/doGetOrderDetail`, { orderId })).data.revenueRecord
  // What was noted by mistake and taken back is no payment.
  await pay('支付宝', 20, 0)
  expect(await paid()).toBeUndefined()
  await pay('现金', 60)
  await pay('微信', 30.5)
  await pay('支付宝', 20, 0)
  expect(await paid()).toMatchObject({ amountCollected: '90.5', ourAccount: '微信' })
})

test('a transfer order adds to the stock once, and a wrong line stops all of it', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { product } = await import('../../db/schema')
  await db.update(product).set({ code: 'LX-1' }).where(eq(product.id, seller.products[0]!.id))
  const rows = [
    ['LX-1', '红', 'S', 4, 30.5],
    ['LX-1', '红', 'M', 1, 30],
  ]
  const wrong = [...rows, ['LX-1', '紫', 'M', 1, 30]]
  expect(await sendGoods(origin, seller, wrong)).toContain('第4行：没有找到')
  expect(await sendGoods(origin, seller, rows)).toContain('已发送，共5件')
  const list = async () =>
    (await seller.get(`${own}/doGetTransferOrderList`, { queryKey: '' })).data
  const { list: orders, newNum } = await list()
  expect([orders[0], newNum]).toMatchObject([{ goods: 'LX-1', pushNum: 5, state: '0' }, 1])
  const { id } = orders[0]!
  expect((await seller.get(`${own}/doGetTransferOrderDetail`, { id })).data.price).toBe('152')
  const receive = () => seller.post(`${own}/pullTransferOrder`, { id })
  await Promise.all([receive(), receive()])
  expect(await stockOf(seller)).toEqual([9, 6, 5, 5])
  expect((await list()).newNum).toBe(0)
})

test('of two products with one article number the one on sale is meant, else neither', async () => {
  const { seller } = await people({ seller: { products: 2 } })
  const { product } = await import('../../db/schema')
  const [first, second] = seller.products as [
    (typeof seller.products)[0],
    (typeof seller.products)[0],
  ]
  await db.update(product).set({ code: 'K1' }).where(eq(product.ownerId, seller.id))
  const send = () => sendGoods(origin, seller, [['K1', '红', 'S', 7, 30]])
  expect(await send()).toContain(`${first.name}、${second.name}`)
  await db.update(product).set({ state: '0' }).where(eq(product.id, second.id))
  expect(await send()).toContain('已发送，共7件')
  const { list } = (await seller.get(`${own}/doGetTransferOrderList`, { queryKey: '' })).data
  await seller.post(`${own}/pullTransferOrder`, { id: list[0]!.id })
  expect(await stockOf(seller)).toEqual([12, 5, 5, 5])
})

test('a shop that has become a company gets no more transfer orders, and receives those on their way', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const rows = [[seller.products[0]!.name, '红', 'S', 7, 30]]
  expect(await sendGoods(origin, seller, rows)).toContain('已发送，共7件')
  const { url } = (await seller.post(`${own}/doGetTransferOrderUrl`, {})).data
  const { changeAccount } = await import('../accounts/accounts')
  await changeAccount(db, seller.id, { sysLevel: '0' })
  expect(await sendGoods(origin, seller, rows)).toContain('不再接收调拨单')
  // Whoever opens the page learns it before they choose a file.
  const page = await (await fetch(new URL(url, origin))).text()
  expect([page.includes('不再接收调拨单'), page.includes('<form')]).toEqual([true, false])
  const { list, newNum } = (await seller.get(`${own}/doGetTransferOrderList`, { queryKey: '' }))
    .data
  expect(newNum).toBe(1)
  const received = await seller.post(`${own}/pullTransferOrder`, { id: list[0]!.id })
  expect([received.code, (await stockOf(seller))[0]]).toEqual(['0000000', 12])
})

type Texts = Record<string, string>
/** A text for each field that takes any. */
function textsFor(fields: object): Texts {
  const schemas = fields as Record<string, { safeParse: (value: unknown) => { data?: unknown } }>
  const names = Object.keys(schemas).filter((name) => schemas[name]!.safeParse('字').data === '字')
  return Object.fromEntries(names.map((name, n) => [name, `字${n}`]))
}
async function rowOf(seller: Person, path: string) {
  const headers = signedHeaders(seller.user.token)
  const sheet = await fetch(`${origin}${path}?queryKey=&buyId=`, { headers })
  return (await readSpreadsheet(Buffer.from(await sheet.arrayBuffer())))[1]
}
const allOf = (texts: Texts) => expect.arrayContaining(Object.values(texts))

test('every text on a bill is kept, listed and exported', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { openOrderApi } = await import('@contract/families/openOrderApi')
  const { shape } = openOrderApi.submitNewOrder.fields.order as unknown as { shape: object }
  const { buyId: _, version: __, draftId: ___, ...texts } = textsFor(shape)
  const { id } = (await seller.post(`${own}/getNewOrder`, {})).data
  const order = { ...form, ...texts, id, buyId: '' }
  const goods = goodsOf(seller, [1])
  expect((await seller.postJson(`${own}/submitNewOrder`, { order, goods })).msg).toBe('操作成功')
  expect((await bills(seller)).orderList[0]).toMatchObject(texts)
  const { address: ____, ...listed } = texts
  expect(await rowOf(seller, `${own}/exportOrderList`)).toEqual(allOf(listed))
})

test('every text of a customer and of a payment is kept, listed and exported', async () => {
  const { head } = await people({ head: { account: { sysLevel: '0' }, products: 1 } })
  const { dravikApi } = await import('@contract/families/dravikApi')
  // A level has the name that the company gives it.
  const { priceType: _, ...customer } = textsFor(dravikApi.addCustomer.fields)
  customer.phone = '13800010001'
  await head.post(`${company}/addCustomer`, { ...customer, priceType: '', priceKey: '4' } as never)
  const { customerList } = (await head.get(`${company}/getCustomerList`, { queryKey: '' })).data
  expect(customerList[0]).toMatchObject(customer)
  const { simplify: __, ...exported } = customer
  expect(await rowOf(head, `${company}/exportCustomerList`)).toEqual(allOf(exported))

  const orderCode = await billedTo(head, '')
  const wish = { khId: '', name: form.buyName }
  const { id: ssId } = (await head.post(`${company}/doGetRevenueRecordsNumber`, wish)).data
  const texts = textsFor(dravikApi.updateRevenueRecords.fields)
  const { khId: ___, version: ____, draftId: _____, ...typed } = texts
  const payment: Texts = { ...typed, orderCode }
  const sums = { ssId, khId: '', statementDate: day, amountCollected: 5 }
  await head.post(`${company}/updateRevenueRecords`, { ...payment, ...sums } as never)
  const { list } = (await head.get(`${company}/doGetRevenueRecords`, { queryKey: '' })).data
  expect(list[0]).toMatchObject(payment)
  expect(await rowOf(head, `${company}/exportRevenueRecords`)).toEqual(allOf(payment))
})
