/*
 * Plays stories about money between shops, partners, experts and buyers, and compares what comes
 * out with a table. A story is a function that makes its own people, acts mostly through the API,
 * and returns what it saw as one value: messages, balances in yuan, counts. The table pairs a name
 * with such a function and the expected value, and one test runs through all of it. After each
 * story the books of the shared database must show no fault. Products cost 159 in most stories,
 * which is where many of the sums come from.
 */
import { and, eq, gt, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { UserCoupon } from '@contract/families/couponApi'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billed,
  closeOrder,
  orderFromAlbum,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
/**
 * These modules are loaded with await import because static imports would be hoisted above
 * testServer(). This way they are asked for here once the server stands.
 */
const { day } = await import('../../clock')
const { address, afterSale, balance, sku, userCoupon } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { askRemoval } = await import('../accounts/removal')
const { reopenSales } = await import('../orders/album/change')
const { collectOutside } = await import('./ahead')
const { rewardCategory } = await import('./claims')
const { owed } = await import('./goodsMoney')
const { transfer } = await import('./ledger')
const { bookPayment } = await import('./payments')
const { balanceOf, topUpWallet } = await import('./wallet')

const payPassword = '123456'
const buyer = { account: { shopType: '0' } }
const person = { name: '林小满', phone: '13800000001', address: '杭州文三路1号' }

/**
 * The ledger counts in cents and the stories in yuan. The result has one number for each person,
 * in the order in which they were given.
 */
const balances = (...whom: Person[]) =>
  Promise.all(whom.map(async ({ id }) => (await balanceOf(db, id)) / 100))

/** Somebody spends money elsewhere, in yuan. */
const spend = ({ id: owner }: Person, yuan: number) =>
  transfer(db, '', [
    { kind: 'wallet', owner, cents: -yuan * 100 },
    { kind: 'payout', owner, cents: yuan * 100 },
  ])

/** The last news that each of some people has had. */
const heard = (...whom: Person[]) =>
  Promise.all(
    whom.map(async (one) => {
      // The list begins with the latest message, so somebody who has had none gives undefined.
      const { data } = await one.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
      return data.list[0]?.message
    }),
  )

/**
 * The money goes straight into the wallet without a payment provider. Stories use it to see
 * whether a debt is settled from whatever comes in.
 */
const topUp = ({ id }: Person, yuan: number) => topUpWallet(db, id, yuan * 100)

/** The seller has sent an order, and its buyer has it. */
async function deliver(seller: Person, customer: Person, orderId: string) {
  // An order has to be sent before its buyer can confirm the receipt.
  await ship(seller, orderId)
  await receive(customer, orderId)
}

/** The seller grants the buyer the money for an item back. */
async function refund(seller: Person, customer: Person, orderId: string, place = 0) {
  // The place is the position of the item in the order, so a story with several items can refund
  // them one by one.
  const { id: afterSaleId } = await askForMoney(customer, orderId, place)
  const granted = { afterSaleId, type: '1' } as const
  return seller.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
}

/** A provider says that a payment was made. */
const arrives = (key = '') => transaction(db, (tx) => bookPayment(tx, key))

/**
 * The fee is what an expert pays to join, the reward what the inviter gets of it. The commission
 * is ten per cent unless a story sets another.
 */
const setProgramme = (
  owner: Person,
  fee: number,
  reward: number,
  givesCoupons: boolean,
  commissionRate = 10,
) =>
  owner.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: fee,
    invitationReward: reward,
    commissionRate,
    couponNum: 0,
    isPush: givesCoupons,
  })

/**
 * Having an inviter also changes the way of paying: '2' leaves the payment open and answers with a
 * key for arrives, while '4' takes the fee out of the wallet at once.
 */
const becomeExpert = (who: Person, owner: Person, price: number, inviter?: Person) =>
  who.post('/api/expertApi/becomeExpert', {
    ...person,
    shopId: owner.id,
    price,
    payType: inviter ? '2' : '4',
    payPassword,
    inviteUserId: inviter?.id,
  })

/** Somebody pays the fee by WeChat, and the owner changes the programme before the money is there. */
async function feeOnItsWay(
  before: [fee: number, reward: number, givesCoupons: boolean],
  after: typeof before,
) {
  // The inviter starts with a balance of 0, so whatever is there at the end is the reward.
  const { owner, inviter, expert } = await people({
    owner: {},
    inviter: { ...buyer, balance: 0, payPassword: true },
    expert: buyer,
  })
  // While the programme is free the inviter can become an expert without money. The terms to be
  // tested are set only after that.
  await setProgramme(owner, 0, 0, false)
  await becomeExpert(inviter, owner, 0)
  await setProgramme(owner, ...before)
  // The payment is open from here until arrives. The programme changes in between, and the terms
  // from before must still hold.
  const { data } = await becomeExpert(expert, owner, before[0], inviter)
  await setProgramme(owner, ...after)
  await arrives(data.wxpay)
  // With a fee of 20 and a reward of 5 this gives 1 coupon, 15 for the owner and 5 for the
  // inviter. A fee of 2000 with a reward of 100 gives 100 coupons, 1900 and 100, so each 20 yuan
  // paid has bought one coupon.
  const coupons = await db.$count(userCoupon, eq(userCoupon.userId, expert.id))
  return [coupons, ...(await balances(owner, inviter))]
}

/** An expert has paid for ten coupons and gives one to a friend; then the shop gives up its goods. */
async function couponsWithoutGoods() {
  const { owner, expert, friend } = await people({
    owner: {},
    expert: { ...buyer, canSpend: 200 },
    friend: buyer,
  })
  // A fee of 200 buys ten coupons, each worth 20 when it is paid back.
  await setProgramme(owner, 200, 0, true)
  await becomeExpert(expert, owner, 200)
  // The type assertion claims at least one coupon. If there were none, taking the id out of the
  // first would throw and fail the story here.
  const [{ id }] = (await expert.get('/api/couponApi/doGetMyCoupon', {})).data.list as [UserCoupon]
  await expert.post('/api/couponApi/giveMyCoupon', { userCouponId: id })
  await friend.post('/api/couponApi/takeOfferedCoupon', { couponId: id })
  // The first call agrees to nothing and is answered with a warning that names the sum. Sending
  // that very text back is the consent, so a shop can only agree to what it has read.
  const turn = (agreed: string) =>
    owner.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed })
  const { msg } = await turn('')
  await turn(msg)
  // The owner asks for a programme with coupons once more, now without goods of its own. The
  // isPush that is read back must be false all the same.
  await setProgramme(owner, 200, 0, true)
  const asked = { shopId: owner.id }
  const { isPush } = (await owner.get('/api/expertApi/doGetMyConfig', asked)).data
  // The expert still had nine coupons and gets 180, the friend one and gets 20. The money goes to
  // whoever holds the coupon, and the owner's 200 is used up.
  return [msg, await balances(owner, expert, friend), isPush]
}

