/*
 * Tests what happens to money, partners, experts, staff, coupons and orders when an account is
 * given up, a shop changes what it sells, or somebody is hired or let go. Most steps go through
 * the API as the people themselves would take them; the clock is then moved and the jobs are run
 * to see the removal through. Some states are written straight into the database or made by a
 * domain function, where a test needs one part of the process alone. After each test the books are
 * checked as well.
 */
import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { may, ownerOf } from '@contract/rules/account'
import { faultsInBooks } from '../../../tests/books'
import { becomeExpert, becomePartner, form, openToAll, storeValue } from '../../../tests/joining'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { billed, ordered, writeBill } from '../../../tests/trading'

const { db, people, moveClock, codeOf } = await testServer()
/**
 * Loaded after testServer has finished, which a static import could not wait for.
 */
const { day, now } = await import('../../clock')
const {
  account,
  priceApplication,
  shop: fronts,
  shopCoupon,
  userCoupon,
} = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { runJobs } = await import('../../jobs')
const { askRemoval } = await import('./removal')
const { freeLeftSellers } = await import('../partners/above')
const { closeCompany } = await import('../company/heads')
const { releaseStore } = await import('../company/stores')
const { transfer } = await import('../wallet/ledger')
const { bookPayment } = await import('../wallet/payments')
const { balanceOf, topUpWallet } = await import('../wallet/wallet')

// This holds for each test in the file, so one that moves money by hand with transfer has to write
// both sides of it, with a sum of zero.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const buyer = { account: { shopType: '0' } }
/**
 * This amount is in yuan, while balanceOf counts cents: 1000 here is read as 100000 there.
 */
const rich = { ...buyer, canSpend: 1000 }

/** What a company settles with new staff. */
const terms = {
  staffName: 'A07 小雅',
  password: 'yunshang-77',
  commissionType: '1',
  proportion: '5',
  rebate: '',
  department: '销售部',
  dateEntry: '2027-01-01',
} as const

/**
 * What is given as agreed decides how the server answers. Left out, open matters are simply
 * refused; an empty text brings the question that has to be consented to; and that question sent
 * back word for word is the consent.
 */
const giveUp = (who: Person, agreed?: string) =>
  who.post('/api/loginApi/logOut', {
    userId: who.id,
    token: who.user.token,
    removeAccount: true,
    agreed,
  })
/**
 * Makes one leap and runs the jobs once at its end. A test that wants to see the days before a
 * limit calls it twice, as with 6 and then 2 days.
 */
const pass = async (days: number) => {
  await moveClock(days * day)
  await runJobs(db)
}
/**
 * Erasing overwrites the phone and keeps the row. The id is part of the text, so erased accounts
 * don't share the same phone.
 */
const isErased = async ({ id }: Person) => {
  const [row] = await db.select().from(account).where(eq(account.id, id))
  return row!.phone === `erased ${id}`
}
const heardBy = async (who: Person) => {
  const path = '/api/userInfoApi/doGetSystemMessageList'
  return (await who.get(path, { type: '1' })).data.list.map(({ title }) => title)
}
/**
 * Books a payment under its key, as when the news of it comes in from outside, at a time the test
 * can choose.
 */
const arrives = (key = '') => transaction(db, (tx) => bookPayment(tx, key))

