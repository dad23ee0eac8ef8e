/*
 * Drives shops through HTTP and a websocket: visits, headers, account changes, price requests,
 * coupons, blind boxes and the directory. Each test creates its own people and often reads the
 * same shop as several of them, because the header depends on who asks. Staff and their company
 * appear together in many places, since staff keep a name and banners of their own but sell by the
 * company's settings. Where two requests compete for one thing, they are sent together and the
 * answers sorted, so that either may win.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { testServer } from '../../../tests/server'
import type { Person } from '../../../tests/people'
import { ordered, orderFromAlbum } from '../../../tests/trading'
import { blindBox, shopCoupon, userCoupon } from '../../db/schema'
import { newId } from '../../ids'

const { people, db, origin } = await testServer()

const header = async (viewer: Person, id: string) => {
  const fields = { shopUserId: id }
  return (await viewer.get('/api/shoppingMall/doGetShopTop', fields)).data
}

/** What a person's open app hears, the count of today's visitors first. */
async function framesOf(person: Person) {
  // Replacing the first "http" turns http into ws and https into wss. The token travels as the
  // second subprotocol of the handshake.
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/websocket/sk${person.id}`, [
    'velvora',
    person.user.token,
  ])
  const heard: string[] = []
  socket.on('message', (data) => heard.push(String(data)))
  // Waits for the greeting and the first count, so that what a test does next can only add frames
  // after these two.
  await expect.poll(() => heard.length).toBe(2)
  expect(heard[0]).toBe('连接成功')
  // A function, because `heard` keeps growing and each call parses what has arrived by then. The
  // greeting is cut off since it isn't JSON and parsing it would throw.
  const frames = () => heard.slice(1).map((text) => JSON.parse(text))
  return { frames, close: () => socket.close() }
}

test('a visit is told to the owner, one by oneself to nobody', async () => {
  const { owner, anna, bob } = await people({ owner: {}, anna: {}, bob: {} })
  const { frames, close } = await framesOf(owner)
  const visit = (who: Person) =>
    who.post('/api/friendsApi/addPopularity', { interviewee: owner.id, type: '2' })
  // The visits run one after another so that the counts arrive in order. After the 0 sent on
  // connecting, the owner's own visit sends nothing, Anna's two send 1 and 1, and Bob's sends 2.
  for (const visitor of [owner, anna, anna, bob]) await visit(visitor)
  const told = (visitorNum: number) => ({ jsonType: 6, visitorNum })
  await expect.poll(frames).toEqual([told(0), told(1), told(1), told(2)])
  close()
  // A new connection opens with the count reached so far and doesn't start again at 0.
  const later = await framesOf(owner)
  expect(later.frames()).toEqual([told(2)])
  later.close()
  expect((await header(owner, owner.id)).peopleNum).toBe(2)
  // Visitor figures are fetched for the shop's owner alone; Anna reads 0 although two people came.
  expect((await header(anna, owner.id)).peopleNum).toBe(0)
})

test('a header tells each viewer what they are to the shop', async () => {
  const { head, buyer, partner } = await people({
    head: { account: { sysLevel: '0' } },
    buyer: { account: { shopType: '0' } },
    partner: { account: { shopType: '2' }, partnerOf: ['head'] },
  })
  // The company must exist before others can point to its id, which is why people are made in two
  // calls.
  const company = { companyId: head.id, jumpShopId: head.id }
  const { staff, store } = await people({
    staff: { account: { ...company, sysLevel: '88', staffName: '8号' } },
    store: { account: { ...company, sysLevel: '1.1' } },
  })
  await buyer.post('/api/friendsApi/followUser', { friendUserId: head.id })
  expect(await header(buyer, head.id)).toMatchObject({
    isMe: false,
    isFollow: true,
    role: '1',
    meShopType: '0',
  })
  expect(await header(partner, head.id)).toMatchObject({ isFollow: false, role: '3' })
  expect(await header(staff, staff.id)).toMatchObject({
    isMe: true,
    shopName: 'staff',
    staffName: '8号',
    shopSysLevel: '88',
    shopCompanyId: head.id,
  })
  // Staff act for the company's shop itself, and have nothing to copy from it.
  expect((await header(staff, head.id)).meCompanyShop).toBe(false)
  // The store belongs to the same company as the staff member but gets true: what counts is
  // whether the caller sells under a shop other than this one.
  expect((await header(store, head.id)).meCompanyShop).toBe(true)
})

test('staff have a face of their own, and leave that of their company alone', async () => {
  const { head, buyer } = await people({ head: { account: { sysLevel: '0' } }, buyer: {} })
  const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: head.id } } })
  const show = (who: Person, backgroundImage: string) =>
    who.post('/api/userInfoApi/updateUserBackgroundImage', { backgroundImage })
  // Both change the same field, each for their own row. The header takes banners from the shop
  // asked for, even where its settings come from the company.
  await show(head, '/media/demo/company.png')
  await show(staff, '/media/demo/staff.png')
  const seen = await Promise.all([header(buyer, head.id), header(buyer, staff.id)])
  expect(seen.map(({ shopName, backgroundImage }) => [shopName, backgroundImage])).toEqual([
    ['head', '/media/demo/company.png'],
    ['staff', '/media/demo/staff.png'],
  ])
})

test('who somebody is counts from their next request on, and their phone is told', async () => {
  const { guest } = await people({ guest: { account: { shopType: '0' } } })
  const { frames, close } = await framesOf(guest)
  // An empty form is enough here, because the message that comes back is about the account and not
  // about the fields left out.
  const told = async () => (await guest.postJson('/api/shoppingMall/addProduct', {} as never)).msg
  expect(await told()).toBe('您还没有开通店铺，无法创建发布商品')
  const partner = { accountType: 2, shopType: '2' } as const
  await guest.post('/api/loginApi/updateAccountType', partner)
  expect(await told()).toBe('合伙人无法创建发布商品')
  const change = { jsonType: 'account', shopType: '2' }
  // Matching an array also compares its length, so exactly one frame may follow the opening count.
  await expect.poll(frames).toMatchObject([{ jsonType: 6 }, change])
  close()
})

test('hidden prices are asked for at a company, also through its staff, and nowhere else', async () => {
  const { head, alone, buyer } = await people({
    head: { account: { sysLevel: '0' } },
    alone: {},
    buyer: {},
  })
  const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: head.id } } })
  const apply = async ({ id: companyId }: Person) => {
    const form = { companyId, phone: buyer.phone, name: '林夕', address: '杭州' }
    return (await buyer.post('/api/companyApi/applyToViewThePurchasePrice', form)).msg
  }
  expect(await apply(alone)).toBe('该店铺不需要申请，请直接联系卖家')
  // Asking a staff member succeeds just like asking the company, while the shop without a company
  // level above was turned down.
  expect([await apply(staff), await apply(head)]).toEqual(['操作成功', '操作成功'])
  const waiting = '/api/companyApi/doGetApplyToViewThePurchasePriceNumber'
  // Both requests above reached the company, yet one is waiting: the same buyer asking by two ways
  // counts once.
  expect((await head.get(waiting, {})).data.waitNum).toBe(1)
})

test('the last coupon goes to one of two, and to nobody twice', async () => {
  const { owner, anna, bob } = await people({ owner: {}, anna: {}, bob: {} })
  // Amounts are stored in hundredths, so 10000 and 1000 are shown as '100' and '10'.
  const coupon = { id: newId(), shopId: owner.id, slot: 'A', minCondition: 10000, amount: 1000 }
  // Of two coupons Anna takes one, which leaves exactly one for the two people who later ask at
  // the same moment.
  await db.insert(shopCoupon).values({ ...coupon, total: 2, surplus: 2 })
  const collect = async (who: Person) =>
    (
      await who.post('/api/shoppingMall/collectCoupons', {
        shopUserId: owner.id,
        couponId: coupon.id,
      })
    ).msg
  expect((await header(anna, owner.id)).couponList).toEqual([
    { id: coupon.id, minCondition: '100', coupAmount: '10' },
  ])
  expect(await collect(anna)).toBe('操作成功')
  expect(await collect(anna)).toBe('您已领取过该优惠券')
  // One coupon is still in stock here, but the header leaves out those that this viewer has
  // already taken.
  expect((await header(anna, owner.id)).couponList).toEqual([])
  const others = await people({ carl: {} })
  const answers = await Promise.all([collect(bob), collect(others.carl)])
  expect(answers.toSorted()).toEqual(['优惠券已被领完', '操作成功'])
  // The stored rows are counted as well as the answers: one for Anna and one for whoever won.
  expect(await db.select().from(userCoupon).where(eq(userCoupon.shopId, owner.id))).toHaveLength(2)
})

test('no coupon goes out after its shop has turned them off, to whom it shows them still', async () => {
  const { owner, anna } = await people({ owner: {}, anna: {} })
  const worth = { minConditionA: 50, coupAmountA: 5, totalA: 3 }
  await owner.post('/api/shoppingMall/updateCoupons', worth)
  // The id has to be read while coupons are on, because the header lists none once they are off.
  const { couponList } = await header(anna, owner.id)
  const collect = async () =>
    (await anna.post('/api/shoppingMall/collectCoupons', { couponId: couponList[0]!.id })).msg
  await owner.post('/api/shoppingMall/setCouponSwitch', { isOpen: false })
  expect(await collect()).toBe('该店铺已停止发放优惠券')
  await owner.post('/api/shoppingMall/setCouponSwitch', { isOpen: true })
  // The refused attempt used nothing up, so the same coupon can still be collected.
  expect(await collect()).toBe('操作成功')
})

test('a blind box is opened once and holds what the owner put in', async () => {
  const { owner, anna } = await people({ owner: { shop: { openBlindBox: true } }, anna: {} })
  const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: owner.id } } })
  const box = { id: newId(), shopId: owner.id, type: '2', num: 6 }
  await db.insert(blindBox).values({ ...box, amount: 500, minCondition: 5000 })
  // Staff show their company's shop, and this is one box of it.
  const draw = (shop: Person) =>
    anna.post('/api/couponApi/receiveBlindBox', { shopId: shop.id, requestId: shop.id })
  // The two requests name different shops and carry different request ids but lead to one box, so
  // exactly one of them may succeed.
  const replies = await Promise.all([draw(owner), draw(staff)])
  expect(replies.map((reply) => reply.msg).toSorted()).toEqual([
    '您已参加过该店铺的抽奖',
    '操作成功',
  ])
  expect(replies.find((reply) => reply.data)?.data).toEqual({
    type: '2',
    coupAmount: '5',
    minCondition: '50',
  })
  // Who taps again after a lost answer sees the prize, and gets no second one.
  const again = await Promise.all([draw(owner), draw(staff)])
  // Compared place by place: the winning request gets its prize again, and the losing one gets the
  // same data as before, not the prize of the other.
  expect(again.map(({ data }) => data)).toEqual(replies.map(({ data }) => data))
  for (const { id } of [owner, staff]) {
    const status = '/api/couponApi/doGetBlindBoxLotteryStatus'
    const { data } = await anna.get(status, { shopId: id })
    expect(data.receive).toBe(true)
    const held = { shopUserId: id }
    // The one coupon is found under the company and under its staff member alike, with a total of
    // 1 each time.
    expect((await anna.get('/api/couponApi/doGetMyCouponTotal', held)).data.total).toBe(1)
  }
})

test('the directory has the shops that one follows, sells for and has bought from, each once', async () => {
  // Ada is followed, sold for and bought from, Ben is only sold for, and Cem only bought from, so
  // Ada would appear three times if the sources were simply joined. Dan has no such ties.
  const { ada, cem, dan, me } = await people({
    ada: { products: 1 },
    ben: {},
    cem: { posts: 1 },
    dan: {},
    me: { partnerOf: ['ben', 'ada'], follows: ['ada'], address: true },
  })
  await ordered(me, ada)
  expect((await orderFromAlbum(me, cem)).code).toBe('0000000')
  const path = '/api/shoppingMall/doGetMyFriendShopList'
  const names = async (offset: number) =>
    (await me.get(path, { limit: 1, offset })).data.list.map(({ name }) => name).toSorted()
  // A limit of 1 doesn't cut the list: the first page holds all three shops and the second is
  // empty.
  expect([await names(1), await names(2)]).toEqual([['ada', 'ben', 'cem'], []])
  expect((await dan.get(path, { limit: 20, offset: 1 })).data.list).toEqual([])
})
