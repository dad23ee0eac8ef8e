/*
 * Plays the partner and expert programmes through the API of a test server and checks replies,
 * prices and wallets. The helpers at the top set fees, apply, decide and credit, and the tests
 * chain them in the order real people would, so most steps depend on the state the earlier ones
 * left. Payments by a provider are confirmed by booking their key directly, and some rows are
 * changed in the database where a test needs a special start. Replies give money as text in yuan,
 * while balances and table rows hold cents. After each test the books are checked as well.
 */
import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import type { PersonWish } from '../../testing'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  closeOrder,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'

const { db, people } = await testServer()
/**
 * These modules are loaded once testServer has finished; static imports would run before it.
 */
const { account, expertTerms, payment, product, sku, userCoupon } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { bookPayment } = await import('../wallet/payments')
const { creditGoodsMoney } = await import('../wallet/goodsMoney')
const { balanceOf } = await import('../wallet/wallet')
const { priceCards } = await import('../products/editing')

// Catches bookings that don't add up even where a test looks at other things, so a test can fail
// here although its own expectations hold.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

/**
 * Starts with shopType "0"; an accepted application turns it into "2", as the second test checks.
 */
const buyer = { account: { shopType: '0' } }
/**
 * Serves both the application of a partner and that of an expert.
 */
const form = { name: '林小满', phone: '13800000001', wechat: 'xiaoman', address: '杭州文三路1号' }

/** Asks 500 goods money and an agency fee of 200 that comes back by 10 a piece. */
const setFee = (owner: Person, price = 500) =>
  owner.post('/api/storedValueApi/updateShopAgencyPriceSet', {
    price,
    agencyFee: 200,
    single: 10,
    num: 20,
    invitationReward: 30,
  })
const open = (owner: Person) =>
  owner.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })

/** People of whom the `owner` takes partners. */
async function recruiting<Name extends string>(
  wishes: Record<Name | 'owner', PersonWish>,
  price?: number,
) {
  // The order matters: partners can't be switched on before a fee is set, as the first test shows.
  const all = await people(wishes)
  await setFee(all.owner, price)
  await open(all.owner)
  return all
}
/**
 * Sends the full price of 700, which is 500 goods money and 200 agency fee, as setFee asks by
 * default. With payType "5" nothing is paid through the app, so the price stays empty. For "4" the
 * applicant needs a wallet with money and a payment password.
 */
const applyTo = (owner: Person, who: Person, payType: '1' | '2' | '4' | '5', inviter?: Person) =>
  who.post('/api/shoppingMall/distributorApplicationByCompany', {
    ...form,
    shopUserId: owner.id,
    payType,
    payPassword: '123456',
    price: payType === '5' ? '' : 700,
    inviteUserId: inviter?.id,
  })
const applicationOf = async (owner: Person, who: Person) =>
  (await who.get('/api/shoppingMall/jumpDistributorApplication', { shopUserId: owner.id })).data
const stateOf = async (owner: Person, who: Person) => (await applicationOf(owner, who)).state
/**
 * Waiting applications come first and then the latest, which decide and creditByHand rely on when
 * they take the first one.
 */
const received = async (owner: Person) =>
  (await owner.get('/api/shoppingMall/doGetApplicationRecord')).data.list
async function decide(owner: Person, applicationState: '2' | '3') {
  const decision = { applicationId: (await received(owner))[0]!.id, applicationState }
  return owner.post('/api/shoppingMall/examineDistributionApplication', decision)
}
/**
 * The total and its parts must fit the fee that was agreed. Where recruiting was given another
 * price, the same one has to be passed here.
 */
const creditByHand = async (owner: Person, goodsPrice = 500) =>
  owner.post('/api/shoppingMall/v2/rechargeDistributionGoods', {
    distributorId: (await received(owner))[0]!.id,
    price: goodsPrice + 200,
    goodsPrice,
    agencyFee: 200,
  })
/**
 * What a partner has left as goods money and as agency fee, in yuan.
 */
const paidIn = async (partner: Person) => {
  const { data } = await partner.post('/api/shoppingMall/doGetLoan', {})
  return [data.surplusPrice, data.surplusAgencyFee]
}
/** What buyers pay for each of these goods, and what partners earn of that. */
async function terms(owner: Person, ids = owner.products.map(({ id }) => id)) {
  // The limit must cover all products of the owner, since an id that isn't on the page makes the
  // lookup fail. The result follows the order of the ids, not that of the list.
  const shown = { shopUserId: owner.id, limit: 100 }
  const { list } = (await owner.get('/api/shoppingMall/doGetProductList', shown)).data
  return ids.map((id) => {
    const { price, commission } = list.find(({ shopProductId }) => shopProductId === id)!
    return [price, commission]
  })
}
/**
 * In cents, unlike the texts that the API answers.
 */