/** One of ten paid coupons was used for an order that is refunded once the shop has given up its goods. */
async function couponBackWithoutGoods() {
  // The expert has 400, pays a fee of 200 for ten coupons, and buys for 159 with one of them,
  // which leaves 139 to pay and 61 in the wallet.
  const { owner, expert } = await people({
    owner: { products: 1 },
    expert: { ...buyer, canSpend: 400 },
  })
  await setProgramme(owner, 200, 0, true)
  await becomeExpert(expert, owner, 200)
  const orderId = await ordered(expert, owner)
  // Pages are counted from 1, so this asks for one coupon from the first page.
  const asked = { orderId, limit: 1, offset: 1 }
  const { data } = await expert.get('/api/couponApi/doGetMyCouponByOrderId', asked)
  await expert.post('/api/mallOrderApi/applyCoupon', { orderId, couponId: data.list[0]!.id })
  await payFromWallet(expert, orderId)
  await deliver(owner, expert, orderId)
  const turn = (agreed: string) =>
    owner.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed })
  // The switch pays back the nine unused coupons, 180 in all. The expert then has 61 + 180 = 241,
  // and the owner 200 + 139 - 180 = 159.
  await turn((await turn('')).msg)
  const before = await balances(owner, expert)
  // The refund brings the 139 that were paid and 20 for the coupon, which can't be used again in a
  // shop without goods. The expert is back at 400 and the owner at 0.
  await refund(owner, expert, orderId)
  return [before, await balances(owner, expert)]
}

/** A partner has paid in 300 and was given 30 for bringing another one; then the shop gives up its goods. */
async function rewardLeft() {
  const { owner, partner } = await people({
    owner: {},
    partner: { partnerOf: ['owner'], goodsMoney: 300 },
  })
  const between = { partnerId: partner.id, supplierId: owner.id }
  // The 3000 are cents. The category is what marks these 30 as a reward, as against the 300 that
  // the partner paid in.
  await transfer(db, '', await owed(db, 'goodsMoney', between, 3000, '奖励', rewardCategory))
  const turn = (agreed: string) =>
    owner.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed })
  // The 300 go to the partner's wallet and the 30 end, so nothing of either is left to spend at
  // this shop.
  await turn((await turn('')).msg)
  const { usePrice, surplusPrice } = (await partner.post('/api/shoppingMall/doGetLoan', {})).data
  // The notice has to name both sums, since the partner sees just one of them arrive. The two
  // zeros are what the loan page shows as used and as left.
  return [...(await heard(partner)), await balances(owner, partner), usePrice, surplusPrice]
}

/** The ways in which a shop stops taking stored value; each answers why it may not. */
const switches = {
  // This way calls the domain directly. A refusal rejects the promise, and its message becomes the
  // answer; an empty answer means that the switch went through.
  collectsOutside: (shop: Person) =>
    transaction(db, (tx) => collectOutside(tx, shop.id, true)).then(
      () => '',
      ({ message }) => message,
    ),
  // The route has two ways of saying no: data with a state stands for orders that are still open,
  // and a reply without data carries a message. The empty string again means that nothing stood
  // against it.
  sellsForOthers: async (shop: Person) => {
    const { data, msg } = await shop.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2' })
    if (data) return data.state ? 'open orders' : ''
    return msg
  },
}

/**
 * The shop has to offer the sum before the member can buy it, and the offer must be the same in
 * both calls. The member pays from the wallet.
 */
async function payAhead(member: Person, shop: Person, rechargePrice: number, givePrice = 0) {
  const offer = { rechargePrice, givePrice }
  await shop.post('/api/storedValueApi/updateShopStoredValueDetail', { ...offer, openRecharge: 1 })
  const wish = { ...offer, shopId: shop.id, payType: '4', payPassword } as const
  return member.post('/api/storedValueApi/submitOrder', wish)
}

/** The wallet adds what is missing. */
async function payStored(member: Person, orderId: string, missing?: string) {
  // Left out, the missing part is undefined and the order is paid from stored value alone. The
  // code is checked here because a refused payment would otherwise show only in the balances at
  // the end.
  const password = { payPassword, remark: '' }
  const wish = { orderId, paymentMethod: '9', balance: missing, ...password } as const
  expect((await member.post('/api/mallOrderApi/orderPayment', wish)).code).toBe('0000000')
}

/** A customer has paid in 150 for 159, and spends all of it on one order. */
async function allSpent() {
  // Of 500 the member pays in 150, keeps 350, and has 159 at the shop with the bonus of 9. That is
  // exactly the price of the product, so the order leaves no stored value.
  const { shop, member } = await people({ shop: { products: 1 }, member: { canSpend: 500 } })
  await payAhead(member, shop, 150, 9)
  const orderId = await ordered(member, shop)
  await payStored(member, orderId)
  return { shop, member, orderId }
}

const storedValue = async (member: Person, { id: shopId }: Person) =>
  (await member.get('/api/storedValueApi/doGetShopStoredValueDetail', { shopId })).data.surplus

/** The order is called off after the shop was refused a switch. */
async function spentBeforeSwitch(by: keyof typeof switches) {
  // The switch is tried twice, before the goods are sent and right after their receipt, and must
  // be refused both times, since a refund could still bring stored value back.
  const { shop, member, orderId } = await allSpent()
  const refusals = [await switches[by](shop)]
  await deliver(shop, member, orderId)
  refusals.push(await switches[by](shop))
  await refund(shop, member, orderId)
  // The shop still takes stored value, so the refund restores all 159 there, bonus included. The
  // wallets stay as they were after paying in: 150 and 350.
  return [...refusals, await storedValue(member, shop), ...(await balances(shop, member))]
}