test('a shop whose owner gives up the account takes no money, neither before it is erased nor after', async () => {
  const { shop, member, expert, partner } = await people({
    shop: {},
    member: rich,
    expert: rich,
    partner: rich,
  })
  await openToAll(shop)
  // Four payments are begun while the shop is still there, and none has arrived yet: stored value,
  // an expert's fee, a partner's application and the shop's own top-up.
  const late = [
    (await storeValue(member, shop, '2')).data.wxpay,
    (await becomeExpert(expert, shop, '2')).data.wxpay,
    (await becomePartner(partner, shop, '2')).data.wxpay,
    (
      await shop.post('/api/moneyApi/balanceRecharge', {
        openId: '',
        paymentMethod: '2',
        amount: 50,
      })
    ).data.wxpay,
  ]
  // Without real keys the arrivals below would prove nothing.
  expect(late.every(Boolean)).toBe(true)
  expect((await giveUp(shop)).code).toBe('0000000')
  // The payments come in after the account was given up. The shop's balance has to be 0 further
  // down, so not even its own top-up of 50 may end in its wallet.
  for (const key of late) await arrives(key)
  // Used twice, once while the removal is waiting and once after the erasure, as the shop has a
  // different state each time.
  const refused = async () => {
    const replies = [
      await storeValue(member, shop),
      await becomeExpert(expert, shop),
      await becomePartner(partner, shop),
    ]
    expect(replies.map(({ code }) => code)).not.toContain('0000000')
  }
  await refused()
  // Nor does its front invite anybody to do so.
  const { data: front } = await member.get('/api/shoppingMall/doGetShopTop', {
    shopUserId: shop.id,
  })
  expect(may(ownerOf(front).kind, 'publish')).toBe(false)
  expect(await balanceOf(db, shop.id)).toBe(0)
  await pass(50)
  expect(await isErased(shop)).toBe(true)
  await refused()
  // The refused attempts were to be paid from the wallets, which still hold the full 1000 yuan.
  for (const who of [member, expert, partner]) expect(await balanceOf(db, who.id)).toBe(100000)
})

test('nobody keeps somebody else from being erased by a bill', async () => {
  const { seller, customer } = await people({ seller: { posts: 1 }, customer: buyer })
  expect((await giveUp(customer)).code).toBe('0000000')
  const list = [{ productId: seller.posts[0]!.id, color: '红', size: 'M', num: 2, price: '99' }]
  await seller.postJson('/api/orderApi/addOrderProductSku', { list })
  // The bill is refused as soon as the customer has given up the account, so no new order can
  // appear that would hold up the erasure.
  expect((await writeBill(seller, { buyId: customer.id })).msg).toBe('该用户已注销')
  await pass(50)
  expect(await isErased(customer)).toBe(true)
})

test('goods that were sent and never paid stay a debt, and hold only their seller', async () => {
  const { seller, customer } = await people({ seller: { posts: 1 }, customer: buyer })
  await billed(seller, undefined, { buyId: customer.id, isDeliver: 1 })
  // No consent is passed along, and none is asked for: what the customer owes doesn't stand in the
  // way of leaving.
  expect((await giveUp(customer)).msg).toBe('操作成功')
  await pass(50)
  expect(await isErased(customer)).toBe(true)
})

test('money for an application that nobody decides about comes back after seven days, or with its applicant', async () => {
  const { shop, patient, leaving } = await people({ shop: {}, patient: rich, leaving: rich })
  await openToAll(shop)
  for (const who of [patient, leaving])
    expect((await becomePartner(who, shop)).code).toBe('0000000')
  // What comes back into the wallet holds the account, and has come back all the same.
  expect((await giveUp(leaving)).msg).toBe('您的钱包里还有余额，请提现￥1,000.00后再注销')
  // The application costs 300, so the patient one is down to 70000 cents. The other has all 100000
  // again, although the attempt to leave was refused for the very money that came back.
  const balances = async () => [await balanceOf(db, patient.id), await balanceOf(db, leaving.id)]
  expect(await balances()).toEqual([70000, 100000])
  // After 6 days the money is still held, and after 8 it is back, so the limit of seven lies
  // between the two looks.
  await pass(6)
  expect(await balances()).toEqual([70000, 100000])
  await pass(2)
  expect(await balances()).toEqual([100000, 100000])
  expect(await heardBy(patient)).toContain('合伙人申请')
  expect(await heardBy(shop)).toContain('合伙人申请')
  // An application that has lapsed must not block the next one.
  expect((await becomePartner(patient, shop)).code).toBe('0000000')
})