const balances = (...whom: Person[]) => Promise.all(whom.map(({ id }) => balanceOf(db, id)))

test('nobody takes partners before the fee is set, nor changes it afterwards', async () => {
  const { owner, applicant } = await people({ owner: {}, applicant: buyer })
  expect(await open(owner)).toMatchObject({
    msg: '请先配置合伙人门槛金',
    data: { needsPartnerFee: true },
  })
  const closed = '卖家未开通合伙人功能'
  const said = async () => (await applicationOf(owner, applicant)).text
  // The refusal to an application and the text on its page have to be the same.
  expect([(await applyTo(owner, applicant, '5')).msg, await said()]).toEqual([closed, closed])
  expect((await setFee(owner)).code).toBe('0000000')
  await open(owner)
  expect(await said()).toBe('')
  // The fee may still change while nobody has joined. The application that follows sends no price,
  // so it isn't tied to the amount shown before.
  expect((await setFee(owner, 400)).code).toBe('0000000')
  await applyTo(owner, applicant, '5')
  await decide(owner, '2')
  // It is the accepted partner that locks the settings, not the switch or the first fee.
  expect((await setFee(owner, 300)).msg).toBe('已有合伙人加入，设置不可更改')
})

test('who settles the fee with the owner is credited by hand, once', async () => {
  const { owner, applicant, stranger } = await recruiting({
    owner: {},
    applicant: buyer,
    stranger: {},
  })
  // The stranger is named as inviter but is no partner of this owner, which is why no reward is
  // found at the end.
  await applyTo(owner, applicant, '5', stranger)
  expect(await stateOf(owner, applicant)).toBe('1')
  expect((await applyTo(owner, applicant, '5')).msg).toBe('您已提交申请，请等待店家审核')
  // Goods money can't be credited while the application still waits.
  expect((await creditByHand(owner)).msg).toBe('请先通过该合伙人的申请')

  await decide(owner, '2')
  // A decision is final: refusing after accepting is turned down.
  expect((await decide(owner, '3')).msg).toBe('该申请已通过')
  const [row] = await db.select().from(account).where(eq(account.id, applicant.id))
  expect(row).toMatchObject({ shopType: '2', jumpShopId: owner.id })
  // Acceptance alone credits nothing when the fee is settled outside the app; that takes the step
  // by hand.
  expect(await paidIn(applicant)).toEqual(['0', '0'])

  // Asks for 5200 in all where 700 was agreed, so it is refused before anything is credited.
  expect((await creditByHand(owner, 5000)).msg).toBe('合伙人门槛金已变化，请刷新后重试')
  expect((await creditByHand(owner)).code).toBe('0000000')
  expect((await creditByHand(owner)).msg).toBe('已给该合伙人充值，请勿重复操作')
  expect(await paidIn(applicant)).toEqual(['500', '200'])
  // The owner's wallet stays empty, because this money was never paid through it.
  expect(await balances(owner)).toEqual([0])
  // Only a partner is rewarded for bringing another one.
  expect(await paidIn(stranger)).toEqual(['0', '0'])
  const reward = await stranger.post('/api/shoppingMall/doGetInvitationReward', {})
  expect(reward.data.price).toBe('0')
})

test('what was paid is held until the decision: all of it goes back, or to the owner', async () => {
  // The balance is given in yuan, so the wallet starts with 100000 cents.
  const rich = { ...buyer, balance: 1000, payPassword: true }
  const { owner, applicant, inviter } = await recruiting({
    owner: {},
    inviter: { partnerOf: ['owner'] },
    applicant: rich,
  })
  await applyTo(owner, applicant, '4')
  // The applicant has paid 70000 of 100000 cents, but the owner has none of it until the decision.
  expect(await balances(owner, applicant)).toEqual([0, 30000])
  await decide(owner, '3')
  expect(await balances(owner, applicant)).toEqual([0, 100000])
  expect(await applicationOf(owner, applicant)).toMatchObject({ state: '3', isPaid: true })

  await applyTo(owner, applicant, '4', inviter)
  // The refused application stays in the list beside the new one, which waits and therefore comes
  // first for decide.
  expect(await received(owner)).toHaveLength(2)
  await decide(owner, '2')
  // The owner has the whole 70000 cents; the inviter's reward is goods money and takes nothing
  // from this wallet.
  expect(await balances(owner, applicant)).toEqual([70000, 30000])
  expect(await paidIn(applicant)).toEqual(['500', '200'])
  // Accepting credited the paid fee already, so crediting by hand would count it twice.
  expect((await creditByHand(owner)).msg).toBe('已给该合伙人充值，请勿重复操作')
  // The partner who brought the new one has the reward as goods money.
  expect(await paidIn(inviter)).toEqual(['30', '0'])
  const reward = await inviter.post('/api/shoppingMall/doGetInvitationReward', {})
  expect(reward.data.price).toBe('30')
})