/** The order comes back long after its receipt, when the shop takes no stored value any more. */
async function spentAndSwitched(by: keyof typeof switches) {
  const { shop, member, orderId } = await allSpent()
  await deliver(shop, member, orderId)
  // Sixteen days are just more than the fifteen after the receipt for which the shop's refusal
  // asks the owner to wait.
  await moveClock(16 * day)
  const refusal = await switches[by](shop)
  // The stored value has nowhere to go back to. The 150 that were paid in return to the member's
  // wallet, which makes 500, and the bonus of 9 is lost.
  await refund(shop, member, orderId)
  return [refusal, await storedValue(member, shop), ...(await balances(shop, member))]
}

/** A shop that gives its experts ten per cent, with two of them. */
async function shopWithExperts() {
  // The people are made in two steps because the experts' accounts need the id of the shop that
  // they belong to.
  const { shop, buyer: customer } = await people({
    shop: { products: 3, shop: { expertPercent: '10' } },
    buyer: { canSpend: 1000 },
  })
  const account = { isExpert: true, jumpShopId: shop.id }
  const { first, second } = await people({ first: { account }, second: { account } })
  return { shop, customer, first, second }
}

/** One cart: the first product through one expert, the second through another, the third through none. */
async function broughtByTwo() {
  const { shop, customer, first, second } = await shopWithExperts()
  const lines = shop.products.map(({ id: productId, skus }) => ({ productId, skuId: skus[0]!.id }))
  // The array has two experts for three products, so the third line gets undefined and is nobody's
  // sale.
  const list = lines.map((line, n) => ({ ...line, num: 1, expertId: [first.id, second.id][n] }))
  await customer.postJson('/api/shoppingMall/insertShopCar', { list })
  const chosen = lines.map((line) => ({ ...line, sellerId: shop.id }))
  const { data } = await customer.postJson('/api/mallOrderApi/shopCarSubmit', { list: chosen })
  await payFromWallet(customer, data.orderId)
  // An expert must see the rebate of their own line alone: ten per cent of 159 is 15.9.
  const read = async (expert: Person) => {
    const path = '/api/mallOrderApi/doGetMySalesOrderListByDistributor'
    return (await expert.get(path, {})).data.list.map(({ orderRebate }) => orderRebate)
  }
  const seen = [await read(first), await read(second)]
  // The second item is the one that the second expert has brought, so the open case shows up for
  // that expert and not for the first.
  const { id: afterSaleId } = await askForMoney(customer, data.orderId, 1)
  const cases = async (expert: Person) => {
    const path = '/api/afterSaleApi/doGetMyAfterSaleListByDistributor'
    return (await expert.get(path, {})).data.list.length
  }
  const open = [await cases(first), await cases(second)]
  await shop.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId, type: '1' })
  await deliver(shop, customer, data.orderId)
  // The second item was refunded before the delivery and earns nothing. The shop keeps two of the
  // three prices less one rebate, 318 - 15.9, the first expert has 15.9 and the second 0.
  return [...seen, open, await balances(shop, first, second)]
}

/**
 * The expert is named in the order itself, without a cart in between.
 */
async function orderedThrough(expert: Person, customer: Person, shop: Person) {
  const { id: productId, skus } = shop.products[0]!
  const list = [{ skuId: skus[0]!.id, num: 1 }]
  const wish = { productId, expertId: expert.id, list }
  return (await customer.postJson('/api/mallOrderApi/orderSubmit', wish)).data.orderId
}

/** Of 159 one yuan comes out of stored value. */
async function oneYuanStored() {
  // One yuan is paid in beforehand and the wallet adds 158. The rebate is ten per cent of the 158
  // that come in with the order, 15.8, and not of the full price.
  const { shop, customer, first } = await shopWithExperts()
  await payAhead(customer, shop, 1)
  const orderId = await orderedThrough(first, customer, shop)
  await payStored(customer, orderId, '158')
  await deliver(shop, customer, orderId)
  return balances(shop, first)
}

/** The shop sees an order that an expert has brought, and gives nothing any more before it is paid. */
async function rateChanged() {
  const { shop, customer, first } = await shopWithExperts()
  const orderId = await orderedThrough(first, customer, shop)
  // The commission falls to 0 between the order and its payment. The expert still gets 15.9,
  // because the rate of the time of ordering counts.
  await setProgramme(shop, 0, 0, false, 0)
  await payFromWallet(customer, orderId)
  await deliver(shop, customer, orderId)
  return balances(shop, first)
}

/** An expert gives up the account before an order is paid. */
async function expertGone() {
  const { shop, customer, first } = await shopWithExperts()
  const orderId = await orderedThrough(first, customer, shop)
  // The account goes before the payment, and so before there is any commission: the shop keeps the
  // whole 159.
  await askRemoval(db, first.id)
  await payFromWallet(customer, orderId)
  await deliver(shop, customer, orderId)
  return balances(shop, first)
}

/** Of an agency fee of 200 so much comes back with each piece. */
const setAgencyFee = (owner: Person, single: number) =>
  owner.post('/api/storedValueApi/updateShopAgencyPriceSet', {
    price: 0,
    agencyFee: 200,
    single,
    num: 200 / single,
    invitationReward: 0,
  })

/**
 * The partner starts with 1000. Applications need the shop's switch for distribution, and the
 * terms are set before that.
 */
async function recruiting(single: number) {
  const { owner, partner } = await people({
    owner: { products: 1 },
    partner: { ...buyer, canSpend: 1000 },
  })
  await setAgencyFee(owner, single)
  await owner.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  return { owner, partner }
}

/** Somebody wants to pay an agency fee of 200, of which so much comes back with each piece. */
const applyFor = (owner: Person, partner: Person, single: number, payType: '4' | '5' = '4') =>
  partner.post('/api/shoppingMall/distributorApplicationByCompany', {
    ...person,
    wechat: '',
    shopUserId: owner.id,
    payType,
    payPassword,
    price: 200,
    agencyFee: 200,
    single,
  })

