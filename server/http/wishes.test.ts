import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../tests/books'
import type { Person } from '../../tests/people'
import { testServer } from '../../tests/server'
import { askForMoney, closeOrder, payFromWallet, receive, ship } from '../../tests/trading'

const { db, people, moveClock } = await testServer()
const { now } = await import('../clock')
const { closeUnpaidOrders } = await import('../domain/orders/end')
const { balanceOf } = await import('../domain/wallet/wallet')

const rich = { canSpend: 5000 }
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const addressOf = async (who: Person) =>
  (await who.get('/api/userInfoApi/doGetReceivingList', { userId: who.id, type: '1' })).data.list
const addAddress = (who: Person) =>
  who.post('/api/userInfoApi/addReceiving', {
    type: '1',
    name: '二号',
    phone: '13900000000',
    address: '文三路 1 号',
    isDefault: '0',
    province: '330000',
    city: '330100',
    region: '330106',
    id: '',
    requestId: 'address',
  })

/** The contents of the album's cart, by pieces. */
const inCart = async (who: Person) =>
  (await who.get('/api/shopCarApi/doGetMyShopCarList')).data.list.flatMap(({ list }) =>
    list.map(({ total }) => total),
  )
const putInCart = (who: Person, seller: Person, requestId: string) =>
  who.postJson('/api/shopCarApi/insertShopCar', {
    list: [{ productId: seller.posts[0]!.id, color: '红', size: 'M', num: 1 }],
    requestId,
  })
async function orderPosts(
  who: Person,
  requestId: string,
  of: { from: Person } | { again: string },
) {
  const receivingId = (await addressOf(who))[0]!.id
  const goods =
    'again' in of
      ? { oldOrderId: of.again }
      : { list: [{ sellerId: of.from.id, productId: of.from.posts[0]!.id, color: '红' }] }
  const payment = { paymentMethod: '4', payPassword: '123456', receivingId, remark: '' } as const
  const wish = { ...payment, ...goods, requestId }
  const reply = await who.postJson('/api/shopCarV2Api/shopCarSubmitOrder', wish)
  expect(reply.msg).toBe('操作成功')
  return reply.data.orderId
}
const buyOne = async (who: Person, seller: Person, requestId = 'buy', nth = 0) => {
  const { id: productId, skus } = seller.products[nth]!
  const wish = { productId, list: [{ skuId: skus[0]!.id, num: 1 }], requestId }
  return (await who.postJson('/api/mallOrderApi/orderSubmit', wish)).data.orderId
}

test('what was ordered is neither ordered nor paid again, whatever its buyer takes away', async () => {
  const { seller, buyer } = await people({
    seller: { products: 2, posts: 1 },
    buyer: { ...rich, follows: ['seller'] },
  })
  await putInCart(buyer, seller, 'put')
  const first = await orderPosts(buyer, 'first', { from: seller })
  const wishes = async () => [
    await orderPosts(buyer, 'again', { again: first }),
    await buyOne(buyer, seller),
    await balanceOf(db, buyer.id),
  ]
  const other = await buyOne(buyer, seller, 'other', 1)
  const made = await wishes()
  await addAddress(buyer)
  const unused = (await addressOf(buyer)).find(({ name }) => name === '二号')!
  const deeds = {
    address: () => buyer.post('/api/userInfoApi/deleteReceiving', { id: unused.id }),
    follow: () => buyer.post('/api/friendsApi/cancelFollowUser', { friendUserId: seller.id }),
    order: () => buyer.post('/api/mallOrderApi/cancelOrder', { orderId: other, reason: '' }),
    cart: () => putInCart(buyer, seller, 'more'),
    line: () =>
      buyer.postJson('/api/shopCarApi/deleteShopCar', {
        list: [{ productId: seller.posts[0]!.id, color: '红' }],
      }),
  }
  for (const [name, deed] of Object.entries(deeds)) {
    expect([name, (await deed()).msg]).toEqual([name, '操作成功'])
    expect([name, ...(await wishes())]).toEqual([name, ...made])
  }
})

const paid = async (buyer: Person, orderId: string) => {
  expect((await payFromWallet(buyer, orderId)).code).toBe('0000000')
}
test.each<[string, (buyer: Person, seller: Person, orderId: string) => Promise<unknown>]>([
  [
    'taken back by its buyer',
    (buyer, _, orderId) => buyer.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' }),
  ],
  ['closed by its seller', (_, seller, orderId) => closeOrder(seller, orderId)],
  [
    'paid and closed by its seller',
    async (buyer, seller, orderId) => {
      await paid(buyer, orderId)
      await closeOrder(seller, orderId)
    },
  ],
  [
    'refunded after its receipt',
    async (buyer, seller, orderId) => {
      await paid(buyer, orderId)
      await ship(seller, orderId)
      await receive(buyer, orderId)
      const { id: afterSaleId } = await askForMoney(buyer, orderId)
      const grant = { afterSaleId, type: '1', examineRemark: '', receivingId: '' } as const
      await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', grant)
    },
  ],
  [
    'not paid in time',
    async () => {
      await moveClock(61 * 60_000)
      await closeUnpaidOrders(db)
    },
  ],
])('an order that was %s is followed by a new one', async (_, end) => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await buyOne(buyer, seller)
  expect(await buyOne(buyer, seller)).toBe(orderId)
  await end(buyer, seller, orderId)
  const next = await buyOne(buyer, seller)
  expect(next).toMatch(/^\d+$/)
  expect(next).not.toBe(orderId)
})