test('an application by a provider exists once it is paid; a second payment goes back', async () => {
  const { owner, applicant } = await recruiting({ owner: {}, applicant: buyer })
  // Both orders are started before either is paid, so the applicant can end up paying twice.
  const first = await applyTo(owner, applicant, '1')
  const second = await applyTo(owner, applicant, '2')
  expect(await stateOf(owner, applicant)).toBe('0')
  expect(await received(owner)).toEqual([])
  // The second order is paid first and makes the application. Then the first one comes in too
  // late, and the last key repeats a confirmation that was already booked, which must change
  // nothing.
  for (const key of [second.data.wxpay, first.data.alipay, second.data.wxpay])
    await transaction(db, (inside) => bookPayment(inside, key!))
  // One application is left, with the payType of the order that was paid first.
  expect(await received(owner)).toMatchObject([{ payType: '2', applicationState: 1 }])
  await decide(owner, '3')
  // Money that came from a provider doesn't pass into the applicant's wallet when it goes back.
  expect(await balances(owner, applicant)).toEqual([0, 0])
})

test('where joining costs nothing the application is there at once, whatever was chosen to pay by', async () => {
  // Not made with recruiting, which would set an agency fee of 200 and so make joining cost
  // something.
  const { owner, applicant } = await people({ owner: {}, applicant: buyer })
  const free = { price: 0, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
  await owner.post('/api/storedValueApi/updateShopAgencyPriceSet', free)
  await open(owner)
  const reply = await applicant.post('/api/shoppingMall/distributorApplicationByCompany', {
    ...form,
    shopUserId: owner.id,
    payType: '2',
    payPassword: '',
    price: 0,
  })
  // With nothing to pay no order is started, so the order text is empty although a provider was
  // chosen.
  expect(reply).toMatchObject({ code: '0000000', data: { wxpay: '' } })
  // Nobody reads that money comes back which was never paid.
  expect(await applicationOf(owner, applicant)).toMatchObject({ state: '1', isPaid: false })
  expect((await decide(owner, '2')).code).toBe('0000000')
})

test('a partner earns what the owner has set, and gets the agency fee back by the piece', async () => {
  const { owner, partner, customer } = await recruiting(
    {
      owner: { products: 1 },
      partner: buyer,
      customer: { canSpend: 1000 },
    },
    0,
  )
  await applyTo(owner, partner, '5')
  await decide(owner, '2')
  // Goods money is set to 0 here, so only the agency fee of 200 is credited and can come back from
  // the first sale on.
  await creditByHand(owner, 0)
  // Discounts are in tenths of the tag price: 8 of a tag price of 199 makes 159.2.
  const discounts = { oneDiscountA: 8, oneDiscountB: 6, twoDiscountA: 5, twoDiscountB: 5 }
  const rates = { commissionRateOne: '25.00', commissionRateTwo: '0.00' }
  await owner.post('/api/shoppingMall/setCommissionProportion', { ...discounts, ...rates })
  const beyond = { ...rates, commissionRateOne: '300' }
  const refused = await owner.post('/api/shoppingMall/setCommissionProportion', beyond)
  expect(refused.msg).toBe('合伙人分销佣金不能超过100%')
  // The rates alone leave the discounts as they are.
  await owner.post('/api/shoppingMall/setCommissionProportion', rates)
  const settings = await owner.get('/api/shoppingMall/jumpDistributionSetting')
  expect(settings.data).toMatchObject({ oneDiscountA: '8', oneDiscountB: '6', ...rates })

  const list = [owner.products[0]!.id]
  await partner.postJson('/api/shoppingMall/batchAddAgentProduct', { shopUserId: owner.id, list })
  const shop = { shopUserId: partner.id }
  const [listed] = (await customer.get('/api/shoppingMall/doGetProductList', shop)).data.list
  expect(listed).toMatchObject({ tagPrice: '199', marketPrice: '159.2' })
  // The customer buys the partner's listing, which has its own id, but with the skus of the
  // owner's product.
  const front = { ...partner, products: [{ ...owner.products[0]!, id: listed!.shopProductId }] }
  const orderId = await ordered(customer, front, 2)
  await payFromWallet(customer, orderId)
  const orders = async (type: '1' | '2' | '3') =>
    (await owner.get('/api/shoppingMall/doGetDistributionOrderList', { type })).data.list
  // Two pieces cost 318.4, and a quarter of that is 79.6. The same order then moves through the
  // three types: paid, sent and received.
  expect(await orders('1')).toMatchObject([{ name: 'partner', rebate: '79.6' }])
  await ship(owner, orderId)
  expect(await orders('2')).toHaveLength(1)
  await receive(customer, orderId)
  expect(await orders('3')).toHaveLength(1)
  // 25 % of 318.4, and 10 a piece.
  expect(await balances(owner, partner)).toEqual([31840 - 7960 - 2000, 7960 + 2000])
  // Two pieces at 10 each have brought back 20 of the 200.
  expect(await paidIn(partner)).toEqual(['0', '180'])
  /** What the owner reads of it: of the sale, and in all. */
  const statistics = async () => {
    const sales = { type: '2', queryType: '1' } as const
    const [row] = (await owner.get('/api/shoppingMall/doGetSalesStatisticsList', sales)).data.list
    const { data } = await owner.get('/api/shoppingMall/doGetSalesStatisticsHome')
    const { distributionProfit, distributionMonProfit, distributionDayProfit } = data
    const sums = [distributionProfit, distributionMonProfit, distributionDayProfit]
    return [row!.partnerCommission, row!.agency, row!.profit, ...sums]
  }
  // The profit is what the owner keeps: 318.4 less 79.6 commission and 20 agency fee is 218.8. All
  // of it was earned today, so the sums for all time, month and day agree.
  expect(await statistics()).toEqual(['79.6', '20', '218.8', '218.8', '218.8', '218.8'])

  // Of what comes back nobody has earned anything, and the fee is owed again.
  const { id: afterSaleId } = await askForMoney(customer, orderId)
  await owner.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId, type: '1' })
  expect(await balances(owner, partner, customer)).toEqual([0, 0, 100000])
  expect(await paidIn(partner)).toEqual(['0', '200'])
  // The row still shows the commission of the sale, but the agency fee and the profits fall to 0.
  expect(await statistics()).toEqual(['79.6', '0', '0', '0', '0', '0'])

  // As long as there is goods money nothing of the fee comes back.
  await creditGoodsMoney(db, { partnerId: partner.id, supplierId: owner.id, cents: 100 })
  const next = await ordered(customer, front)
  await payFromWallet(customer, next)
  await ship(owner, next)
  await receive(customer, next)
  expect(await paidIn(partner)).toEqual(['1', '200'])
})