/**
 * The applicant sends the terms that were on the screen, 100 for each piece, after the owner has
 * changed them to 1. The application is refused, and the 1000 stay untouched.
 */
async function ruleNotShown() {
  const { owner, partner } = await recruiting(100)
  await setAgencyFee(owner, 1)
  return [(await applyFor(owner, partner, 100)).msg, await balances(partner)]
}

/** Somebody has paid it by one rule, and is a partner once the owner has set another. */
async function joined(single: number, later = single, payType?: '4' | '5') {
  // An omitted payType is passed on as undefined, so applyFor falls back to the wallet. The order
  // matters: the partner pays under the first rule, the owner sets the second, and only then
  // accepts.
  const { owner, partner } = await recruiting(single)
  await applyFor(owner, partner, single, payType)
  expect((await setAgencyFee(owner, later)).code).toBe('0000000')
  const { data } = await owner.get('/api/shoppingMall/doGetApplicationRecord')
  const decision = { applicationId: data.list[0]!.id, applicationState: '2' } as const
  await owner.post('/api/shoppingMall/examineDistributionApplication', decision)
  return { owner, partner }
}

/**
 * Two pieces at 100 bring the whole fee of 200 back. The partner has 1000 - 200 - 318 + 200 = 682
 * and the owner 318; by the later rule it would have been 2 yuan.
 */
async function ruleChanged() {
  const { owner, partner } = await joined(100, 1)
  const orderId = await ordered(partner, owner, 2)
  await payFromWallet(partner, orderId)
  await deliver(owner, partner, orderId)
  const sold = await balances(owner, partner)
  // With the goods the fee goes back, too: the owner has the 200 again and the partner 800, as if
  // nothing had been sold.
  await refund(owner, partner, orderId)
  return [sold, await balances(owner, partner)]
}

/** The same where the partner pays the fee outside the app, and is credited later. */
async function ruleChangedOutside() {
  const { owner, partner } = await joined(100, 1, '5')
  const { data } = await owner.get('/api/shoppingMall/doGetApplicationRecord')
  // The fee is read from the application before it is credited, and must show the terms of the
  // time of applying.
  const { id: distributorId, fee } = data.list[0]!
  const path = '/api/shoppingMall/v2/rechargeDistributionGoods'
  // The owner confirms 200 that were paid outside, so no wallet moves. The fee that comes back
  // later is taken from the sale: the owner has 318 - 200 = 118 and the partner 1000 - 318 + 200 =
  // 882.
  await owner.post(path, { distributorId, price: 200, goodsPrice: 0, agencyFee: 200 })
  const orderId = await ordered(partner, owner, 2)
  await payFromWallet(partner, orderId)
  await deliver(owner, partner, orderId)
  return [fee, await balances(owner, partner)]
}

/** A partner has the whole fee back with three pieces, and sends first two of them back, then the last. */
async function pieceKept() {
  const { owner, partner } = await joined(100)
  const [goods] = owner.products
  // Two pieces of the first kind and one of the second cost 477. Three pieces at 100 would bring
  // 300 back, but no more than the fee of 200 is there.
  const list = goods!.skus.slice(0, 2).map(({ id: skuId }, n) => ({ skuId, num: 2 - n }))
  const { data } = await partner.postJson('/api/mallOrderApi/orderSubmit', {
    productId: goods!.id,
    list,
  })
  await payFromWallet(partner, data.orderId)
  await deliver(owner, partner, data.orderId)
  const seen = []
  // After the first refund one piece stays sold and has earned 100, so the shop takes back 200 -
  // 100 = 100 and stands at 259. After the second nothing is sold, the other 100 go back as well,
  // and it has 200.
  for (const place of [0, 1]) {
    await refund(owner, partner, data.orderId, place)
    seen.push(await balances(owner, partner))
  }
  return seen
}

/** A partner buys two pieces, one after the other, of a shop that has no money in the app. */
async function feeOfOutsideShop() {
  const { owner, partner } = await joined(50)
  // The shop's 200 from the fee are spent first, so it can't pay anything back when the pieces are
  // sold.
  await spend(owner, 200)
  await transaction(db, (tx) => collectOutside(tx, owner.id, true))
  const orders = [await ordered(partner, owner), await ordered(partner, owner)]
  for (const orderId of orders) {
    // The shop collects outside, so the seller confirms the payment and no money reaches the
    // wallet. Each order then leaves a debt of 50.
    await owner.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
    await deliver(owner, partner, orderId)
  }
  const told = await heard(owner, partner)
  const before = await balances(owner, partner)
  // What was refunded isn't due any more.
  await refund(owner, partner, orders[1]!)
  // Of the 70 just 50 go to the partner, for the order that was kept, and 20 stay. Had the
  // refunded order still counted, all 70 would have gone.
  await topUp(owner, 70)
  return [...told, before, await balances(owner, partner)]
}

/** A seller has 159, and a buyer wants to send goods of that price back. */
async function owedElsewhere() {
  // The customer has just the price of one product, so the seller's 159 are exactly what the
  // refund will need.
  const { seller, friend, customer } = await people({
    seller: { products: 1, address: true, payPassword: true },
    friend: { products: 1 },
    customer: { canSpend: 159 },
  })
  const orderId = await ordered(customer, seller)
  await payFromWallet(customer, orderId)
  await deliver(seller, customer, orderId)
  const { id: afterSaleId } = await askForMoney(customer, orderId, 0, '2')
  // Asking for the money back is enough to hold it: the payment page shows a balance of 0, and
  // paying another shop ahead is refused.
  const elsewhere = await ordered(seller, friend)
  const seen = await seller.post('/api/mallOrderApi/jumpOrderPayment', { orderId: elsewhere })
  const refused = [(await payAhead(seller, friend, 100)).msg]
  // The goods need an address to go back to, so the id of the seller's own is read from the
  // database.
  const [home] = await db.select().from(address).where(eq(address.userId, seller.id))
  const granted = { afterSaleId, type: '1', receivingId: home!.id } as const
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  // Granting the return doesn't free the money, because the goods are still on their way. The
  // second try to spend it gets the same refusal.
  refused.push((await payFromWallet(seller, elsewhere)).msg)
  const label = { logisticsCode: 'sf', logisticsCompany: '顺丰', logisticsNumber: '1' }
  await customer.post('/api/afterSaleApi/afterSaleReturnGoods', { afterSaleId, ...label })
  // The refund is made once the goods are back. The money was kept for it, so the customer has all
  // 159 and nobody is left with a debt.
  await seller.post('/api/afterSaleApi/afterSaleConfirmReceipt', { afterSaleId })
  return [seen.data.walletBalance, ...refused, await balances(seller, friend, customer)]
}

