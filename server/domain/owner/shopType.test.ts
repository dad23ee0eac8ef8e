import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { replyCodes } from '@contract/reply'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { ordered, payFromWallet, receive, ship } from '../../../tests/trading'

const { people, db } = await testServer()
const { payment, post } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { changeAccount } = await import('../accounts/accounts')
const { bookPayment } = await import('../wallet/payments')
const { balanceOf } = await import('../wallet/wallet')

const rich = { canSpend: 500 }
const become = (shop: Person, shopType: '1' | '2', agreed?: string) =>
  shop.post('/api/shoppingMall/shopTypeSwitch', { shopType, agreed })
const choose = (shop: Person, shopType: '1' | '2') =>
  shop.post('/api/loginApi/updateAccountType', { accountType: '2', shopType })
const typeOf = async (shop: Person) =>
  (await shop.get('/api/shoppingMall/doGetUserInfo')).data.meShopType
const pay = (key: string) => transaction(db, (tx) => bookPayment(tx, key))

const offer = { rechargePrice: 100, givePrice: 10 }
const openOffer = (shop: Person) =>
  shop.post('/api/storedValueApi/updateShopStoredValueDetail', { ...offer, openRecharge: 1 })
const payIn = (shop: Person, member: Person, payType: '2' | '4' = '4') =>
  member.post('/api/storedValueApi/submitOrder', {
    ...offer,
    shopId: shop.id,
    payType,
    payPassword: '123456',
  })

const hidden = { cover: '/static/cover.jpg', introduce: '', question: '', answer: '' }
/** A public space of the shop with these goods or posts, which stand nowhere else then. */
async function spaceWith(shop: Person, productIds: string[]) {
  const form = { ...hidden, spaceAlbumId: '', albumName: '尾货', jurisdiction: '0' } as const
  await shop.post('/api/spaceAlbumApi/addSpaceAlbum', form)
  const { data } = await shop.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
  const { spaceAlbumId } = data.list.at(-1)!
  await shop.postJson('/api/batchProductApi/batchMove', { productIds, spaceAlbumId })
  return spaceAlbumId
}
const goodsIn = async (who: Person, spaceAlbumId: string) =>
  (await who.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })).data.list
/** The shop with its first product as it is sold there. */
const offeredIn = async (buyer: Person, shop: Person, spaceAlbumId: string) => {
  const [product] = shop.products
  const placed = (await goodsIn(buyer, spaceAlbumId)).find((one) => one.content === product!.name)
  return { ...shop, products: [{ ...product!, id: placed!.id }] }
}

const fee = { price: 100, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
async function applyTo(shop: Person, member: Person, payType: '2' | '4') {
  await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  await shop.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  return member.post('/api/shoppingMall/distributorApplicationByCompany', {
    name: '林小满',
    phone: '13800000001',
    wechat: '',
    address: '杭州文三路1号',
    shopUserId: shop.id,
    payType,
    payPassword: '123456',
    price: 100,
  })
}

test('a shop changes its type once its orders are over, and its goods go', async () => {
  const { shop, buyer, head } = await people({
    shop: { products: 2 },
    buyer: rich,
    head: { account: { sysLevel: '0' } },
  })
  const shelf = async () => {
    const list = await shop.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })
    return list.data.list.length
  }
  const orderId = await ordered(buyer, shop)
  await payFromWallet(buyer, orderId)
  expect((await become(shop, '2')).data.state).toBe(1)
  expect((await choose(shop, '2')).msg).toContain('未完成的订单')
  expect(await shelf()).toBe(2)
  await ship(shop, orderId)
  await receive(buyer, orderId)
  expect((await become(shop, '2')).data.state).toBe(0)
  expect(await shelf()).toBe(0)
  expect(await typeOf(shop)).toBe('2')
  expect((await become(shop, '1')).data.state).toBe(0)
  for (const change of [become, choose])
    expect((await change(head, '2')).msg).toBe('您当前的身份不能切换')
})

const newsOf = async (who: Person) =>
  (await who.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })).data.list[0]?.message

test.each([
  [
    'a customer’s stored value',
    100,
    '客户在您店铺的赠送金将失效。',
    '，赠送金￥10.00已失效',
    {},
    payIn,
  ],
  ['a partner’s goods money', 50, '', '', { partnerOf: ['shop'], goodsMoney: 50 }, undefined],
])(
  'a shop that has %s pays it back to become a partner’s',
  async (_, sum, alsoAsked, alsoTold, wish, pays) => {
    const { shop, member } = await people({ shop: {}, member: { ...rich, ...wish } })
    await openOffer(shop)
    if (pays) expect((await pays(shop, member, '4')).msg).toBe('操作成功')
    // Apps from before can't ask.
    for (const change of [become, choose])
      expect((await change(shop, '2')).msg).toBe(
        '您的店铺还有客户的储值或合伙人的货款未结清，不能切换为分销店铺',
      )
    const { code, msg } = await become(shop, '2', '')
    const back = `您的店铺需退还客户和合伙人预付的￥${sum}.00，将从您的钱包扣除。`
    expect([code, msg]).toEqual([replyCodes.asks, `${back}${alsoAsked}确定切换吗？`])
    expect([await typeOf(shop), await balanceOf(db, shop.id)]).toEqual(['1', sum * 100])
    expect((await become(shop, '2', msg)).data.state).toBe(0)
    expect(await balanceOf(db, member.id)).toBe(pays ? 50000 : 55000)
    const told = `shop已切换为分销店铺，您的预付款￥${sum}.00已退回您的钱包${alsoTold}`
    expect(await newsOf(member)).toBe(told)
    expect([await typeOf(shop), await faultsInBooks(db)]).toEqual(['2', []])
  },
)