test('a commission that was typed stays what it is when buyers pay something else', async () => {
  const { owner } = await people({ owner: { products: 1 } })
  // The discounts 8 and 6 alone would leave partners 25 %, so 30 counts as typed.
  const rates = { commissionRateOne: '30.00', commissionRateTwo: '0.00' }
  const discounts = { oneDiscountA: 8, oneDiscountB: 6, twoDiscountA: 5, twoDiscountB: 5 }
  await owner.post('/api/shoppingMall/setCommissionProportion', { ...discounts, ...rates })
  // 30 % of 159.2 is 47.76.
  expect(await terms(owner)).toEqual([['159.2', '47.76']])
  const paid = { oneDiscountA: 9, twoDiscountA: 5 }
  const change = (wish: typeof paid) => owner.post('/api/shoppingMall/updateShopProductPrice', wish)
  await change(paid)
  expect((await change({ ...paid, oneDiscountA: 10.5 })).msg).toBe('折扣不能超过10折')
  // The refused discount of 10.5 has changed nothing. At 9 tenths buyers pay 179.1, and 30 % of
  // that is 53.73.
  expect(await terms(owner)).toEqual([['179.1', '53.73']])
  const { data } = await owner.get('/api/shoppingMall/jumpDistributionSetting')
  expect(data).toMatchObject({ oneDiscountA: '9', ...rates })
})