/** What was paid with stored value is asked back from a shop that takes none any more. */
async function owedFromWallet() {
  const { shop, member, orderId } = await allSpent()
  await deliver(shop, member, orderId)
  // The wait lets the shop switch. From then on a refund of stored value would come out of its
  // wallet, where the member's 150 are.
  await moveClock(16 * day)
  await switches.collectsOutside(shop)
  const { id } = await askForMoney(member, orderId, 0, '2')
  // So long after the receipt nothing is held until the goods are on their way back.
  await db.update(afterSale).set({ state: 'posted' }).where(eq(afterSale.id, id))
  // Spending one yuan must fail, and the message is what the story returns. It names 150 and not
  // 159, because the bonus doesn't have to be paid out.
  return spend(shop, 1).catch(({ message }) => message)
}

/** What the buyer reads of such a refund: before it, in the order and in its notice. */
async function bonusEnded() {
  // The same order and switch as in the stories above, looked at through the buyer's pages instead
  // of the balances.
  const { shop, member, orderId } = await allSpent()
  await deliver(shop, member, orderId)
  await moveClock(16 * day)
  await switches.collectsOutside(shop)
  const { id: afterSaleId } = await askForMoney(member, orderId)
  // The sum is read before the shop grants it. The buyer has to see 150 here already, and not 159
  // that later shrink.
  const asked = await member.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })
  const granted = { afterSaleId, type: '1' } as const
  await shop.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
  const order = (await member.get(path, { orderId })).data
  const notices = await member.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  return [asked.data.returnPrice, order.refundedPrice, order.aheadBack, notices.data.list[0]?.title]
}

/** A partner has spent a commission of 39, which then had to come back: the supplier advanced it. */
async function commissionSpent() {
  // The supplier's own 39 are there so that the whole price can be refunded: its share of the sale
  // is 120, and 120 + 39 = 159.
  const { supplier, partner, customer } = await people({
    supplier: { products: 1, balance: 39 },
    partner: { partnerOf: ['supplier'] },
    customer: { canSpend: 159 },
  })
  const [goods] = supplier.products
  // The partner's price is 12000 cents. A sale at 159 leaves the partner a commission of 39.
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, goods!.id))
  const listed = { shopUserId: supplier.id, list: [goods!.id] }
  await partner.postJson('/api/shoppingMall/batchAddAgentProduct', listed)
  const front = { shopUserId: partner.id }
  const [shown] = (await customer.get('/api/shoppingMall/doGetProductList', front)).data.list
  // In the partner's shop the product has an id of its own. The object joins that id and the
  // partner's account to the original goods, so that ordered can treat the partner as a seller.
  const shop = { ...partner, products: [{ ...goods!, id: shown!.shopProductId }] }
  const orderId = await ordered(customer, shop)
  await payFromWallet(customer, orderId)
  // The supplier sends the goods and grants the refund, although the customer bought from the
  // partner.
  await deliver(supplier, customer, orderId)
  // The commission has to be gone before the refund; otherwise it would simply be taken back and
  // no debt would arise.
  await spend(partner, 39)
  await refund(supplier, customer, orderId)
  return { supplier, partner }
}

/**
 * Both stand at 0 after the refund. Of the 50 that then reach the partner, 39 go on to the
 * supplier and 11 stay.
 */
async function debtPaid() {
  const { supplier, partner } = await commissionSpent()
  const before = [...(await heard(supplier, partner)), await balances(supplier, partner)]
  await topUp(partner, 50)
  return [...before, await balances(supplier, partner)]
}

/** A partner has spent what came back of the agency fee when the goods are paid back, out of which it is owed. */
async function feeSpent() {
  const { owner, partner } = await joined(100)
  const orderId = await ordered(partner, owner)
  await payFromWallet(partner, orderId)
  await deliver(owner, partner, orderId)
  // The partner has 1000 - 200 - 159 + 100 = 741 and spends it all, so the 100 of the fee are
  // missing when the goods come back.
  await spend(partner, (await balances(partner))[0]!)
  await refund(owner, partner, orderId)
  // The news names the full 100 as missing, but the refund of 159 settles it: 59 are left for the
  // partner, and the owner has its 200 again.
  return [...(await heard(owner, partner)), await balances(owner, partner)]
}

/** A shop owes its partner a part of the fee, and the partner owes it a commission that had to come back. */
async function oweEachOther() {
  const { owner, partner } = await joined(50)
  const { customer } = await people({ customer: { canSpend: 159 } })
  const [goods] = owner.products
  const shopProId = goods!.id
  // The partner's price of 119.20 leaves a commission of 39.80, an uneven sum that makes the later
  // settlement easy to tell apart.
  await db.update(sku).set({ partnerPrice: 11920 }).where(eq(sku.productId, shopProId))
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId })
  const front = { shopUserId: partner.id }
  const [shown] = (await customer.get('/api/shoppingMall/doGetProductList', front)).data.list
  const shop = { ...partner, products: [{ ...goods!, id: shown!.shopProductId }] }
  const sold = await ordered(customer, shop)
  await payFromWallet(customer, sold)
  await deliver(owner, customer, sold)
  // Both wallets are emptied, so that what the two owe each other from here on can't be paid and
  // has to stand as debt.
  for (const one of [owner, partner]) await spend(one, (await balances(one))[0]!)
  await transaction(db, (tx) => collectOutside(tx, owner.id, true))
  // Two pieces at 50 mean that the owner owes the partner 100 of the fee.
  const bought = await ordered(partner, owner, 2)
  await owner.post('/api/mallOrderApi/confirmCollectionOrder', { orderId: bought })
  await deliver(owner, partner, bought)
  const { id: afterSaleId } = await askForMoney(customer, sold)
  // The owner needs the price in the wallet to grant the refund. The request was made just before,
  // so that this money is kept for it and doesn't go to the partner.
  await topUp(owner, 159)
  const granted = { afterSaleId, type: '1' } as const
  await owner.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  const paidOut = { type: '2', limit: 100 } as const
  // The partner's outgoing records are counted before and after one cent comes in. No new one may
  // appear, since the cent must not travel to the owner.
  const read = async () =>
    (await partner.get('/api/moneyApi/doGetBalanceRecordList', paidOut)).data.list.length
  const before = await read()
  await topUp(partner, 0.01)
  const seen = [(await read()) - before, await balances(owner, partner)]
  // The refund makes the partner owe 39.80 of commission and 50 of the fee, which come off the
  // owner's 100 and leave 10.20. Of 20 the owner therefore keeps 9.80, and the partner has 10.21
  // with the cent.
  await topUp(owner, 20)
  return [...seen, await balances(owner, partner)]
}

