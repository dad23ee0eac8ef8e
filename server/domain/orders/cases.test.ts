import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { afterSaleStates } from '@contract/rules/afterSale'
import { keysOf } from '@contract/rules/steps'
import { caseTabs } from '@/areas/orders/cases/caseScreens'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  ordered,
  ordersIn,
  payFromWallet,
  receive,
  ship,
  underTabs,
} from '../../../tests/trading'

const { db, people } = await testServer()
const { address, afterSale, notice, shop, sku } = await import('../../db/schema')
const { balanceOf } = await import('../wallet/wallet')

afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const rich = { canSpend: 1000 }
const balances = (...whom: Person[]) => Promise.all(whom.map(({ id }) => balanceOf(db, id)))
const read = (who: Person, afterSaleId: string) =>
  who.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })
const review = (who: Person, afterSaleId: string, type: '1' | '2', more = {}) =>
  who.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId, type, ...more })
const told = async (who: Person) =>
  (await db.select().from(notice).where(eq(notice.userId, who.id))).map(({ title }) => title)

/** Two sizes in a partner's shop, 159 each, of which the supplier gets 120. */
async function boughtTwo(buyer: Person, partner: Person, supplier: Person, expertId = '') {
  const [source] = supplier.products
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, source!.id))
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: source!.id })
  const front = await partner.get('/api/shoppingMall/doGetProductList', { shopUserId: partner.id })
  const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', {
    productId: front.data.list[0]!.shopProductId,
    expertId,
    list: source!.skus.slice(0, 2).map(({ id: skuId }) => ({
      skuId,
      num: 1,
    })),
  })
  return made.data.orderId
}

test('one of two sizes comes back: its share of the price, the coupon and the commission', async () => {
  const { supplier, partner, buyer, stranger } = await people({
    supplier: { products: 1, address: true },
    partner: { account: { shopType: '2' }, partnerOf: ['supplier'] },
    buyer: { ...rich, coupon: { of: 'supplier', amount: 20, from: 100 } },
    stranger: {},
  })
  const orderId = await boughtTwo(buyer, partner, supplier)
  const coupons = await buyer.get('/api/couponApi/doGetMyCouponByOrderId', { orderId })
  const couponId = coupons.data.list[0]!.id
  await buyer.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  await payFromWallet(buyer, orderId, '298')
  await ship(supplier, orderId)
  await receive(buyer, orderId)
  const [sold, earned] = (await balances(supplier, partner)) as [number, number]
  expect(sold + earned).toBe(29800)

  const { id } = await askForMoney(buyer, orderId, 0, '2')
  const seen = await Promise.all([buyer, supplier, partner].map((one) => read(one, id)))
  const commission = String(earned / 200)
  expect(seen.map(({ data }) => [data.returnPrice, data.rebate])).toEqual([
    ['149', ''],
    ['149', commission],
    ['149', commission],
  ])
  expect((await read(stranger, id)).msg).toBe('售后申请不存在')
  expect((await review(partner, id, '1')).msg).toBe('售后申请不存在')

  const [home] = await db.select().from(address).where(eq(address.userId, supplier.id))
  await review(supplier, id, '1', { receivingId: home!.id })
  const label = { afterSaleId: id, logisticsCode: 'zhongtong', logisticsNumber: 'ZT 1' }
  await buyer.post('/api/afterSaleApi/afterSaleReturnGoods', label)
  const hide = () => supplier.post('/api/afterSaleApi/sellerDeletedAfterSale', { afterSaleId: id })
  expect((await hide()).msg).toBe('买家已寄回商品')
  const received = { afterSaleId: id }
  const both = await Promise.all(
    [1, 2].map(() => supplier.post('/api/afterSaleApi/afterSaleConfirmReceipt', received)),
  )
  expect(both.map(({ code }) => code === '0000000').toSorted()).toEqual([false, true])
  expect(await balances(buyer, supplier, partner)).toEqual([100000 - 14900, sold / 2, earned / 2])
  expect((await read(buyer, id)).data).toMatchObject({
    state: '5',
    returnPrice: '149',
    logisticsName: '中通快递',
    logisticsNumber: 'ZT1',
  })

  expect((await hide()).code).toBe('0000000')
  const lists = await Promise.all([
    supplier.get('/api/afterSaleApi/doGetMyAfterSaleListBySupplier'),
    partner.get('/api/afterSaleApi/doGetMyAfterSaleListByDistributor', { queryState: 4 }),
    partner.get('/api/afterSaleApi/doGetMyAfterSaleListByDistributor', { queryState: 3 }),
    buyer.get('/api/afterSaleApi/doGetMyAfterSaleListBuyId'),
  ])
  expect(lists.map(({ data }) => data.list.length)).toEqual([0, 1, 0, 1])
  expect(await told(supplier)).toContain('买家已寄回商品，收货后请退款')
  expect(await told(buyer)).toContain('退款成功，￥149.00已原路退回')
})