test('an album’s order that its seller refunded is made and paid anew', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  await putInCart(buyer, seller, 'put')
  const first = await orderPosts(buyer, 'first', { from: seller })
  const again = () => orderPosts(buyer, 'again', { again: first })
  const second = await again()
  await seller.post('/api/orderApi/orderRefund', { orderId: first })
  expect(await again()).toBe(second)
  await seller.post('/api/orderApi/orderRefund', { orderId: second })
  expect(await again()).not.toBe(second)
  expect(await balanceOf(db, buyer.id)).toBe(500000 - 19900)
})

test('what was ordered from the cart can be put there again, once', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const put = () => putInCart(buyer, seller, 'put')
  const order = () => orderPosts(buyer, 'order', { from: seller })
  await put()
  await put()
  expect(await inCart(buyer)).toEqual([1])
  const orderId = await order()
  expect(await inCart(buyer)).toEqual([])
  await put()
  // The answer to the order was lost: it is told, and nothing else happens.
  expect(await order()).toBe(orderId)
  await put()
  expect(await inCart(buyer)).toEqual([1])
})

const day = (days: number) =>
  `${new Date(+now() + days * 864e5).toISOString().slice(0, 10)} 00:00:00`
const terms = { coupAmount: '10', minCondition: '0', startTime: day(-1), endTime: day(30) }

test('what was sent out isn’t sent again, although its sender tidies up', async () => {
  const { shop, fan } = await people({ shop: {}, fan: { follows: ['shop'] } })
  await shop.postJson('/api/couponApi/createPushCouponTemplate', { list: [{ ...terms, num: 2 }] })
  const [template] = (await shop.get('/api/couponApi/jumpCouponManage', { type: '1' })).data.list
  const coupon = { id: template!.id, phone: '', num: 1, target: '2', requestId: 'coupon' } as const
  const push = async () => (await shop.post('/api/couponApi/pushCoupon', coupon)).data.pushId
  const message = { message: '上新', images: [], friendIds: [fan.id], requestId: 'message' }
  const tell = () => shop.post('/api/chatApi/groupSendMessage', message)
  const pushId = await push()
  await tell()

  await shop.post('/api/couponApi/deletePushCouponById', { id: pushId })
  const [told] = (await shop.get('/api/chatApi/doGetGroupMessageList')).data.list
  await shop.post('/api/chatApi/deleteHistoryGroupMessage', { historyIds: [told!.historyId] })
  expect(await push()).toBe(pushId)
  await tell()
  const talk = await fan.post('/api/chatApi/doGetChatObject', { needContactId: shop.id })
  expect(talk.data.list).toHaveLength(1)
})

test('who takes something away may have the same anew, and nothing else twice', async () => {
  const { anna } = await people({ anna: {} })
  const addColour = () =>
    anna.post('/api/labelApi/addUserColor', { color: '豆绿', requestId: 'colour' })
  const colours = async () =>
    (await anna.get('/api/labelApi/doGetColorAndSize')).data.colorList.filter(
      ({ color }) => color === '豆绿',
    )
  const list = [terms]
  const addTemplate = () =>
    anna.postJson('/api/couponApi/createPushCouponTemplate', { list, requestId: 'template' })
  const templates = async () =>
    (await anna.get('/api/couponApi/jumpCouponManage', { type: '1' })).data.list
  const counts = async () => [(await colours()).length, (await templates()).length]
  await addColour()
  await addTemplate()
  await anna.post('/api/labelApi/deleteUserColor', { colorId: (await colours())[0]!.colorId })
  expect(await counts()).toEqual([0, 1])
  await addColour()
  await addTemplate()
  expect(await counts()).toEqual([1, 1])
  const templateId = (await templates())[0]!.id
  await anna.post('/api/couponApi/deleteCouponTemplate', { templateId })
  await addTemplate()
  expect(await counts()).toEqual([1, 1])
})