test('an expert whose shop goes may join another one', async () => {
  const { shop, other, expert } = await people({ shop: {}, other: {}, expert: rich })
  await openToAll(shop)
  await openToAll(other)
  expect((await becomeExpert(expert, shop)).code).toBe('0000000')
  // One can be the expert of one shop at a time; this refusal is what has to be gone at the end of
  // the test.
  expect((await becomeExpert(expert, other)).msg).toBe('您当前的身份不能申请达人')
  // The expert's fee of 100 lies in the shop's wallet, and an account with money in it can't be
  // given up. Moving the 10000 cents to payout empties the wallet as a withdrawal would.
  await transfer(db, '', [
    { kind: 'wallet', owner: shop.id, cents: -10000 },
    { kind: 'payout', owner: shop.id, cents: 10000 },
  ])
  expect((await giveUp(shop)).msg).toBe('操作成功')
  expect(await heardBy(expert)).toContain('您代理的店铺已注销')
  expect((await becomeExpert(expert, other)).code).toBe('0000000')
})

test('an expert whose shop turns to the goods of others stays there, and hears that its own have gone', async () => {
  const { shop, other, expert } = await people({
    shop: { products: 1 },
    other: {},
    expert: rich,
  })
  for (const one of [shop, other]) await openToAll(one)
  await becomeExpert(expert, shop)
  const turned = await shop.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed: '' })
  expect(turned.data.state).toBe(0)
  const { list } = (await expert.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })).data
  // The whole list is compared, so the expert hears this once and gets no second message that the
  // shop has gone.
  expect(list.map(({ message }) => message)).toEqual([
    'shop已切换为分销店铺，其商品已从您的商城下架',
  ])
  // The tie to the first shop still stands, and so another one is still refused.
  expect((await becomeExpert(expert, other)).msg).toBe('您当前的身份不能申请达人')
})

test('experts whose shop was erased by the version before are free after the update', async () => {
  const { shop, other, expert } = await people({ shop: {}, other: {}, expert: rich })
  for (const one of [shop, other]) await openToAll(one)
  await becomeExpert(expert, shop)
  // The row is overwritten by hand, so none of the steps by which a removal frees the experts has
  // run. The tie is left for freeLeftSellers to find.
  const erased = { phone: `erased ${shop.id}`, name: '已注销用户' }
  await db.update(account).set(erased).where(eq(account.id, shop.id))
  await transaction(db, freeLeftSellers)
  const { list } = (await expert.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })).data
  expect(list[0]!.message).toBe(
    '您代理的店铺已注销账号，其商品已从您的商城下架，您可以加入其他店铺',
  )
  expect((await becomeExpert(expert, other)).code).toBe('0000000')
})

