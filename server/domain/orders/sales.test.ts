/*
 * Drives sales through the test server and checks what the statistics then tell the supplier, a
 * partner, an expert and the staff. Each test makes its own people, buys and pays as the buyer,
 * and in most cases compares the totals of `summary` with the rows of `list`. Refunds and closed
 * orders follow the purchases, because totals and rows have to drop the same goods. The last test
 * reads the shares from the database instead. Goods cost 159 yuan apiece, or 15900 in the cents of
 * the tables, and the expected sums derive from that.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import {
  askForMoney,
  closeOrder,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import { share, shop as shops, sku, staffMember } from '../../db/schema'

/**
 * One server and one database serve all tests here. Their figures stay apart because each test
 * reads the statistics of accounts it has just created.
 */
const { people, db } = await testServer()

const summary = async (who: Person) =>
  (await who.get('/api/shoppingMall/doGetSalesStatisticsHome')).data
/**
 * Type '1' asks for the caller's own sales, '2' for those that partners made with the caller's
 * goods. Rows come latest payment first, so expectations list them in that order.
 */
const list = async (who: Person, type: '1' | '2', queryType: '1' | '2' | '3' = '1') => {
  const path = '/api/shoppingMall/doGetSalesStatisticsList'
  return (await who.get(path, { type, queryType })).data.list
}

test('own sales and those of partners are told apart, from the payment to the refund', async () => {
  const { seller, partner, buyer } = await people({
    seller: { products: 1 },
    partner: { partnerOf: ['seller'] },
    buyer: { canSpend: 5000 },
  })
  // The partner gets the goods for 12000 cents, so a sale at 159 yuan leaves 120 to the supplier
  // and 39 to the partner.
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, seller.products[0]!.id))
  await payFromWallet(buyer, await ordered(buyer, seller, 2))

  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: seller.products[0]!.id })
  const shop = { shopUserId: partner.id }
  const [row] = (await buyer.get('/api/shoppingMall/doGetProductList', shop)).data.list
  // The partner was created without products. This copy carries the id of the listing in the
  // partner's shop, so that the next order is placed there and not with the seller directly.
  const theirs = {
    ...partner,
    products: [{ ...seller.products[0]!, id: row!.shopProductId }],
  }
  const orderId = await ordered(buyer, theirs, 1)
  await payFromWallet(buyer, orderId)

  // The direct order makes 2 × 159 = 318, the one through the partner adds 120 as distribution. A
  // turnover of 318 rather than 477 shows that the two aren't mixed.
  expect(await summary(seller)).toMatchObject({
    allProfit: '318',
    dayProfit: '318',
    allSales: 2,
    allSalesVolume: '318',
    allUserNum: 1,
    distributionProfit: '120',
    distributionAllSales: 1,
  })
  // For the partner the same sale is an own one, with the full 159 as turnover and just the
  // commission as profit.
  expect(await summary(partner)).toMatchObject({
    allProfit: '39',
    allSales: 1,
    allSalesVolume: '159',
    distributionProfit: '0',
  })
  expect(await list(seller, '1', '3')).toMatchObject([
    { price: '318', profit: '318', state: '1', num: 2, phone: '138****0001' },
  ])
  expect(await list(seller, '2')).toMatchObject([
    { orderId, price: '159', profit: '120', partnerCommission: '39', num: 1 },
  ])
  expect(await list(partner, '1')).toMatchObject([{ profit: '39', incomeName: '分销佣金' }])
  // The clerk works for the seller's company but brought in neither sale, so both lists have to be
  // empty.
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: seller.id } } })
  expect([await list(clerk, '1'), await list(clerk, '2')]).toEqual([[], []])

  // Type '1' holds the direct order alone, which makes its row the source of the order id. Receipt
  // releases the money and moves the row from state '1' to '2'.
  const [own] = await list(seller, '1')
  await ship(seller, own!.orderId)
  await receive(buyer, own!.orderId)
  expect(await list(seller, '1')).toMatchObject([{ state: '2' }])

  // What goes back counts for nobody any more.
  const { id: afterSaleId } = await askForMoney(buyer, orderId)
  const granted = { afterSaleId, type: '1', examineRemark: '' } as const
  // Once the refund is granted the sale leaves the sums, while its row stays, with state '3' and
  // no profit.
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  expect(await list(seller, '2')).toMatchObject([{ state: '3', profit: '0' }])
  const none = { distributionProfit: '0', distributionAllSales: 0 }
  expect(await summary(seller)).toMatchObject({ allProfit: '318', allSales: 2, ...none })
  expect(await summary(partner)).toMatchObject({ allProfit: '0', allSales: 0, allSalesVolume: '0' })
  expect(await faultsInBooks(db)).toEqual([])
})