/** The supplier gives up the account, and with it what the partner owes. */
async function debtForgone() {
  const { supplier, partner } = await commissionSpent()
  await moveClock(16 * day)
  await askRemoval(db, supplier.id)
  const { data } = await partner.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
  // Only the messages that say that nothing has to be paid any more are kept, so other news in the
  // list doesn't matter.
  const told = data.list.map(({ message }) => message).filter((text) => text.includes('无需再付'))
  await moveClock(30 * day)
  // The top-up would pay a debt that still stood. The partner keeps all 50, and no debt above zero
  // is found.
  await topUp(partner, 50)
  const isOwed = and(eq(balance.owner, partner.id), eq(balance.kind, 'debt'), gt(balance.cents, 0))
  return [...told, await db.$count(balance, isOwed), ...(await balances(partner))]
}

/** Where an album order stands for its seller, and for its buyer: the tab that has it, and its own state. */
async function standing(seller: Person, customer: Person) {
  const sold = '/api/orderApi/doGetMySalesOrderList'
  const bought = '/api/orderApi/doGetMyPurchaseOrderList'
  // The first list is the seller's and the second the buyer's, so flat() puts the seller's entries
  // before the buyer's. An entry such as '5 5' is the tab followed by the state of the order in
  // it.
  const seen = [[], []] as string[][]
  for (const queryStatus of [5, 6]) {
    const lists = [
      await seller.get(sold, { queryStatus }),
      await customer.get(bought, { queryStatus }),
    ]
    lists.forEach(({ data }, n) =>
      seen[n]!.push(...data.list.map(({ orderStatus }) => `${queryStatus} ${orderStatus}`)),
    )
  }
  return seen.flat()
}

/** The buyer puts an album order away after its receipt, in this version and in the one before. */
async function putAway() {
  const { seller, customer } = await people({ seller: { posts: 1 }, customer: { canSpend: 500 } })
  const { orderId } = (await orderFromAlbum(customer, seller, { paymentMethod: '4' })).data
  const label = { logisticsCode: 'jd', logisticsCompany: '京东物流', logisticsNumber: 'JD1' }
  await seller.post('/api/orderApi/deliverGoodsOrder', { orderId, ...label })
  await customer.post('/api/orderApi/confirmReceipt', { orderId })
  // Closing after the receipt is the buyer's way of putting the order away: it moves to tab 6 for
  // the buyer and stays in tab 5 for the seller.
  await customer.post('/api/orderApi/closeMyOrder', { orderId })
  const now = await standing(seller, customer)
  // The rows are set by hand to closed and not hidden, which is the state that reopenSales has to
  // turn back into a sale put away by its buyer.
  await db.execute(sql`update parcel set state = 'closed' where order_id = ${orderId}`)
  await db.execute(
    sql`update shop_order set status = 'closed', hidden_for_buyer = false where id = ${orderId}`,
  )
  await transaction(db, reopenSales)
  // Both readings must be the same, and the seller's money must still be there.
  return [now, await standing(seller, customer), await balances(seller)]
}

/** A seller reads ten of 15 unpaid orders, and goes on when three of them are paid. */
async function paidWhileRead() {
  const { seller, customer } = await people({
    seller: { products: 1, stock: 99 },
    customer: { canSpend: 1000 },
  })
  for (let n = 0; n < 15; n++) await ordered(customer, seller)
  // The page number alone isn't enough while orders leave the list, so the id of the last order
  // that was read goes along.
  const read = async (page: { offset: number; after?: string }) => {
    const path = '/api/mallOrderApi/doGetMySalesOrderListBySupplier'
    const { data } = await seller.get(path, { queryStatus: 1, limit: 10, ...page })
    return data.list.map(({ orderId }) => orderId)
  }
  const first = await read({ offset: 1 })
  // Three of the ten that were read leave the list of unpaid orders, which then has 12. Counting
  // off ten again would give 2 more and miss 3; going on after the last one gives the remaining 5.
  // The last one itself stays unpaid.
  for (const orderId of first.slice(2, 5)) await payFromWallet(customer, orderId)
  const rest = await read({ offset: 2, after: first.at(-1)! })
  // The set removes duplicates, so 15 means that no order was missed.
  return new Set([...first, ...rest]).size
}

/** An expert reads two of three sales that wait, and the last one when the first has left. */
async function sentWhileRead() {
  const { shop, customer, first } = await shopWithExperts()
  const orders = []
  // The sales are made in turn, and the newest comes first in the list. The third order is
  // therefore on the first page.
  for (let n = 0; n < 3; n++) {
    const orderId = await orderedThrough(first, customer, shop)
    await payFromWallet(customer, orderId)
    orders.push(orderId)
  }
  const read = async (page: { offset: number; after?: string }) => {
    const wish = { type: '1', limit: 2, ...page } as const
    return (await first.get('/api/expertApi/doGetExpertOrderList', wish)).data.list
  }
  const seen = await read({ offset: 1 })
  // Sending it takes it off the list, which leaves two. A second page of two would then be empty,
  // and the oldest sale would never be seen.
  await ship(shop, orders[2]!)
  const rest = await read({ offset: 2, after: seen.at(-1)!.id })
  return new Set([...seen, ...rest].map(({ id }) => id)).size
}