test('a store that was let go comes back by a new invitation only, and by none of a cancelled company', async () => {
  const head = { account: { sysLevel: '0' } }
  const { company, rival, store, another } = await people({
    company: head,
    rival: head,
    store: {},
    another: {},
  })
  // An invitation for level 1.1 needs a level of type '1' at the company that sends it, so both
  // companies get one first.
  const lists = [{ name: '一级', discount: '5', type: '1' as const, levelCode: '' }]
  for (const one of [company, rival])
    await one.postJson('/api/companyApi/updateCompanyLevelConfig', { type: '1', lists })
  const invite = async (by = company) =>
    (await by.post('/api/companyApi/createInvitation', { sysLevel: '1.1' })).data.code
  const accept = async (who: Person, code: string) =>
    (await who.post('/api/companyApi/acceptInvitation', { code })).msg
  const old = await invite()
  expect(await accept(store, old)).toBe('操作成功')
  expect(await heardBy(company)).toContain('新的下级店铺')
  // Puts a second between the invitation and the release, so that the two don't fall on the same
  // moment.
  await moveClock(1000)
  await transaction(db, (tx) => releaseStore(tx, company.id, store.id))
  expect(await heardBy(store)).toContain('您的店铺已不再是下级店铺')
  const isVoid = '邀请已失效，请联系邀请人'
  // The same invitation is void for the store that was let go and still good for another, so a
  // release ends it for one store and not as a whole.
  expect([await accept(store, old), await accept(another, old)]).toEqual([isVoid, '操作成功'])
  const rivals = await invite(rival)
  expect(await accept(store, rivals)).toBe('操作成功')
  await moveClock(1000)
  await transaction(db, (tx) => releaseStore(tx, rival.id, store.id))
  // A stay with the rival in between doesn't bring the first invitation back to life, and the
  // rival's own has ended with its release.
  expect([await accept(store, old), await accept(store, rivals)]).toEqual([isVoid, isVoid])
  expect(await accept(store, await invite())).toBe('操作成功')
  // Both stores are let go first, so that the company has none left when it is closed.
  for (const { id } of [store, another])
    await transaction(db, (tx) => releaseStore(tx, company.id, id))
  await moveClock(1000)
  const last = await invite()
  // This invitation is newer than the store's release. What makes it void is the end of the
  // company alone.
  await transaction(db, (tx) => closeCompany(tx, company.id))
  expect(await accept(store, last)).toBe(isVoid)
})

test('money paid ahead ties nobody: a customer may forgo it, and a shop pays it back', async () => {
  const { shop, member, other } = await people({ shop: {}, member: rich, other: rich })
  await openToAll(shop)
  for (const who of [member, other]) await storeValue(who, shop)
  // Takes money out of a wallet as a withdrawal does, with the same amount on the payout side to
  // keep the sum at zero.
  const spend = (who: Person, cents: number) =>
    transfer(db, '', [
      { kind: 'wallet', owner: who.id, cents: -cents },
      { kind: 'payout', owner: who.id, cents },
    ])
  // Storing value took 150 of the member's 1000, and the 850 that are left have to go before the
  // account can.
  await spend(member, 85000)
  expect((await giveUp(member)).msg).toBe('您还有货款或储值未结清，请结清后再注销')
  // The question names 159.00, which the member could still use at the shop, although 150.00 were
  // paid in. What a shop pays back further down is the amount that was paid in.
  const { msg: forgoes } = await giveUp(member, '')
  expect(forgoes).toBe('您在其他店铺还有储值或货款￥159.00，注销后将全部放弃。确定注销吗？')
  expect((await giveUp(member, forgoes)).msg).toBe('操作成功')

  // These are the two payments of 150. With an empty wallet the shop can't return what it owes to
  // the customer who is still there.
  await spend(shop, 30000)
  expect((await giveUp(shop, '')).msg).toContain('￥150.00，钱包余额不足')
  // What goes back to customers has to stay there, or the shop would take it out and top it up again.
  await topUpWallet(db, shop.id, 25000)
  expect((await giveUp(shop, '')).msg).toBe('您的钱包里还有余额，请提现￥100.00后再注销')
  // Of the 250 that were topped up 150 have to stay for the customer, so just the 100 above that
  // are taken out.
  await spend(shop, 10000)
  const { msg: paysBack } = await giveUp(shop, '')
  expect(paysBack).toContain('需退还客户和合伙人预付的￥150.00')
  // The question alone moves nothing. The 150 come back after the consent, and take the balance
  // from 85000 to 100000.
  expect(await balanceOf(db, other.id)).toBe(85000)
  expect((await giveUp(shop, paysBack)).msg).toBe('操作成功')
  expect(await balanceOf(db, other.id)).toBe(100000)
  await pass(50)
  expect([await isErased(member), await isErased(shop)]).toEqual([true, true])
})