test('a sale without a commission is a sale, and an expert’s sums are those of the rows below', async () => {
  const { seller, partner, buyer } = await people({
    seller: { products: 1 },
    partner: { partnerOf: ['seller'] },
    buyer: { canSpend: 5000 },
  })
  const [product] = seller.products
  const priceOf = (partnerPrice: number) =>
    db.update(sku).set({ partnerPrice }).where(eq(sku.productId, product!.id))
  // With the partner price equal to the sale price the commission is 159 − 159 = 0. The row must
  // still appear and go from state '1' to '2' as usual.
  await priceOf(15900)
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: product!.id })
  const shopOf = { shopUserId: partner.id }
  const [row] = (await buyer.get('/api/shoppingMall/doGetProductList', shopOf)).data.list
  const front = { ...partner, products: [{ ...product!, id: row!.shopProductId }] }
  const orderId = await ordered(buyer, front, 1)
  await payFromWallet(buyer, orderId)
  expect(await list(partner, '1')).toMatchObject([{ price: '159', profit: '0', state: '1' }])
  await ship(seller, orderId)
  await receive(buyer, orderId)
  expect(await list(partner, '1')).toMatchObject([{ profit: '0', state: '2' }])

  // The expert is due a tenth from here on. The earlier order names no expert and must stay out of
  // these sums.
  await db.update(shops).set({ expertPercent: '10' }).where(eq(shops.userId, seller.id))
  const { expert } = await people({
    expert: { account: { isExpert: true, jumpShopId: seller.id } },
  })
  const buy = async (num: number) => {
    const goods = { productId: product!.id, list: [{ skuId: product!.skus[0]!.id, num }] }
    const wish = { ...goods, expertId: expert.id }
    const bought = (await buyer.postJson('/api/mallOrderApi/orderSubmit', wish)).data.orderId
    await payFromWallet(buyer, bought)
    return bought
  }
  await buy(2)
  const second = await buy(1)
  // Orders of 2 and 1 pieces make 318 + 159 = 477, a tenth of which is 47.7. The same buyer paid
  // both and counts once.
  const sums = { allProfit: '47.7', allSales: 3, daySales: 3, allUserNum: 1, allSalesVolume: '477' }
  expect(await summary(expert)).toMatchObject(sums)
  expect(await list(expert, '1')).toMatchObject([
    { price: '159', profit: '15.9' },
    { price: '318', profit: '31.8' },
  ])
  await closeOrder(seller, second)
  expect(await summary(expert)).toMatchObject({ allSales: 2, allSalesVolume: '318' })
})

test('a sale of which a part went back stands in the rows with what the sums count', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1 },
    buyer: { canSpend: 5000 },
  })
  const [{ id: productId, skus }] = seller.products as [Person['products'][number]]
  // One piece of the first SKU and two of the second, 3 × 159 = 477 in all.
  const goods = { productId, list: [1, 2].map((num, n) => ({ skuId: skus[n]!.id, num })) }
  const { orderId } = (await buyer.postJson('/api/mallOrderApi/orderSubmit', goods)).data
  await payFromWallet(buyer, orderId)
  const { id: afterSaleId } = await askForMoney(buyer, orderId)
  const granted = { afterSaleId, type: '1', examineRemark: '' } as const
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  // The item with one piece went back, so 2 pieces and 318 are left. The row below has to say the
  // same, and its state stays '1' because the rest of the money is still held.
  expect(await summary(seller)).toMatchObject({ allSales: 2, allSalesVolume: '318' })
  expect(await list(seller, '1')).toMatchObject([
    { num: 2, price: '318', profit: '318', state: '1' },
  ])
})

test('goods that a coupon paid in full are sold, until they are given back', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1 },
    buyer: { canSpend: 1, coupon: { of: 'seller', amount: 500, from: 0 } },
  })
  const orderId = await ordered(buyer, seller, 2)
  // The coupon is applied to an existing order, so it comes after the order and before the
  // payment. Its 500 cover the whole 318.
  const coupons = await buyer.get('/api/couponApi/doGetMyCouponByOrderId', { orderId })
  const couponId = coupons.data.list[0]!.id
  await buyer.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  await payFromWallet(buyer, orderId)
  // No money moved, yet two pieces were sold: a price of '0' must not pass for a sale that was
  // given back.
  expect(await list(seller, '1')).toMatchObject([{ price: '0', num: 2, state: '1' }])
  expect(await summary(seller)).toMatchObject({ allSales: 2, allSalesVolume: '0' })
  await closeOrder(seller, orderId)
  expect(await list(seller, '1')).toMatchObject([{ state: '3' }])
  expect(await summary(seller)).toMatchObject({ allSales: 0 })
  expect(await faultsInBooks(db)).toEqual([])
})

test('each of two employees earns on what was bought through the own shop, though all is one order', async () => {
  const { head, buyer } = await people({
    head: { account: { sysLevel: '0' }, products: 2 },
    buyer: { canSpend: 500 },
  })
  const codes = { account: { sysLevel: '88', companyId: head.id } }
  const { ann, ben } = await people({ ann: codes, ben: codes })
  // Ten percent of a piece at 15900 cents is the 1590 expected below.
  const terms = { companyId: head.id, percent: '10', createTime: new Date() }
  for (const { id: userId } of [ann, ben])
    await db.insert(staffMember).values({ ...terms, userId, name: userId })
  const rows = [ann, ben].map(({ id: staffId }, n) => {
    const { id: productId, skus } = head.products[n]!
    return { userId: buyer.id, sellerId: head.id, productId, skuId: skus[0]!.id, staffId, num: 1 }
  })
  await buyer.postJson('/api/shoppingMall/insertShopCar', rows as never)
  // The cart as a whole names the first employee. That must not override the row that names the
  // second.
  const cart = { staffId: ann.id, list: rows }
  const { orderId } = (await buyer.postJson('/api/mallOrderApi/shopCarSubmit', cart as never)).data
  await payFromWallet(buyer, orderId)
  const shares = await db.select().from(share).where(eq(share.ofId, orderId))
  // One inner list per employee, so a missing share fails the comparison just as a doubled one
  // does.
  const earned = [ann, ben].map(({ id }) =>
    shares.filter(({ staffId }) => staffId === id).map(({ staffEarnings }) => staffEarnings),
  )
  expect(earned).toEqual([[1590], [1590]])
})