/** The answer to a wish for money is lost, its seller rejects it, and the buyer sends the same again. */
async function askedAgain() {
  const { seller, customer } = await people({
    seller: { products: 1 },
    customer: { canSpend: 500 },
  })
  const orderId = await ordered(customer, seller)
  await payFromWallet(customer, orderId)
  const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
  const { orderDetailId } = (await customer.get(path, { orderId })).data.list[0]!.list[0]!
  // The wish is the same both times, including the requestId, as when a client repeats what got no
  // answer.
  const ask = async () => {
    const wish = {
      orderId,
      orderDetailId,
      type: '1',
      reason: '其他原因',
      requestId: 'lost',
    } as const
    return (await customer.post('/api/afterSaleApi/initiateAfterSalesApplication', wish)).data
      .afterSaleId
  }
  const first = await ask()
  const rejected = { afterSaleId: first, type: '2', examineRemark: '已发货' } as const
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', rejected)
  // The first case has been rejected by now, so the same requestId must open a new one. The ids
  // differ, and the new case has state '1'.
  const second = await ask()
  const { data } = await customer.get('/api/afterSaleApi/doGetAfterSaleDetail', {
    afterSaleId: second,
  })
  return [first !== second, data.state]
}

/** A bill is paid 20 days after its goods have left, and again as many days go by. */
async function paidLate() {
  const { seller, customer } = await people({ seller: { posts: 1 }, customer: { canSpend: 500 } })
  // The bill is written with its goods already marked as sent, before anything is paid.
  const sent = { buyId: customer.id, isDeliver: 1, logisticsNumber: 'A1' } as const
  const { orderId } = await billed(seller, undefined, sent)
  // Twenty days pass between the sending and the payment. If the time for the receipt ran from the
  // sending, the order would be received as soon as it was paid.
  await moveClock(20 * day)
  const pay = { orderId, paymentMethod: '4', payPassword } as const
  await customer.post('/api/shopCarV2Api/orderPay', pay)
  const states = []
  // The days add up: the order is read one day after the payment, when it is still '3', and again
  // after 21, when it has become '5'.
  for (const days of [1, 20]) {
    await moveClock(days * day)
    const { data } = await seller.get('/api/orderApi/doGetOrderDetail', { orderId })
    states.push(data.orderStatus)
  }
  return states
}

/** Somebody begins to pay a shop for joining it, and is another one's expert when the money comes. */
async function joinedElsewhere(as: 'expert' | 'partner') {
  const { owner, other, first } = await people({
    owner: {},
    other: {},
    first: { ...buyer, payPassword: true },
  })
  // Both ways into this shop cost 200, so one wish fits either route. The other shop is free, and
  // joining it needs no money.
  await setProgramme(owner, 200, 0, false)
  await setProgramme(other, 0, 0, false)
  await setAgencyFee(owner, 100)
  await owner.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  const wish = { ...person, payType: '2', payPassword: '', price: 200 } as const
  const { data } = await (as === 'expert'
    ? first.post('/api/expertApi/becomeExpert', { ...wish, shopId: owner.id })
    : first.post('/api/shoppingMall/distributorApplicationByCompany', {
        ...wish,
        wechat: '',
        shopUserId: owner.id,
      }))
  // The first payment is still open here. Joining the other shop at once is what makes the later
  // arrival useless.
  await becomeExpert(first, other, 0)
  await arrives(data.wxpay)
  const told = await heard(first)
  const waiting = await owner.get('/api/shoppingMall/doGetApplicationRecord')
  // The payment is turned away when it arrives: the notice names the 200, no application waits for
  // the owner, and nothing reaches the owner's wallet.
  return [...told, waiting.data.list.length, ...(await balances(owner))]
}

/** A seller closes an order that was settled outside, for which money was asked back. */
async function closedWhileAsked() {
  // The shop settles outside the app, so the customer's one yuan is no hindrance and no wallet
  // pays for the order.
  const { seller, customer } = await people({
    seller: { products: 1, shop: { offline: true } },
    customer: { canSpend: 1 },
  })
  const orderId = await ordered(customer, seller)
  await seller.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
  const { id: afterSaleId } = await askForMoney(customer, orderId)
  // The request is still undecided when the order is closed, so the closing itself has to end it,
  // for the case and for the item.
  await closeOrder(seller, orderId)
  const { data } = await customer.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })
  const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
  const { refundedPrice, list } = (await customer.get(path, { orderId })).data
  const notices = await customer.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  // The refunded price stays '0', because the app never had the money; the notice leaves the 159
  // to the two of them.
  return [data.state, list[0]!.list[0]!.state, refundedPrice, notices.data.list[0]?.title]
}

/**
 * The texts are compared word for word, so a change of wording on the server has to be made here
 * as well. The last sum is 0 because in these stories the request holds everything that the wallet
 * has.
 */
const held = (yuan: number) => `您有￥${yuan}.00的售后申请未完结，现在最多可用￥0.00`
const mayComeBack = '该店铺有用储值支付的订单还可能退款，暂不能开启线下收款'
const mayComeBackHere = '您的店铺有用储值或货款支付的订单，在收货15天后才能切换为分销店铺'