test('nothing has ended where somebody is asked and stays', async () => {
  // The 150 go entirely into stored value. The wallet is then empty, so the member gets the
  // question and not the demand to withdraw first.
  const { shop, member } = await people({ shop: {}, member: { ...buyer, canSpend: 150 } })
  await openToAll(shop)
  await storeValue(member, shop)
  await becomePartner(member, shop, '5')
  // Reads the state of the application from the shop's side, before and after the question, to
  // show that asking didn't withdraw it.
  const waiting = async () =>
    (await shop.get('/api/shoppingMall/doGetApplicationRecord')).data.list[0]?.applicationState
  const before = await waiting()
  expect((await giveUp(member, '')).msg).toContain('确定注销吗？')
  expect(await waiting()).toBe(before)
})

test('customers whose level was deleted are told, and can apply again', async () => {
  const { company, customer } = await people({
    company: { account: { sysLevel: '0' } },
    customer: buyer,
  })
  // The list that is sent replaces the one before, so a level that is left out of it is deleted.
  const setLevels = (...names: string[]) => {
    const lists = names.map((name) => ({ name, discount: '5', type: '2' as const, levelCode: '' }))
    return company.postJson('/api/companyApi/updateCompanyLevelConfig', { type: '2', lists })
  }
  await setLevels('一级', '二级')
  const wish = { ...form, companyId: company.id, message: '' }
  const apply = () => customer.post('/api/companyApi/applyToViewThePurchasePrice', wish)
  await apply()
  // Grants the application directly, at the second of the two levels, which is the one that gets
  // deleted below.
  await db.update(priceApplication).set({ state: 'granted', levelCode: '2.2' })
  expect((await apply()).msg).toBe('您的申请已通过，可直接查看价格')
  // Leaves out the second level. The customer's grant rested on it, so it ends, and the refusal
  // above no longer applies.
  await setLevels('一级')
  expect(await heardBy(customer)).toContain('客户价格已取消')
  expect((await apply()).msg).toBe('操作成功')
})

test('a shop that turns to the goods of others ends its coupons, and the applications to it', async () => {
  const { shop, applicant, friend } = await people({ shop: {}, applicant: rich, friend: buyer })
  await openToAll(shop)
  // Settled outside the app: money that is held for an answer keeps the shop as it is.
  expect((await becomePartner(applicant, shop, '5')).code).toBe('0000000')
  const startTime = new Date()
  const coupon = { shopId: shop.id, amount: 2000 }
  // The end lies 400 days ahead, so an earlier one found later can only come from the switch.
  const endTime = new Date(+startTime + 400 * day)
  await db.insert(userCoupon).values({
    ...coupon,
    id: 'held',
    code: 'held',
    userId: friend.id,
    type: 'amount',
    startTime,
    endTime,
    createTime: startTime,
  })
  await db.insert(shopCoupon).values({ ...coupon, id: 'front', slot: '1', total: 9, surplus: 9 })
  const switched = await shop.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2' })
  expect(switched.data).toEqual({ state: 0 })
  expect(await heardBy(applicant)).toContain('合伙人申请')
  const [held] = await db.select().from(userCoupon).where(eq(userCoupon.id, 'held'))
  // A coupon that somebody already holds is kept as a row and merely ends earlier.
  expect(+held!.endTime).toBeLessThan(+endTime)
  // There are still 9 of these coupons, so the refusal comes from the shop's change and not from a
  // lack of them.
  const taken = await friend.post('/api/shoppingMall/collectCoupons', { couponId: 'front' })
  expect(taken.msg).toBe('该店铺已停止发放优惠券')
})

test('a company hears when one of its staff gives up the account', async () => {
  const { company } = await people({ company: { account: { sysLevel: '0' } } })
  // The clerk is made in a second call because the account needs the id of the company.
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: company.id } } })
  expect((await giveUp(clerk)).msg).toBe('操作成功')
  // The company gets this one message and no other.
  expect(await heardBy(company)).toEqual(['员工已离开'])
})