test('each tab of the seller holds the refunds of its name, and no other', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, stock: 9 },
    buyer: { ...rich, balance: 2000 },
  })
  const standing = keysOf(afterSaleStates).map((state) => {
    const stand = async (orderId: string) => {
      await payFromWallet(buyer, orderId)
      const { id } = await askForMoney(buyer, orderId)
      await db.update(afterSale).set({ state }).where(eq(afterSale.id, id))
    }
    return [state, stand]
  })
  const made = await ordersIn(Object.fromEntries(standing), () => ordered(buyer, seller))
  const labels = caseTabs.supplier!
  const shown = await underTabs(made, { labels, codes: [...labels.keys()] }, (queryState) =>
    seller.get('/api/afterSaleApi/doGetMyAfterSaleListBySupplier', { queryState }),
  )
  expect(shown).toEqual({
    全部: keysOf(afterSaleStates),
    待处理: ['applied'],
    待买家寄回: ['approved'],
    待退款: ['owed', 'posted'],
    退款成功: ['refunded'],
    驳回: ['rejected'],
  })
})

test('what was paid in two ways comes back by both', async () => {
  const { supplier, partner } = await people({
    supplier: { products: 1 },
    partner: { account: { shopType: '2' }, partnerOf: ['supplier'], ...rich, goodsMoney: 100 },
  })
  const orderId = await boughtTwo(partner, partner, supplier)
  const paid = await partner.post('/api/mallOrderApi/orderMixedPayment', {
    orderId,
    remark: '',
    payPassword: '123456',
    balance: '140',
    distributorPrice: '100',
  })
  expect(paid.code).toBe('0000000')
  const { id } = await askForMoney(partner, orderId)
  await review(supplier, id, '1')
  const loan = await partner.post('/api/shoppingMall/doGetLoan')
  expect([loan.data.surplusPrice, ...(await balances(partner))]).toEqual([
    '50',
    100000 - 14000 + 7000,
  ])
})

test('the last item that is asked back before shipping takes the freight along, and says so', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller)
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId, freight: '8' })
  await payFromWallet(buyer, orderId)
  const { id, orderDetailId } = await askForMoney(buyer, orderId)
  expect((await review(seller, id, '2')).msg).toBe('请输入驳回原因')
  await review(seller, id, '2', { examineRemark: '已经打包' })
  expect((await review(seller, id, '1')).msg).toBe('该申请已被驳回')

  const again = await askForMoney(buyer, orderId)
  expect(again).toMatchObject({ orderDetailId })
  expect((await read(seller, again.id)).data.returnPrice).toBe('167')
  await review(seller, again.id, '1')
  expect((await read(buyer, again.id)).data.returnPrice).toBe('167')
  expect(await balances(buyer)).toEqual([100000])
})

test('an expert follows the orders and cases of those they brought, with the own part of them', async () => {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1 },
    partner: { partnerOf: ['supplier'] },
    buyer: rich,
  })
  await db.update(shop).set({ expertPercent: '10' }).where(eq(shop.userId, partner.id))
  const ofPartner = { account: { shopType: '2', isExpert: true, jumpShopId: partner.id } }
  const { expert, other } = await people({ expert: ofPartner, other: ofPartner })
  const orderId = await boughtTwo(buyer, partner, supplier, expert.id)
  await payFromWallet(buyer, orderId)
  const { id } = await askForMoney(buyer, orderId)

  const seenBy = async (who: Person) => {
    const { data } = await who.get('/api/shoppingMall/doGetUserInfo')
    const orders = await who.get('/api/mallOrderApi/doGetMySalesOrderListByDistributor', {})
    const cases = await who.get('/api/afterSaleApi/doGetMyAfterSaleListByDistributor')
    return [
      Object.values(data.distributionOrder!).join(),
      orders.data.list.map(({ orderRebate }) => orderRebate).join(),
      cases.data.list.map(({ rebate }) => rebate).join(),
    ]
  }
  expect(await seenBy(expert)).toEqual(['1,0,1,0,1', '31.8', '15.9'])
  expect(await seenBy(partner)).toEqual(['1,0,1,0,1', '78', '39'])
  expect(await seenBy(other)).toEqual(['0,0,0,0,0', '', ''])
  expect((await read(expert, id)).data).toMatchObject({ orderId, rebate: '15.9' })
  expect((await read(other, id)).msg).toBe('售后申请不存在')
  expect((await review(expert, id, '1')).msg).toBe('售后申请不存在')
  // What was given back earns nobody anything.
  await review(supplier, id, '1')
  expect((await seenBy(expert))[1]).toBe('15.9')
  expect((await seenBy(partner))[1]).toBe('39')
})
