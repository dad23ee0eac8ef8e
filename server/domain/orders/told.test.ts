/*
 * Orders are driven through their stages over the API, and the notices that each side then finds
 * are compared with the exact titles expected. One helper reads what is new for a person, so each
 * reading starts where the last one ended. The first test runs a table of cases on orders settled
 * outside the app, the second looks at who hears of a payment, and the third at where returned
 * goods go. Since unread notices pile up, a reading at the wrong moment shifts titles from one
 * case into the next.
 */
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billFor,
  closeOrder,
  orderFromAlbum,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'

const { people } = await testServer()

/** The notices of orders that somebody hasn't heard before, the oldest first. */
async function news(person: Person) {
  // The tests count on this request marking what it lists as read: nothing else here does, and yet
  // each case expects its own notices alone. The list comes with the newest first, hence the
  // reversal below.
  const { data } = await person.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  const fresh = data.list.filter(({ isRead }) => !isRead)
  return fresh.map(({ title }) => title).toReversed()
}
const newOrder = '您有新订单，买家选择线下支付'

test('both sides hear of orders that they settle between themselves', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, posts: 1, stock: 50, shop: { offline: true } },
    buyer: { address: true },
  })
  // Whoever looks at the checkout and leaves it troubles nobody.
  const leftCheckout = () => ordered(buyer, seller)
  const onMall = async () => {
    const orderId = await leftCheckout()
    // Saving a remark, even a blank one, is what makes the checkout an order that its seller hears
    // of. The second remark must not announce it again, so the cases below expect a single notice
    // of a new order.
    for (const remark of ['', '周五前要'])
      await buyer.post('/api/mallOrderApi/updateOrderRemark', { orderId, remark })
    return orderId
  }
  const fromAlbum = async () => (await orderFromAlbum(buyer, seller)).data.orderId
  const cancel = (orderId: string) =>
    buyer.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' })
  const close = (by: Person) => (orderId: string) =>
    by.post('/api/orderApi/closeMyOrder', { orderId })
  const reprice =
    (path: '/api/mallOrderApi/modifyOrderAmount' | '/api/orderApi/updateOrderAmountV2') =>
    (orderId: string) =>
      seller.post(path, { orderId, goodsPrice: '50', freight: '0' })
  // Three pieces come to the 597.00 that the buyer is told below, which is 199.00 for each.
  const recount = (orderId: string) => {
    const size = { productId: seller.posts[0]!.id, color: '红', size: 'M' }
    return seller.post('/api/orderApi/updateOrderDetailSku', { orderId, ...size, num: 3 })
  }

  const told = []
  // The first entry of each case makes the order and the others are steps on it, run in turn. The
  // results below stand in the same order as these cases.
  for (const [make, ...steps] of [
    [leftCheckout, cancel],
    [onMall, reprice('/api/mallOrderApi/modifyOrderAmount'), cancel],
    [onMall, (orderId: string) => closeOrder(seller, orderId)],
    [fromAlbum, reprice('/api/orderApi/updateOrderAmountV2'), close(buyer)],
    [fromAlbum, recount, close(buyer)],
    [fromAlbum, close(seller)],
    [() => billFor(buyer, seller), close(buyer)],
  ] as const) {
    const orderId = await make()
    for (const step of steps) await step(orderId)
    // Both are read after the last step, the seller first. This also empties their unread notices
    // for the next case.
    told.push([await news(seller), await news(buyer)])
  }
  const repriced = '卖家已修改订单价格，应付￥50.00'
  // Whoever acts isn't told of it: a buyer who cancels is missing on the right, and a seller who
  // closes is missing on the left.
  expect(told).toEqual([
    [[], []],
    [[newOrder, '买家已取消订单'], [repriced]],
    [[newOrder], ['商家已关闭订单']],
    [[newOrder, '买家已取消订单'], [repriced]],
    [[newOrder, '买家已取消订单'], ['卖家已修改订单价格，应付￥597.00']],
    [[newOrder], ['商家已关闭订单']],
    [['买家已取消订单'], ['seller为您开了采购单，￥198.00待付款']],
  ])
})

test('staff hear of what was bought in their own shop', async () => {
  const { head, buyer } = await people({
    head: { account: { sysLevel: '0' }, products: 1 },
    buyer: { canSpend: 500 },
  })
  // The staff need a second call, because their companyId is known only once the head exists.
  const { clerk, other } = await people({
    clerk: { account: { sysLevel: '88', companyId: head.id } },
    other: { account: { sysLevel: '88', companyId: head.id } },
  })
  const [{ id: productId, skus }] = head.products as [(typeof head.products)[0]]
  const wish = { productId, staffId: clerk.id, list: [{ skuId: skus[0]!.id, num: 1 }] }
  await payFromWallet(
    buyer,
    (await buyer.postJson('/api/mallOrderApi/orderSubmit', wish)).data.orderId,
  )
  const paid = '买家已付款，请尽快发货'
  // The clerk hears of it as the one named in staffId. The colleague belongs to the same company
  // and still hears nothing.
  expect(await Promise.all([head, clerk, other].map(news))).toEqual([[paid], [paid], []])
})

test('goods that staff allow to come back go to their company, which hears where', async () => {
  const { head, buyer } = await people({
    head: { account: { sysLevel: '0' }, products: 1, address: true },
    buyer: { canSpend: 500 },
  })
  const codes = { sysLevel: '88', companyId: head.id, staffName: '小雅' }
  const { clerk } = await people({ clerk: { account: codes } })
  const home = { type: '1', name: '小雅', phone: '13900000077', address: '家里' } as const
  const region = { province: '330000', city: '330100', region: '330106' }
  await clerk.post('/api/userInfoApi/addReceiving', { ...home, ...region, id: '' })
  const addresses = async (userId: string) =>
    (await clerk.get('/api/userInfoApi/doGetReceivingList', { userId, type: '1' })).data.list
  // The clerk can list the company's addresses as well as their own, so both ids are at hand for
  // the answers below.
  const [[own], [companys]] = [await addresses(clerk.id), await addresses(head.id)]

  const [{ id: productId, skus }] = head.products as [(typeof head.products)[0]]
  const wish = { productId, staffId: clerk.id, list: [{ skuId: skus[0]!.id, num: 1 }] }
  const goesTo = async (receivingId: string) => {
    const { orderId } = (await buyer.postJson('/api/mallOrderApi/orderSubmit', wish)).data
    await payFromWallet(buyer, orderId)
    await ship(clerk, orderId)
    await receive(buyer, orderId)
    const { id: afterSaleId } = await askForMoney(buyer, orderId, 0, '2')
    // The notices of the purchase and of the wish are read away here, so that the last check finds
    // nothing but the one about the clerk's consent.
    await news(head)
    const answer = { afterSaleId, type: '1', receivingId } as const
    await clerk.post('/api/afterSaleApi/reviewAfterSalesApplication', answer)
    const { data } = await buyer.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })
    return data.allAddress
  }
  // An app that is open since yesterday still names their home.
  for (const { id } of [companys!, own!]) {
    // The second round sends the id of the clerk's home, and the goods must go to the company all
    // the same.
    expect(await goesTo(id)).toBe(companys!.allAddress)
    expect(await news(head)).toEqual(['员工小雅已同意买家退货'])
  }
})