test('a partner who sells goods of their own by now spends there what was paid ahead', async () => {
  const { shop, partner } = await people({
    shop: { products: 1 },
    partner: { canSpend: 200, partnerOf: ['shop'], goodsMoney: 200 },
  })
  // The change to own goods ends the partnership, but the 200 paid ahead stay with the supplier
  // and are spent below.
  const switched = await partner.post('/api/shoppingMall/shopTypeSwitch', { shopType: '1' })
  expect(switched.data).toEqual({ state: 0 })
  const leftFor = async (orderId: string) =>
    (await partner.post('/api/shoppingMall/doGetLoan', { orderId })).data.surplusPrice
  const wish = { payPassword: '123456', remark: '' }
  // Both orders are made before the first is paid, so the second finds whatever the first leaves
  // over.
  const [first, second] = [await ordered(partner, shop), await ordered(partner, shop, 1, 1)]
  expect(await leftFor(first)).toBe('200')
  const whole = { ...wish, orderId: first, paymentMethod: '8' } as const
  expect((await partner.post('/api/mallOrderApi/orderPayment', whole)).msg).toBe('操作成功')
  // The first order cost 159 and was paid wholly from the goods money, so 200 - 159 = 41 are left.
  expect(await leftFor(second)).toBe('41')
  // The second order is split: 118 from the wallet and the last 41 of the goods money make 159.
  // The wallet of 200 then holds 82, which is the 8200 cents at the end.
  const mixed = { ...wish, orderId: second, balance: 118, distributorPrice: 41 }
  expect((await partner.post('/api/mallOrderApi/orderMixedPayment', mixed)).msg).toBe('操作成功')
  expect(await balanceOf(db, partner.id)).toBe(8200)
})

test('a seller who goes is asked about what customers owe, and their links say that it is over', async () => {
  const { seller, customer } = await people({ seller: { posts: 1 }, customer: buyer })
  // No buyer is named on the bill, so the customer reaches it by its id and key, as from a shared
  // link.
  const { orderId, key } = await billed(seller, undefined, { isDeliver: 1 })
  const { msg } = await giveUp(seller, '')
  // The 198.00 are two pieces at 99. They were sent and not paid, so the seller has to consent to
  // losing them.
  expect(msg).toBe('您有1张未收款的订单将关闭，其中已发货的￥198.00客户还没有付款。确定注销吗？')
  const read = async () =>
    (await customer.get('/api/orderApi/doGetSharedOrder', { orderId, key })).data.orderStatus
  expect(await read()).toBe('1')
  expect((await giveUp(seller, msg)).msg).toBe('操作成功')
  await pass(50)
  // The link still answers after the seller is erased, with the order's state gone from '1' to
  // '6'.
  expect(await read()).toBe('6')
})

test('customers of a former employee find the company from the empty shop', async () => {
  const { company, fan } = await people({ company: { account: { sysLevel: '0' } }, fan: buyer })
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: company.id } } })
  const header = async (who: Person) =>
    (await who.get('/api/shoppingMall/doGetShopTop', { shopUserId: clerk.id })).data.formerCompany
  // As long as the clerk works there, the front names no former company.
  expect(await header(fan)).toBe(null)
  await company.post('/api/companyApi/deleteStaffUser', { staffId: clerk.id })
  expect(await header(fan)).toEqual({ id: company.id, name: 'company' })
})

test('money that was paid ahead to somebody who had given up the account comes back when that goes', async () => {
  const { shop, partner } = await people({
    shop: {},
    partner: { partnerOf: ['shop'], goodsMoney: 150 },
  })
  // Sets the removal directly instead of calling giveUp, which would have settled the money paid
  // ahead at once. It is still open when the jobs come to erase the shop.
  await db.update(account).set({ removalTime: now() }).where(eq(account.id, shop.id))
  await moveClock(30 * day)
  await runJobs(db)
  expect(await heardBy(partner)).toContain('预付款已结清')
  // The partner began with an empty wallet, so the 15000 cents are exactly the 150 of goods money.
  expect(await balanceOf(db, partner.id)).toBe(15000)
  const [gone] = await db.select().from(account).where(eq(account.id, shop.id))
  expect(gone!.phone).toContain('erased')
})