test('before a discount changes prices its owner hears which, and goods with their own may keep them', async () => {
  const { owner } = await people({ owner: { products: 4 } })
  const [shirt, coat, offer] = owner.products
  // Clears the market price unless one is given, so the product has no price of its own and
  // follows the discount.
  const price = (id: string, tagPrice: number, values: Partial<typeof sku.$inferInsert>) =>
    db
      .update(sku)
      .set({ tagPrice, marketPrice: null, ...values })
      .where(eq(sku.productId, id))
  await price(shirt!.id, 8900, {})
  await price(coat!.id, 89_900, { marketPrice: 69_900 })
  // Goods with priceType "2" follow the second pair of discounts and the second rate.
  await db.update(product).set({ priceType: '2' }).where(eq(product.id, offer!.id))
  await price(offer!.id, 10_000, { marketPrice: 6000, price: 5000 })
  // The fourth product is deleted so that it must not show up in the counts below.
  await owner.post('/api/shoppingMall/deleteProduct', { shopProId: owner.products[3]!.id })
  // The skus were written past the API, so their product cards have to be priced by hand.
  await priceCards(db, [shirt!.id, coat!.id, offer!.id])
  const prices = () => terms(owner, [shirt!.id, coat!.id, offer!.id])
  const path = '/api/shoppingMall/setCommissionProportion'
  const save = async (goods: 'ask' | 'plain' | 'all', discounts = {}) => {
    const typed = { oneDiscountA: 8, oneDiscountB: 6, twoDiscountA: 9, twoDiscountB: 4.5 }
    const rates = { commissionRateOne: '25.00', commissionRateTwo: '50.00' }
    return (await owner.post(path, { ...typed, ...rates, ...discounts, goods })).data
  }

  const before = await prices()
  // Three goods are left, and only the shirt has no price of its own. The example is the coat: 8
  // tenths of 899 is 719.2, which is more than its present 699.
  const question = { goods: 3, plain: 1, example: { before: '699', after: '719.2' } }
  expect(await save('ask')).toMatchObject(question)
  // Asking must not save anything yet.
  expect(await prices()).toEqual(before)

  // Partners earn the same part of every price.
  await save('plain')
  // Only the shirt takes the discount, 8 tenths of 89. The coat and the offer keep their prices,
  // and partners earn 25 % of the first two and 50 % of the offer.
  const kept = [
    ['71.2', '17.8'],
    ['699', '174.75'],
    ['50', '25'],
  ]
  expect(await prices()).toEqual(kept)
  // What is only for partners asks nothing, and leaves goods at their own prices.
  const forPartners = { oneDiscountB: 4, commissionRateOne: '50.00' }
  expect(await save('ask', forPartners)).toMatchObject({ goods: 0 })
  await save('all', forPartners)
  // The coat still costs 699, as what buyers pay wasn't changed, but partners now earn half of it.
  expect((await prices())[1]).toEqual(['699', '349.5'])

  // No offer becomes dearer than it was before.
  await save('all', { oneDiscountA: 7, twoDiscountA: 8 })
  // With "all" the coat loses its own price: 7 tenths of 899 is 629.3. The offer would come to 80
  // by its discount and stays at 60.
  expect((await prices()).map(([paid]) => paid)).toEqual(['62.3', '629.3', '60'])
})

test('partners earn of whatever buyers pay now what the shop has set, but for a price typed for them', async () => {
  const { owner } = await people({ owner: { products: 2 } })
  const [coat, jeans] = owner.products.map(({ id }) => id)
  // The partner price is typed for the jeans: 139 less 130 leaves partners 9, whatever the rate
  // is.
  const jeansPrices = { tagPrice: 15_900, marketPrice: 13_900, partnerPrice: 13_000 }
  await db.update(sku).set(jeansPrices).where(eq(sku.productId, jeans!))
  await priceCards(db, [jeans!])
  const rates = (commissionRateOne: string) =>
    owner.post('/api/shoppingMall/setCommissionProportion', {
      commissionRateOne,
      commissionRateTwo: '10',
    })
  await rates('20')
  // The coat follows the rate, 20 % of 159.
  expect(await terms(owner)).toEqual([
    ['159', '31.8'],
    ['139', '9'],
  ])
  const ofCoat = async () => (await terms(owner))[0]
  // Several skus can share a size, and the discount takes one price for each size.
  const sizes = [...new Set(owner.products[0]!.skus.map(({ size }) => size))]
  const list = sizes.map((size) => ({ size, price: '99' }))
  await owner.postJson('/api/shoppingMall/addShopDiscountProductA', { shopProId: coat!, list })
  // As an offer the coat falls under the second rate, 10 % of 99.
  expect(await ofCoat()).toEqual(['99', '9.9'])
  await owner.postJson('/api/shoppingMall/batchCheapMoveHome', { list: [coat!] })
  // Once the offer ends, both the old price and the first rate are back.
  expect(await ofCoat()).toEqual(['159', '31.8'])
  const unchanged = {
    content: '大衣',
    images: '/media/a.jpg',
    mainImage: '',
    colors: '',
    sizes: '',
  }
  const dearer = { ...unchanged, id: coat!, marketPrice: '189' }
  await owner.postJson('/api/shoppingMall/editProduct', dearer)
  expect(await ofCoat()).toEqual(['189', '37.8'])
  await rates('30')
  // The new rate reaches the coat, 30 % of 189, while the jeans stay at 9.
  expect(await terms(owner)).toEqual([
    ['189', '56.7'],
    ['139', '9'],
  ])
})