test('who waits to become the partner of a shop that gives up its goods has the fee back', async () => {
  const { shop, member } = await people({
    shop: {},
    member: { ...rich, account: { shopType: '0' } },
  })
  expect((await applyTo(shop, member, '4')).msg).toBe('操作成功')
  expect((await become(shop, '2')).data.state).toBe(0)
  expect(await balanceOf(db, member.id)).toBe(50000)
  expect(await newsOf(member)).toContain('店家已切换为分销店铺，￥100.00已原路退回')
})

test('a partner’s shop sells no stored value, and what is stranded there is freed by the way back', async () => {
  const { shop, member, other } = await people({ shop: rich, member: rich, other: {} })
  for (const each of [shop, other]) await openOffer(each)
  // Money that its owner keeps elsewhere doesn't count.
  await payIn(other, shop)
  expect((await choose(shop, '2')).msg).toBe('操作成功')
  expect(await typeOf(shop)).toBe('2')
  expect((await payIn(shop, member)).msg).toBe('该店铺暂无充值活动')
  const path = '/api/storedValueApi/doGetShopStoredValueDetail'
  expect((await member.get(path, { shopId: shop.id })).data.openRecharge).toBe('0')

  expect((await become(shop, '1')).data.state).toBe(0)
  expect((await payIn(shop, member)).msg).toBe('操作成功')
  // As a version left it that didn't ask for money.
  await changeAccount(db, shop.id, { shopType: '2' })
  expect((await become(shop, '1')).data.state).toBe(0)
})

/** Starts to pay in what an order lacks, and takes the order back. */
async function topUp(shop: Person, partner: Person) {
  const orderId = await ordered(partner, shop)
  const wish = { price: 100, shopOrderInfoId: orderId }
  const started = await partner.post('/api/storedValueApi/createDistributorRechargeOrder', wish)
  await partner.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '不想要了' })
  return started
}

test.each([
  ['stored value', payIn, {}],
  ['goods money', topUp, { partnerOf: ['shop'] }],
  ['a partner’s fee', applyTo, { account: { shopType: '0' } }],
])('%s that is paid after the change goes back', async (_, start, wish) => {
  const { shop, payer } = await people({ shop: { products: 1 }, payer: { ...rich, ...wish } })
  await openOffer(shop)
  const { wxpay } = (await start(shop, payer, '2')).data
  expect((await become(shop, '2')).data.state).toBe(0)
  await pay(wxpay!)
  const [paid] = await db.select().from(payment).where(eq(payment.key, wxpay!))
  expect(paid).toMatchObject({ state: 'paid', refunded: 10000 })
  expect(await balanceOf(db, shop.id)).toBe(0)
  const notices = await payer.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
  expect(notices.data.list[0]?.message).toContain('￥100.00已原路退回')
  expect(await faultsInBooks(db)).toEqual([])
})

test('whoever pays in while a shop changes is refused, paid back, or keeps it from changing', async () => {
  const names = Array.from({ length: 12 }, (_, n) => `shop${n}`)
  const all = await people({
    ...Object.fromEntries(names.map((name) => [name, {}])),
    ...Object.fromEntries(names.map((name) => [`of ${name}`, rich])),
  })
  const ends = await Promise.all(
    names.map(async (name, n) => {
      const [shop, member] = [all[name]!, all[`of ${name}`]!]
      await openOffer(shop)
      const key = n % 2 ? (await payIn(shop, member, '2')).data.wxpay! : ''
      await Promise.all([become(shop, '2'), key ? pay(key) : payIn(shop, member)])
      const { data } = await member.get('/api/storedValueApi/doGetMyInfoMoney', { source: '1' })
      const kept = await shop.get('/api/storedValueApi/doGetMyInfoMoney', { source: '1' })
      expect(data.storedValue).toBe('0')
      return [await typeOf(shop), kept.data.storedValue].join(' ')
    }),
  )
  expect(ends.filter((end) => !['1 100', '2 0'].includes(end))).toEqual([])
  expect(await faultsInBooks(db)).toEqual([])
})

test('the spaces are emptied too, once nobody waits for what was bought there', async () => {
  const { shop, buyer } = await people({ shop: { products: 1, posts: 1 }, buyer: rich })
  const postId = shop.posts[0]!.id
  const space = await spaceWith(shop, [shop.products[0]!.id, postId])
  const orderId = await ordered(buyer, await offeredIn(buyer, shop, space))
  await payFromWallet(buyer, orderId)
  expect((await become(shop, '2')).data.state).toBe(1)
  expect(await goodsIn(buyer, space)).toHaveLength(2)
  await ship(shop, orderId)
  await receive(buyer, orderId)
  expect((await become(shop, '2')).data.state).toBe(0)
  expect(await goodsIn(buyer, space)).toEqual([])
  // The post is the album's again.
  const [row] = await db.select().from(post).where(eq(post.id, postId))
  expect(row).toMatchObject({ state: '0', deletedTime: null })
  const again = { productIds: [postId], spaceAlbumId: space }
  const brought = await shop.postJson('/api/batchProductApi/batchCopy', again)
  expect(brought.msg).toBe('合伙人无法创建发布商品')
})