test('whoever was refused may apply anew, in the same words', async () => {
  const { shop, company, anna } = await people({
    shop: {},
    company: { account: { sysLevel: '0' } },
    anna: { account: { shopType: '0' } },
  })
  const fee = { price: 500, agencyFee: 200, single: 10, num: 20, invitationReward: 30 }
  await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  await shop.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  const place = { province: '浙江省', city: '杭州市', region: '西湖区', address: '文三路1号' }
  const form = { ...place, name: '安娜', phone: anna.phone, wechat: 'anna-88', message: '想合作' }
  const state = '3' as const
  const ways = {
    agent: [
      () =>
        anna.post('/api/userInfoApi/agencyApplication', {
          ...form,
          parentId: shop.id,
          requestId: 'agent',
        }),
      () => shop.get('/api/userInfoApi/doGetAgencyApplicationList', { state: '1' }),
      (id: string) => shop.post('/api/userInfoApi/examineAgencyApplication', { id, state }),
    ],
    customer: [
      () => {
        const wish = { ...form, companyId: company.id, requestId: 'customer' }
        return anna.post('/api/companyApi/applyToViewThePurchasePrice', wish)
      },
      () => company.get('/api/companyApi/doGetPurchasePriceApply', { state: '1' }),
      (id: string) =>
        company.post('/api/companyApi/processingApplications', { id, state, levelCode: '' }),
    ],
    partner: [
      () => {
        const wish = { ...form, shopUserId: shop.id, remarks: '', requestId: 'partner' }
        return anna.post('/api/shoppingMall/distributorApplication', wish)
      },
      () => shop.get('/api/shoppingMall/doGetApplicationRecord'),
      (applicationId: string) => {
        const decision = { applicationId, applicationState: state }
        return shop.post('/api/shoppingMall/examineDistributionApplication', decision)
      },
    ],
  } as const
  for (const [name, [apply, read, refuse]] of Object.entries(ways)) {
    const made = async () => {
      expect((await apply()).msg).toBe('操作成功')
      const rows: { id: string; applicationState?: number }[] = (await read()).data.list
      return rows.filter(({ applicationState = 1 }) => applicationState === 1).map(({ id }) => id)
    }
    const [first] = await made()
    expect([name, await made()]).toEqual([name, [first]])
    await refuse(first!)
    expect([name, await made()]).toEqual([name, [expect.any(String)]])
  }
})

test('what was deleted, its answer lost, is gone for whoever deletes it again', async () => {
  const { seller } = await people({ seller: { products: 3, posts: 1 } })
  const space = {
    spaceAlbumId: '',
    cover: '/media/stored.jpg',
    albumName: '样衣',
    introduce: '',
    jurisdiction: '1',
    question: '暗号',
    answer: '芝麻',
  } as const
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', space)
  const spaces = await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
  const { spaceAlbumId } = spaces.data.list[0]!
  const [first, second, third] = seller.products.map(({ id }) => id)
  await seller.postJson('/api/batchProductApi/batchCopy', {
    spaceAlbumId,
    productIds: [first!, second!],
  })
  const held = await seller.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })
  const [one, other] = held.data.list.map(({ id }) => id)
  await seller.post('/api/labelApi/addLabel', { labelName: '冬装', labelLevel: '1', image: '' })
  const labels = await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })
  const { labelId } = labels.data.labelList[0]!

  const deletions = {
    post: (requestId: string) =>
      seller.post('/api/productAlbumApi/deleteProductAlbum', {
        id: seller.posts[0]!.id,
        requestId,
      }),
    product: (requestId: string) =>
      seller.post('/api/shoppingMall/deleteProduct', { shopProId: third!, requestId }),
    products: (requestId: string) =>
      seller.post('/api/batchProductApi/batchProductDelete', {
        productIdList: [first!, second!],
        requestId,
      }),
    'goods of a space': (requestId: string) =>
      seller.post('/api/spaceAlbumApi/deleteSpaceAlbumProduct', { productId: one!, requestId }),
    'several of them': (requestId: string) =>
      seller.postJson('/api/spaceAlbumApi/batchDeleteSpaceAlbumProduct', {
        ids: [other!],
        requestId,
      }),
    space: (requestId: string) =>
      seller.post('/api/spaceAlbumApi/deleteSpaceAlbum', { spaceAlbumId, requestId }),
    category: (requestId: string) =>
      seller.post('/api/labelApi/deleteLabel', { labelId, requestId }),
  }
  for (const [what, remove] of Object.entries(deletions))
    expect([what, (await remove(what)).msg, (await remove(what)).msg]).toEqual([
      what,
      '操作成功',
      '操作成功',
    ])
})

test('goods that came onto the front again are deleted there again', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const space = {
    spaceAlbumId: '',
    cover: '/media/stored.jpg',
    albumName: '样衣',
    introduce: '',
    jurisdiction: '0',
    question: '',
    answer: '',
  } as const
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', space)
  const spaces = await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
  const { spaceAlbumId } = spaces.data.list[0]!
  const shopProId = seller.products[0]!.id
  await seller.postJson('/api/batchProductApi/batchCopy', {
    spaceAlbumId,
    productIds: [shopProId],
  })
  const held = await seller.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })
  const onFront = async () => {
    const front = { shopUserId: seller.id, productType: '1' } as const
    return (await seller.get('/api/shoppingMall/doGetProductList', front)).data.list.length
  }
  const remove = () =>
    seller.post('/api/shoppingMall/deleteProduct', { shopProId, requestId: 'lost' })

  await remove()
  expect(await onFront()).toBe(0)
  const again = { isHide: '0', list: held.data.list.map(({ id }) => id) } as const
  await seller.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', again)
  expect(await onFront()).toBe(1)
  await remove()
  expect(await onFront()).toBe(0)
})