test('a commission nobody typed follows what buyers pay, also after it was nothing', async () => {
  const { owner } = await people({ owner: { products: 1 } })
  const discounts = { oneDiscountA: 8, oneDiscountB: 6, twoDiscountA: 5, twoDiscountB: 5 }
  // Exactly what the discounts give: buyers pay 8 tenths and partners 6, which leaves a quarter of
  // the price. So it doesn't count as typed.
  const rates = { commissionRateOne: '25.00', commissionRateTwo: '0.00' }
  await owner.post('/api/shoppingMall/setCommissionProportion', { ...discounts, ...rates })
  const after = async (oneDiscountA: number) => {
    const paid = { oneDiscountA, twoDiscountA: 5 }
    await owner.post('/api/shoppingMall/updateShopProductPrice', paid)
    return (await terms(owner))[0]
  }
  // Partners would pay 6 tenths, 119.4, which is more than the 99.5 of buyers, so nothing is left
  // to earn.
  expect(await after(5)).toEqual(['99.5', '0'])
  // The nothing from before must not stick: 159.2 less 119.4 is 39.8 again.
  expect(await after(8)).toEqual(['159.2', '39.8'])
})

test('an expert pays once; who brought them is rewarded out of the fee', async () => {
  const well = { ...buyer, balance: 300, payPassword: true }
  const { owner, elsewhere, first, second, third, stranger } = await people({
    owner: {},
    elsewhere: {},
    first: well,
    second: well,
    third: well,
    stranger: well,
  })
  // The price is what the person was shown; it is compared with the threshold at the time of
  // joining. All pay from their wallets, so joining is done at once.
  const join = (who: Person, price: number, inviter?: Person, shop = owner) =>
    who.post('/api/expertApi/becomeExpert', {
      ...form,
      shopId: shop.id,
      price,
      payType: '4',
      payPassword: '123456',
      inviteUserId: inviter?.id,
    })
  expect((await join(first, 100)).msg).toBe('该店铺尚未开启达人功能')
  const settings = { id: '', invitationReward: 20, commissionRate: 10, couponNum: 5, isPush: true }
  await owner.post('/api/expertApi/editMyConfig', { ...settings, thresholdAmount: 100 })
  expect((await join(first, 1)).msg).toBe('达人门槛金已变化，请确认后重新支付')
  // Two requests at the same time must take the fee once. The account is locked before it is asked
  // whether they may join, so the later one finds an expert.
  await Promise.all([join(first, 100), join(first, 100)])
  await join(second, 100, first)
  // The first has 300 less 100 and a reward of 20. The owner has 100 from the first and 80 from
  // the second.
  expect(await balances(owner, first, second)).toEqual([18000, 22000, 20000])
  const coupons = await db.select().from(userCoupon).where(eq(userCoupon.userId, second.id))
  // One fee brings the whole set of five coupons.
  expect(coupons).toHaveLength(5)

  const listed = await owner.get('/api/expertApi/doGetMyExpertList')
  expect(listed.data.list.map(({ id, inviteName }) => [id, inviteName])).toEqual([
    [second.id, 'first'],
    [first.id, ''],
  ])
  const own = await first.get('/api/expertApi/doGetMyExpertList')
  // An expert reads the ones they brought, without phone and address, while the owner above reads
  // all experts of the shop.
  expect(own.data.list).toMatchObject([{ id: second.id, phone: '', address: '' }])
  const fees = await owner.get('/api/expertApi/doGetMyExpertRechargeRecord')
  // These are the full fees, so the sum is 200 although 20 of it went on to the inviter.
  expect(fees.data).toMatchObject({ totalPrice: '200', list: [{ price: '100' }, { price: '100' }] })
  const brought = (days = {}) => first.get('/api/expertApi/doGetExpertInviteRecord', days)
  expect((await brought()).data).toMatchObject({ total: 1, totalPrice: '20' })
  const before = { startTime: '2020-01-01 00:00:00', endTime: '2020-12-31 23:59:59' }
  // A period without experts gives an empty list and a sum of 0, not an empty value.
  expect((await brought(before)).data).toEqual({ total: 0, totalPrice: '0', list: [] })
  const programme = { type: '2' } as const
  const above = await second.get('/api/expertApi/doGetExpertConfigByUserId', programme)
  expect(above.data.expertConfig?.thresholdAmount).toBe('100')
  // An expert of another shop is a stranger here.
  await elsewhere.post('/api/expertApi/editMyConfig', { ...settings, thresholdAmount: 100 })
  await join(stranger, 100, undefined, elsewhere)
  await join(third, 100, stranger)
  // The owner keeps the whole fee of the third, and the stranger has only paid their own 100.
  expect(await balances(owner, stranger)).toEqual([28000, 20000])
})