/**
 * Returns the state of the reply, where 0 means that the change was made.
 */
const switchTo = async (who: Person, shopType: '1' | '2') => {
  const reply = await who.post('/api/shoppingMall/shopTypeSwitch', { shopType, agreed: '' })
  return reply.data.state
}

test('a partnership ends with the goods of others, and begins anew by an application alone', async () => {
  const { shop, partner } = await people({
    shop: { products: 1 },
    partner: { ...buyer, canSpend: 300 },
  })
  await openToAll(shop)
  // Decides on the first application in the shop's list and returns its id, which serves as the id
  // of the partner when money is credited later.
  const decide = async (applicationState: '2' | '3') => {
    const { data } = await shop.get('/api/shoppingMall/doGetApplicationRecord')
    const { id: applicationId } = data.list[0]!
    await shop.post('/api/shoppingMall/examineDistributionApplication', {
      applicationId,
      applicationState,
    })
    return applicationId
  }
  const partners = async () =>
    (await shop.get('/api/shoppingMall/doGetMyDistributionShopList')).data.list.length
  const takesGoods = async () => {
    const { id: shopProId } = shop.products[0]!
    return (await partner.post('/api/shoppingMall/addAgentProduct', { shopProId })).msg
  }
  await becomePartner(partner, shop)
  await decide('2')
  expect([await partners(), await takesGoods()]).toEqual([1, '操作成功'])
  // Selling own goods ends the partnership, and turning back doesn't restore it: the shop counts
  // no partners and the goods are refused until a new application is granted.
  expect(await switchTo(partner, '1')).toBe(0)
  expect(await heardBy(shop)).toContain('合伙人已离开')
  expect(await switchTo(partner, '2')).toBe(0)
  // The goods money that is left there opens the prices, and nothing else.
  expect([await partners(), await takesGoods()]).toEqual([0, '您还不是该店铺的合伙人'])
  // Sets the price of a partnership to 200, the amount the second application has to name.
  const fee = { rechargePrice: 0, price: 200, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
  const changed = await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  expect(changed.msg).toBe('操作成功')
  const wish = { ...form, shopUserId: shop.id, payType: '5', payPassword: '', price: 200 } as const
  const again = await partner.post('/api/shoppingMall/distributorApplicationByCompany', wish)
  expect(again.msg).toBe('操作成功')
  const distributorId = await decide('2')
  expect([await partners(), await takesGoods()]).toEqual([1, '操作成功'])
  // Settled outside the app, and gone before the shop has credited it.
  await giveUp(partner, (await giveUp(partner, '')).msg)
  // The shop granted the application but credits the payment after the partner has gone, and the
  // credit is refused.
  const credit = { distributorId, price: 200, goodsPrice: 200, agencyFee: 0 }
  const late = await shop.post('/api/shoppingMall/v2/rechargeDistributionGoods', credit)
  expect(late.msg).toBe('该用户已注销')
})

test('experts of a partner may join elsewhere at once when it has nothing to sell, and what they paid stays on record', async () => {
  // The partner sells the goods of the shop, and the two experts sell for the partner, so the end
  // of the shop reaches them through the partner.
  const { shop, other, partner, first, second } = await people({
    shop: {},
    other: {},
    partner: { ...rich, partnerOf: ['shop'], account: { shopType: '2' } },
    first: rich,
    second: rich,
  })
  for (const one of [partner, other]) await openToAll(one)
  for (const one of [first, second]) expect((await becomeExpert(one, partner)).code).toBe('0000000')
  const fees = async () =>
    (await partner.get('/api/expertApi/doGetMyExpertRechargeRecord')).data.totalPrice
  expect(await switchTo(first, '1')).toBe(0)
  // Two experts have paid 100 each. One has left by now, and the sum doesn't shrink.
  expect(await fees()).toBe('200')
  expect((await giveUp(shop)).msg).toBe('操作成功')
  expect(await heardBy(second)).toContain('您代理的店铺已停止供货')
  // The partner itself is still there, but without its supplier it has nothing to sell, and that
  // is enough to set its expert free.
  expect((await becomeExpert(second, other)).code).toBe('0000000')
  await pass(1)
  expect(await fees()).toBe('200')
})

test('who still has money with a former supplier becomes no expert, to whom its prices are closed', async () => {
  const { other, partner } = await people({
    shop: {},
    other: {},
    partner: { canSpend: 200, partnerOf: ['shop'], goodsMoney: 200 },
  })
  await openToAll(other)
  expect(await switchTo(partner, '1')).toBe(0)
  // The partnership has ended, yet 200 are still with the former supplier, and that money is what
  // keeps the partner from becoming an expert.
  expect((await becomeExpert(partner, other)).msg).toBe('您当前的身份不能申请达人')
})

test('experts of a shop whose owner takes a job may join elsewhere at once', async () => {
  const { company, other, shop, expert } = await people({
    company: { account: { sysLevel: '0' } },
    other: {},
    shop: {},
    expert: rich,
  })
  for (const one of [shop, other]) await openToAll(one)
  expect((await becomeExpert(expert, shop)).code).toBe('0000000')
  // A phone that already has an account needs a code sent to it, so the owner's consent comes
  // before the job.
  const { phone } = shop
  await company.post('/api/loginApi/sendCode', { phone, type: '4' })
  const hired = await company.post('/api/companyApi/addStaffUser', {
    ...terms,
    phone,
    code: await codeOf(phone),
  })
  expect(hired.msg).toBe('操作成功')
  // This is the one message the expert gets, and the next step shows that the tie is gone at once,
  // with no jobs run in between.
  expect(await heardBy(expert)).toEqual(['您代理的店铺已停止供货'])
  expect((await becomeExpert(expert, other)).code).toBe('0000000')
})

test('a company hires whoever has only registered, once however often it asks, and finds them after they left', async () => {
  const { company, fresh } = await people({
    company: { account: { sysLevel: '0' } },
    fresh: { shop: { openCoupon: true } },
  })
  // The code is left out for a phone without an account, and given for one that is registered.
  const add = (phone: string, code = '') =>
    company.post('/api/companyApi/addStaffUser', { ...terms, phone, code })
  // The digits come from the present time, so that the number belongs to nobody in the database
  // yet.
  const unknown = `139${String(Date.now()).slice(-8)}`
  // The three requests run at the same time, and all of them have to succeed although they are
  // about the same new person.
  const replies = await Promise.all([1, 2, 3].map(() => add(unknown)))
  expect(replies.map(({ msg }) => msg)).toEqual(replies.map(() => '操作成功'))

  const { phone } = fresh
  await company.post('/api/loginApi/sendCode', { phone, type: '4' })
  expect((await add(phone, await codeOf(phone))).msg).toBe('操作成功')
  const [front] = await db.select().from(fronts).where(eq(fronts.userId, fresh.id))
  // What the shop had begun has ended.
  expect(front!.openCoupon).toBe(false)
  // Starts the removal directly, without the questions of giveUp.
  await transaction(db, (tx) => askRemoval(tx, fresh.id))
  const left = { state: '3', salesType1: '0', salesType2: '0' } as const
  const former = async () =>
    (await company.get('/api/companyApi/doGetStaffUserList2', left)).data.list
  // Former staff stay in the list under the name they had at work, while their phone is no longer
  // shown.
  expect(await former()).toMatchObject([{ id: fresh.id, staffName: 'A07 小雅', phone: '' }])
  await pass(50)
  expect(await isErased(fresh)).toBe(true)
  // The name at work outlasts even the erasure of the account.
  expect(await former()).toMatchObject([{ staffName: 'A07 小雅' }])
})