/** What was agreed, how it is played, and what it comes to: whatever changed between, in yuan. */
const agreements: [string, () => Promise<unknown>, unknown][] = [
  [
    'an expert gets the coupons for which the fee was paid, not those of a dearer programme',
    () => feeOnItsWay([20, 5, true], [2000, 2000, true]),
    [1, 15, 5],
  ],
  [
    'an expert gets the coupons for which the fee was paid, also where there are none any more',
    () => feeOnItsWay([2000, 100, true], [2000, 0, false]),
    [100, 1900, 100],
  ],
  [
    'coupons that were paid for are paid back when nothing can be bought with them any more',
    couponsWithoutGoods,
    [
      '您的店铺需退还客户和合伙人预付的￥200.00，将从您的钱包扣除。确定切换吗？',
      [0, 180, 20],
      false,
    ],
  ],
  [
    'a paid coupon that comes back with its order is paid back where it can buy nothing any more',
    couponBackWithoutGoods,
    [
      [159, 241],
      [0, 400],
    ],
  ],
  [
    'what a partner paid in comes back unused, and a reward that nobody paid in ends',
    rewardLeft,
    [
      'owner已切换为分销店铺，您的预付款￥300.00已退回您的钱包，赠送金￥30.00已失效',
      [0, 300],
      '0',
      '0',
    ],
  ],
  [
    'stored value keeps a shop from collecting outside as long as it may come back',
    () => spentBeforeSwitch('collectsOutside'),
    [mayComeBack, mayComeBack, '159', 150, 350],
  ],
  [
    'stored value keeps a shop from selling for others as long as it may come back',
    () => spentBeforeSwitch('sellsForOthers'),
    ['open orders', mayComeBackHere, '159', 150, 350],
  ],
  [
    'of what comes back to a shop that collects outside, what was paid in is in the wallet again',
    () => spentAndSwitched('collectsOutside'),
    ['', '', 0, 500],
  ],
  [
    'of what comes back to a shop that sells for others, what was paid in is in the wallet again',
    () => spentAndSwitched('sellsForOthers'),
    ['', '', 0, 500],
  ],
  [
    'who gets stored value back in the wallet reads one sum everywhere, and hears that a bonus ended',
    bonusEnded,
    ['150', '150', 'withoutBonus', '退款成功，￥150.00已退回余额，赠送金￥9.00已失效'],
  ],
  [
    'each expert earns on what they brought, and nobody on the rest',
    broughtByTwo,
    [['15.9'], ['15.9'], [0, 1], [159 * 2 - 15.9, 15.9, 0]],
  ],
  [
    'an expert earns on what comes in now, also where stored value pays a part',
    oneYuanStored,
    [159 - 15.8, 15.8],
  ],
  ['an expert earns what the shop gave when the order was made', rateChanged, [159 - 15.9, 15.9]],
  ['an expert who has given up the account gets nothing any more', expertGone, [159, 0]],
  [
    'an agency fee comes back by the rule under which it was paid',
    ruleChanged,
    [
      [318, 1000 - 318],
      [200, 800],
    ],
  ],
  [
    'nobody pays an agency fee by another rule than was shown',
    ruleNotShown,
    ['合伙人款项已变化，请回到款项说明页重新确认', [1000]],
  ],
  [
    'an agency fee that is paid outside the app keeps its rule, too',
    ruleChangedOutside,
    [{ price: '0', agencyFee: '200' }, [318 - 200, 1000 - 318 + 200]],
  ],
  [
    'a shop takes back of the agency fee only what the pieces that stay sold haven’t earned',
    pieceKept,
    [
      [159 + 100, 1000 - 159 - 100],
      [200, 800],
    ],
  ],
  [
    'both hear of the agency fee that a shop without money owes, and the partner has it from the first that comes',
    feeOfOutsideShop,
    [
      '应付给partner的品牌代理金返还款，您的余额不足，还差￥50.00，有余额后将自动扣除',
      'owner应付给您的品牌代理金返还款，因对方余额不足，还差￥50.00，对方有余额后将自动到账',
      [0, 800],
      [20, 850],
    ],
  ],
  [
    'money that a buyer wants back can’t be spent elsewhere',
    owedElsewhere,
    ['0', held(159), held(159), [0, 0, 159]],
  ],
  ['money is held for stored value that has to come out of the wallet', owedFromWallet, held(150)],
  [
    'both hear of a commission that was advanced, and it is paid back from whatever comes in',
    debtPaid,
    [
      'partner应付给您的已退订单佣金，因对方余额不足，还差￥39.00，对方有余额后将自动到账',
      '应付给supplier的已退订单佣金，您的余额不足，还差￥39.00，有余额后将自动扣除',
      [0, 0],
      [39, 11],
    ],
  ],
  [
    'both hear of an agency fee that has to come back and is spent',
    feeSpent,
    [
      'partner应付给您的退货品牌代理金，因对方余额不足，还差￥100.00，对方有余额后将自动到账',
      '应付给owner的退货品牌代理金，您的余额不足，还差￥100.00，有余额后将自动扣除',
      [200, 59],
    ],
  ],
  [
    'what two people owe each other is taken off for both, and no cent goes round between them',
    oweEachOther,
    [0, [0, 0.01], [9.8, 10.21]],
  ],
  [
    'who gives up an account forgoes what others owe, and they hear of it',
    debtForgone,
    ['supplier已注销账号，您应付给对方的￥39.00无需再付', 0, 50],
  ],
  [
    'a sale stays one for its seller when the buyer puts the order away',
    putAway,
    [['5 5', '6 6'], ['5 5', '6 6'], [398]],
  ],
  ['a seller reads each order, also while some leave the list', paidWhileRead, 15],
  ['an expert reads each sale, also while some are sent', sentWhileRead, 3],
  ['a rejected wish for money can be sent again as it was', askedAgain, [true, '1']],
  [
    'who became another shop’s expert hears that the fee for a partner goes back',
    () => joinedElsewhere('partner'),
    ['您当前的身份不能申请合伙人，本次付款￥200.00已原路退回', 0, 0],
  ],
  [
    'who became another shop’s expert hears that the fee for an expert goes back',
    () => joinedElsewhere('expert'),
    ['您当前的身份不能申请达人，本次付款￥200.00已原路退回', 0, 0],
  ],
  [
    'a case ends with its order, also for the item, and what was paid outside is the parties’ own matter',
    closedWhileAsked,
    ['5', '3', '0', '商家已关闭订单，线下已付的￥159.00请双方自行结清'],
  ],
  [
    'goods that left unpaid are received by themselves only long after the payment',
    paidLate,
    ['3', '5'],
  ],
]

test.each(agreements)('%s', async (_, play, comesTo) => {
  // The whole value is compared at once, so the order in which a story returns its observations is
  // part of what is expected.
  expect(await play()).toEqual(comesTo)
  // The books are those of the whole database. A fault that a story leaves behind shows up here
  // even if its balances look right.
  expect(await faultsInBooks(db)).toEqual([])
})