test('the front of an expert shows the goods of its shop; a partner pays its experts of the commission', async () => {
  const well = { account: { shopType: '0' }, canSpend: 1000 }
  const { owner, partner, first, customer } = await people({
    owner: { products: 1 },
    partner: { partnerOf: ['owner'] },
    first: well,
    customer: well,
  })
  const rates = { commissionRateOne: '25.00', commissionRateTwo: '0.00' }
  // Buyers pay 159.2 of 199, and the partner earns a quarter of that, 39.8.
  const discounts = { oneDiscountA: 8, oneDiscountB: 6, twoDiscountA: 5, twoDiscountB: 5 }
  await owner.post('/api/shoppingMall/setCommissionProportion', { ...discounts, ...rates })
  const goods = { shopUserId: owner.id, list: [owner.products[0]!.id] }
  await partner.postJson('/api/shoppingMall/batchAddAgentProduct', goods)
  // The partner leads a programme of its own: its experts get 10 % of what buyers pay.
  await partner.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: 100,
    invitationReward: 20,
    commissionRate: 10,
    couponNum: 0,
    isPush: false,
  })
  await first.post('/api/expertApi/becomeExpert', {
    ...form,
    shopId: partner.id,
    price: 100,
    payType: '4',
    payPassword: '123456',
  })
  const front = async (who: Person) =>
    (await who.get('/api/shoppingMall/doGetProductList', { shopUserId: first.id })).data.list
  const [shown] = await front(customer)
  expect(shown).toMatchObject({ marketPrice: '159.2' })
  // The expert reads their own 10 % of 159.2, not the partner's commission.
  expect(await front(first)).toMatchObject([{ commission: '15.92' }])

  // The expert's id in the order ties the sale to them, even when they are the buyer.
  const buying = async (who = customer) => {
    const { data } = await who.postJson('/api/mallOrderApi/orderSubmit', {
      productId: shown!.shopProductId,
      expertId: first.id,
      list: [
        {
          skuId: owner.products[0]!.skus[0]!.id,
          num: 1,
        },
      ],
    })
    await payFromWallet(who, data.orderId)
    return data.orderId
  }
  const orderId = await buying()
  const detail = '/api/mallOrderApi/doGetMySalesOrderDetailByDistributor'
  const sold = await partner.get(detail, { orderId })
  // The partner reads both parts: 39.8 less the expert's 15.92 leaves 23.88.
  expect(sold.data).toMatchObject({ expertRebate: '15.92', specialDisplayAmount: '23.88' })
  const mine = await first.get(detail, { orderId })
  // The partner's commission stays empty for the expert.
  expect(mine.data).toMatchObject({ expertRebate: '15.92', expertMyself: true, rebate: '' })
  const heard = await first.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  expect(heard.data.list).toMatchObject([{ title: '您带来的买家已付款，佣金￥15.92' }])
  const followed = await first.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', {
    orderId,
  })
  expect(followed.data).toMatchObject({ rebate: '', list: [{ rebate: '' }] })
  const list = '/api/mallOrderApi/doGetMySalesOrderListByDistributor'
  const listed = async (who: Person) => (await who.get(list, {})).data.list
  expect(await listed(first)).toMatchObject([{ orderId, orderRebate: '15.92' }])
  expect(await listed(partner)).toMatchObject([{ orderId, orderRebate: '39.8' }])
  const earned = async (who: Person) =>
    (await who.get('/api/expertApi/doGetExpertOrderList', { type: '1' })).data.list
  // The same share is seen from two sides: the partner reads who earned it, the expert who bought.
  expect(await earned(partner)).toMatchObject([{ name: 'first', rebate: '15.92' }])
  expect(await earned(first)).toMatchObject([{ name: 'customer', rebate: '15.92' }])
  // The owner sold through a partner, who pays the expert, so this isn't an earning the owner has
  // to read.
  expect(await earned(owner)).toEqual([])
  // Nobody is rewarded for what they buy themselves.
  const own = await buying(first)
  expect(await earned(first)).toHaveLength(1)
  // Closing the expert's own order gives their money back, so the balances below count the
  // customer's order alone.
  await closeOrder(owner, own)
  await ship(owner, orderId)
  await receive(customer, orderId)
  // The owner keeps 119.4 of 159.2. The partner has the fee of 100 and 23.88, and the expert has
  // 1000 less that fee plus 15.92.
  expect(await balances(owner, partner, first)).toEqual([11940, 10000 + 2388, 90000 + 1592])

  // Never more than the commission, and all of it comes back with the goods.
  await partner.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: 100,
    invitationReward: 20,
    commissionRate: 40,
    couponNum: 0,
    isPush: false,
  })
  const second = await buying()
  await ship(owner, second)
  await receive(customer, second)
  // 40 % of 159.2 would be 63.68, but the partner earns only 39.8 on the sale. All of that goes to
  // the expert, and the partner's balance stays as it was.
  expect(await balances(owner, partner, first)).toEqual([23880, 12388, 91592 + 3980])
  const { id: afterSaleId } = await askForMoney(customer, second)
  await owner.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId, type: '1' })
  // The refund undoes the second order alone; what the first one brought stays with all three.
  expect(await balances(owner, partner, first)).toEqual([11940, 12388, 91592])
  const lost = await first.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  expect(lost.data.list[0]).toMatchObject({ title: '买家已退款，佣金￥39.80已取消' })
})

test('who pays for becoming an expert of a shop that closed meanwhile has the money back', async () => {
  const { owner, first } = await people({ owner: {}, first: buyer })
  const settings = { id: '', invitationReward: 0, commissionRate: 10, couponNum: 0, isPush: false }
  await owner.post('/api/expertApi/editMyConfig', { ...settings, thresholdAmount: 100 })
  const wish = { ...form, shopId: owner.id, price: 100, payType: '2', payPassword: '' } as const
  const { data } = await first.post('/api/expertApi/becomeExpert', wish)
  // The programme has to go after the order was started, as becomeExpert would refuse without it,
  // and before the payment is booked.
  await db.delete(expertTerms).where(eq(expertTerms.shopId, owner.id))
  await transaction(db, (tx) => bookPayment(tx, data.wxpay!))
  const [paid] = await db.select().from(payment).where(eq(payment.key, data.wxpay!))
  // The payment itself stays paid, and all of its 10000 cents are marked as returned.
  expect(paid).toMatchObject({ state: 'paid', refunded: 10000 })
})

test('who came by an invitation loses nothing with the shop that registering gave them; a seller would', async () => {
  const { owner, partner, expert, seller } = await recruiting({
    owner: {},
    partner: {},
    expert: {},
    seller: { products: 1 },
  })
  const settings = { id: '', invitationReward: 0, commissionRate: 10, couponNum: 0, isPush: false }
  // With a threshold of 0 joining is done at once, though a provider is chosen below.
  await owner.post('/api/expertApi/editMyConfig', { ...settings, thresholdAmount: 0 })
  // Answers the text of the page together with the code of the attempt, so both can be compared.
  const joinExperts = async (who: Person) => {
    const fields = { ...form, shopId: owner.id, price: 0, payType: '2', payPassword: '' } as const
    const { data } = await who.get('/api/expertApi/doGetMyConfig', { shopId: owner.id })
    return [data.text, (await who.post('/api/expertApi/becomeExpert', fields)).code]
  }
  // This person has a shop too, but nothing is listed or ordered there, so it doesn't stand in the
  // way.
  expect(await joinExperts(expert)).toEqual(['', '0000000'])
  expect((await joinExperts(seller))[0]).toBe('您当前的身份不能申请达人')

  expect((await applicationOf(owner, partner)).text).toBe('')
  await applyTo(owner, partner, '5')
  expect((await decide(owner, '2')).code).toBe('0000000')
  // The same kind of empty shop no longer helps once its owner has become a partner.
  expect((await joinExperts(partner))[0]).toBe('您当前的身份不能申请达人')
  expect((await applicationOf(owner, seller)).text).toContain('您已经是自营商城卖家')
  expect((await applyTo(owner, seller, '5')).msg).toContain('您已经是自营商城卖家')
})

test('a partner of several shops hears of each that sells no goods of its own any more', async () => {
  const { first, second, third, partner } = await people({
    first: { products: 1 },
    second: { products: 1 },
    third: { products: 1 },
    partner: { partnerOf: ['first', 'second', 'third'] },
  })
  // Takes one product from each of the three, so the number on sale shows how many suppliers are
  // left.
  for (const { products } of [first, second, third])
    await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: products[0]!.id })
  const sells = async () => {
    const own = { shopUserId: partner.id }
    const { data } = await partner.get('/api/shoppingMall/doGetProductList', own)
    return data.list.length
  }
  expect(await sells()).toBe(3)
  const { id: userId, user } = first
  // The first deletes the account before the second switches its shop, which fixes the order of
  // the messages read below.
  await first.post('/api/loginApi/logOut', { userId, token: user.token, removeAccount: true })
  await second.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2' })
  expect(await sells()).toBe(1)
  const { data } = await partner.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
  // The latest message comes first. Only the part before the comma is compared, which names the
  // shop and the reason.
  expect(data.list.map(({ message }) => message.split('，')[0])).toEqual([
    'second已切换为分销店铺',
    'first已注销账号',
  ])
  const parent = await partner.get('/api/shoppingMall/doGetMyParent', {})
  // The third is the one supplier left, so it has to be the partner's parent now.
  expect(parent.data.parentId).toBe(third.id)
})
