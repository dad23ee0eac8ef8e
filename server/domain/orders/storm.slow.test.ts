/*
 * Lets ten callers at a time do random things to one small market and then checks that money,
 * stock and coupons still add up. market() builds the shops and buyers, the acts inside the test
 * draw an order and a step, and somebody() plays them in three rounds with the payment providers
 * well, silent and strange. Most acts go through the routes; those made by ofCase call the domain
 * functions in a transaction. They share the lists of orders and started payments and one random
 * seed. Afterwards the clock runs on until open matters are settled, and the books are compared
 * with the providers' own count.
 */
import { eq, sql, type SQL } from 'drizzle-orm'
import { afterAll, expect, test } from 'vitest'
import type { PaymentStart } from '@contract/families/mallOrderApi'
import type { ApiResponse } from '@contract/reply'
import { faultsInBooks } from '../../../tests/books'
import { payerAt, playProviders } from '../../../tests/payer'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { callerOf, closeOrder, receive, ship } from '../../../tests/trading'
import type { Db } from '../../db/connection'

/**
 * The order of these lines matters: the played providers must run before their settings can go
 * into the environment, the settings must be there before the server starts, and reach() needs the
 * origin that only the started server has.
 */
const played = await playProviders()
afterAll(() => played.stop())
Object.assign(process.env, played.settings)
const { origin, db, people, moveClock } = await testServer()
played.reach(origin)
const payer = payerAt(origin, played)
/**
 * Loaded here and not at the top, because static imports are evaluated before any line of this
 * module runs, so before the settings above are in place.
 */
const { address, afterSale, orderItem, product, sku, staffMember } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { minute, now } = await import('../../clock')
const { newId } = await import('../../ids')
const { Refusal } = await import('../../refusal')
const { applyForRefund, approveRefund, postReturn, receiveReturn } = await import('./afterSale')
const { collectOutside } = await import('../wallet/ahead')
const { balanceOf } = await import('../wallet/wallet')
const { applyForWithdrawal } = await import('../wallet/withdrawals')

const rich = { canSpend: 5000 }
const payPassword = '123456'
const form = { name: '林小满', phone: '13800000001', address: '杭州文三路1号' }
const offer = { rechargePrice: 300, givePrice: 45 }
/**
 * The fee is 200, and 10 for a single piece times 20 pieces makes the same 200. The other rule in
 * changeRule, 40 times 5, does too.
 */
const partnerFee = { price: 0, agencyFee: 200, single: 10, num: 20, invitationReward: 30 }

interface Order {
  who: Person
  orderId: string
  seller: Person
}

/**
 * A supplier's goods in its own shop, in its album and in the shops of two partners, brought by its
 * staff and by an expert too, and a friend's shop beside it; everybody buys everywhere, and some want to
 * become partners or experts.
 */
async function market() {
  const newcomer = { account: { shopType: '0' }, ...rich }
  // The rest pattern gathers whoever isn't named before it, here ann to fay. A person added below
  // without a name here becomes a newcomer too, and so one of those who apply and join as experts.
  const { supplier, friend, one, two, buyer, expert, ...newcomers } = await people({
    supplier: {
      products: 1,
      posts: 1,
      stock: 40,
      address: true,
      payPassword: true,
    },
    friend: {
      products: 1,
      stock: 40,
      address: true,
    },
    one: {
      partnerOf: ['supplier'],
      goodsMoney: 600,
      ...rich,
    },
    two: {
      partnerOf: ['supplier'],
      ...rich,
    },
    buyer: {
      coupon: {
        of: 'supplier',
        amount: 20,
        from: 100,
      },
      ...rich,
    },
    expert: newcomer,
    ann: newcomer,
    ben: newcomer,
    cleo: newcomer,
    dan: newcomer,
    eve: newcomer,
    fay: newcomer,
  })
  const codes = { sysLevel: '88', companyId: supplier.id, staffName: '小雅' }
  // A second call, since the staff's account needs the supplier's id, which exists only after the
  // first.
  const { staff } = await people({ staff: { account: codes } })
  const settled = { userId: staff.id, companyId: supplier.id, name: '小雅', percent: '2.5' }
  await db.insert(staffMember).values({ ...settled, createTime: now() })
  const programme = { thresholdAmount: 100, invitationReward: 9, commissionRate: 5, couponNum: 0 }
  const shopId = supplier.id
  // The two shops are set up side by side, but within a shop the three calls wait for one another.
  const opened = [supplier, friend].map(async (shop) => [
    await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', partnerFee),
    await shop.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true }),
    await shop.post('/api/storedValueApi/updateShopStoredValueDetail', {
      ...offer,
      openRecharge: 1,
    }),
  ])
  // The array is built from top to bottom: shops opened, then the expert programme, then its first
  // expert, who pays exactly the threshold of 100. A refused step would leave a poorer market in
  // which the storm proves less, so each reply has to be a success.
  for (const { msg } of [
    ...(await Promise.all(opened)).flat(),
    await supplier.post('/api/expertApi/editMyConfig', {
      ...programme,
      id: '',
      isPush: '1',
    }),
    await expert.post('/api/expertApi/becomeExpert', {
      ...form,
      shopId,
      payType: '4',
      payPassword,
      price: 100,
    }),
  ])
    expect(msg).toBe('操作成功')
  const { id: sourceProductId, skus } = supplier.products[0]!
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, sourceProductId))
  // The partners' listings have ids of their own but point at the supplier's product. They are
  // sold with the supplier as seller and with the supplier's sizes, so that purchases in three
  // shops compete for one stock.
  const listed = [one, two].map(({ id: ownerId }) => {
    const sourceUserId = supplier.id
    return { id: newId(), ownerId, sourceProductId, sourceUserId, createTime: now() }
  })
  await db.insert(product).values(listed)
  // Listed twice on purpose: with the friend's product there are five entries, and the supplier's
  // own shop is drawn in two of five cases.
  const own = [sourceProductId, sourceProductId, ...listed.map(({ id }) => id)]
  const beside = {
    seller: friend,
    productId: friend.products[0]!.id,
    skus: friend.products[0]!.skus,
  }
  const listings = [...own.map((productId) => ({ seller: supplier, productId, skus })), beside]
  // The order counts: apply() names buyers[0], which is `one`, as the inviter, and withdraw()
  // empties the wallet of buyers[1], which is `two`.
  const buyers = [one, two, buyer, expert, ...Object.values(newcomers)]
  return {
    supplier,
    friend,
    buyers,
    newcomers: Object.values(newcomers),
    staff,
    expert,
    skus,
    listings,
  }
}

/** Nobody has got the money for an item back. */
const isKept = sql.raw(`refunded = 0 and not restocked and not exists (
  select from after_sale where item_id = order_item.id and after_sale.state = 'refunded')`)

/** Orders with which more of an agency fee came back than was agreed for the pieces that stayed sold. */
const overpaidFees = sql`select * from (
  select of_id, owner, at, -sum(cents) as back from entry
  where kind = 'agencyFee' and category = 103 group by of_id, owner, at
) fee left join partnership on partner_id = owner and supplier_id = at and state = 'granted'
where back > coalesce(single, ${partnerFee.single * 100}) * (
  select coalesce(sum(num * pieces), 0) from order_item join parcel on parcel.id = parcel_id
  where parcel.order_id = of_id and supplier_id = at
    and ${isKept})`

/** Coupons that an order holds or has used, and doesn't count, or the other way round; with that order. */
const astrayCoupons = sql`select held.*, own.*,
    (select json_agg(parcel) from parcel where parcel.order_id = held.order_id) as parcels
  from user_coupon held full join (
    select parcel.order_id as counted_by, coupon_id, pay_time is not null as paid
    from parcel join shop_order on shop_order.id = parcel.order_id
    where parcel.coupon > 0 and state not in ('cancelled', 'closed', 'refunded')
      and exists (select from order_item where parcel_id = parcel.id and ${isKept})
  ) own on coupon_id = held.id and counted_by = held.order_id
  where (held.id is null or held.order_id <> '') and (held.state = 'used') is distinct from own.paid`

/** Experts with other coupons than their fee was paid for, of a shop that gives as many as it is worth. */
const wrongCoupons = sql`select * from expert where price <> (
  select coalesce(sum(amount), 0) from user_coupon
  where user_coupon.user_id = expert.user_id and user_coupon.shop_id = expert.shop_id)`

/** Stored value at a shop that takes none. */
const stuckMoney = sql`select * from balance join shop on shop.user_id = at
  where kind in ('storedValue', 'bonus') and cents > 0 and shop.offline`

/** What the providers still have to pay for, beside what is in the books as theirs. */
const provided = sql`select
  (select coalesce(sum(cents - refunded), 0) from payment where state = 'paid') +
  (select coalesce(sum(cents), 0) from entry where kind = 'provider') n`

/**
 * The row type is the caller's word; nothing compares it with what the query selects.
 */
const rows = async <Row>(query: SQL) =>
  ((await db.execute(query)) as unknown as { rows: Row[] }).rows
/**
 * The query must name its only result n. Sums may arrive as text, hence Number, which also makes 0
 * of the null that a sum over no rows gives.
 */
const total = async (query: SQL) => Number((await rows<{ n: string }>(query))[0]!.n)

test('whatever everybody does at once, no cent and no piece is lost or made', async () => {
  const { supplier, friend, buyers, newcomers, staff, expert, skus, listings } = await market()
  // Counted before anybody buys; at the end the stock must be this less what was sold and billed.
  const pieces = await total(sql`select sum(stock) n from sku`)
  const providedBefore = await total(provided)
  const homes = await db.select().from(address)
  const homeOf = ({ id }: Person) => homes.find(({ userId }) => userId === id)!.id
  // SEED picks another storm; when it is missing, 0 or no number, 7 is taken.
  let seed = Number(process.env.SEED) || 7
  // Gives 0 to most - 1 and moves the shared seed on: from 7 it becomes 337897, and random(3)
  // gives 1. The product stays far below 2^53, so it is exact. Ten callers draw from the one seed,
  // so the order of replies decides who gets which number, and a seed alone doesn't repeat a run
  // step by step.
  const random = (most: number) => (seed = (seed * 48271) % 2147483647) % most
  const any = <T>(list: readonly T[]) => list[random(list.length)]!
  const orders: Order[] = []
  // Keys of payments begun at a provider and perhaps not paid yet; payThere() draws from the last
  // six.
  const started: string[] = []

  async function buy() {
    const who = any(buyers)
    const { seller, productId, skus: sizes } = any(listings)
    // Both draws may hit the same size, and a number may be 0, even both. Such orders are meant to
    // be tried; only those that were really made are remembered below.
    const list = [any(sizes), any(sizes)].map(({ id: skuId }) => ({ skuId, num: random(3) }))
    const made = await who.postJson('/api/mallOrderApi/orderSubmit', {
      productId,
      list,
      ...any([{}, { staffId: staff.id }, { expertId: expert.id }]),
    })
    if (made.data?.orderId) orders.push({ who, seller, orderId: made.data.orderId })
    return made
  }
  async function pay({ who, orderId }: Order) {
    const paymentMethod = any(['1', '2', '4', '8'] as const)
    const wish = { orderId, paymentMethod, payPassword, remark: '' }
    const reply = await who.post('/api/mallOrderApi/orderPayment', wish)
    const key = reply.data?.alipay ?? reply.data?.wxpay
    if (key) started.push(key)
    return reply
  }
  async function payMixed({ who, orderId }: Order) {
    const { data: loan } = await who.post('/api/shoppingMall/doGetLoan', { orderId })
    const { data: seen } = await who.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
    // Goods money first, the wallet for the rest: with 120 to pay and 100 left there, balance is
    // '20.00'. Both figures were read before the payment, so another caller may have changed them
    // by then.
    const distributorPrice = loan.surplusPrice || '0'
    const balance = (Number(seen?.orderTotalAmount ?? 0) - Number(distributorPrice)).toFixed(2)
    const wish = { orderId, payPassword, remark: '', balance, distributorPrice }
    return who.post('/api/mallOrderApi/orderMixedPayment', wish)
  }
  // Passes the reply on unchanged and keeps the provider's key, if there is one, for payThere().
  const begun = async (asked: Promise<ApiResponse<PaymentStart>>) => {
    const reply = await asked
    const key = reply.data?.alipay ?? reply.data?.wxpay
    if (key) started.push(key)
    return reply
  }
  const payIntoWallet = ({ who }: Order) =>
    begun(
      who.post('/api/moneyApi/balanceRecharge', { openId: '', paymentMethod: '2', amount: '50' }),
    )
  const payAhead = ({ who }: Order) => {
    const shop = any([supplier, friend])
    const wish = { ...offer, shopId: shop.id, payPassword }
    // The supplier may be a customer at the friend's shop, but isn't offered as one at its own.
    return begun(
      any(shop === friend ? [who, supplier] : [who]).post('/api/storedValueApi/submitOrder', {
        ...wish,
        payType: any(['2', '4'] as const),
      }),
    )
  }
  const payStored = async ({ who, seller, orderId }: Order) => {
    const checkout = () => who.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
    // Without stored value at this shop the buyer first buys some from the wallet. Checkout is
    // then asked again, since the first reply doesn't know of it.
    if (!(await checkout()).data?.storedValue) {
      const wish = { ...offer, shopId: seller.id, payType: '4', payPassword } as const
      await who.post('/api/storedValueApi/submitOrder', wish)
    }
    const { data } = await checkout()
    // With 400 to pay and 345 stored, '55.00' comes from the wallet; with 159 to pay nothing is
    // missing and balance is left out.
    const missing = Number(data?.orderTotalAmount ?? 0) - Number(data?.storedValue || 0)
    const balance = missing > 0 ? missing.toFixed(2) : undefined
    const wish = { orderId, paymentMethod: '9', payPassword, remark: '', balance } as const
    return who.post('/api/mallOrderApi/orderPayment', wish)
  }
  const fillGoodsMoney = ({ who, orderId }: Order) => {
    const wish = { price: '200', shopOrderInfoId: orderId }
    return begun(who.post('/api/storedValueApi/createDistributorRechargeOrder', wish))
  }
  const apply = () => {
    const payType = any(['1', '2', '4', '5'] as const)
    const shopUserId = any([supplier, friend]).id
    const wish = { ...form, wechat: '', shopUserId, payType, payPassword }
    const inviteUserId = buyers[0]!.id
    return begun(
      any(newcomers).post('/api/shoppingMall/distributorApplicationByCompany', {
        ...wish,
        inviteUserId,
        price: payType === '5' ? '' : partnerFee.agencyFee,
      }),
    )
  }
  const decide = async () => {
    const shop = any([supplier, friend])
    const { data } = await shop.get('/api/shoppingMall/doGetApplicationRecord')
    // With no application on record the id is empty, and both calls go out all the same. The reply
    // to the first is dropped; somebody() sees only that of the decision.
    const applicationId = data.list.length ? any(data.list).id : ''
    const { agencyFee, price: goodsPrice } = partnerFee
    await shop.post('/api/shoppingMall/v2/rechargeDistributionGoods', {
      distributorId: applicationId,
      price: agencyFee,
      goodsPrice,
      agencyFee,
    })
    const decision = { applicationId, applicationState: any(['2', '2', '3'] as const) }
    return shop.post('/api/shoppingMall/examineDistributionApplication', decision)
  }
  const changeRule = () => {
    const rule = any([
      { single: 10, num: 20 },
      { single: 40, num: 5 },
    ])
    return friend.post('/api/storedValueApi/updateShopAgencyPriceSet', { ...partnerFee, ...rule })
  }
  const changeProgramme = () =>
    supplier.post('/api/expertApi/editMyConfig', {
      id: '',
      thresholdAmount: any([100, 200]),
      invitationReward: random(20),
      commissionRate: 5,
      couponNum: 0,
      isPush: true,
    })
  /** The programme changes while the fee is on its way. */
  const joinExperts = async () => {
    const { data } = await supplier.get('/api/expertApi/doGetMyConfig', { shopId: supplier.id })
    // The price is the threshold as read just before. A payment by '2' is still open when the
    // programme changes, and is made only then; one by '4' has no key, so nothing follows. In the
    // end wrongCoupons compares an expert's coupons with the price that was paid, whatever the
    // programme says by then.
    const reply = await begun(
      any(newcomers).post('/api/expertApi/becomeExpert', {
        ...form,
        shopId: supplier.id,
        payType: any(['2', '2', '4'] as const),
        payPassword,
        price: Number(data.thresholdAmount),
        inviteUserId: expert.id,
      }),
    )
    await changeProgramme()
    const tell = reply.data?.wxpay && (await payer.payAt(reply.data.wxpay))
    if (tell) await tell()
    return reply
  }
  async function buyFromAlbum() {
    const who = any(buyers)
    const productId = supplier.posts[0]!.id
    // M comes in one or two pieces, S-XL in none or one, so at least one piece goes into the cart.
    // The order names only product and colour and leaves the sizes to what lies there.
    const sizes = [
      { size: 'M', num: 1 + random(2) },
      { size: 'S-XL', num: random(2) },
    ]
    const list = sizes.map((size) => ({ productId, color: '红', ...size }))
    await who.postJson('/api/shopCarApi/insertShopCar', { list })
    const [to] = await db.select().from(address).where(eq(address.userId, who.id))
    const wish = {
      list: [{ sellerId: supplier.id, productId, color: '红' }],
      receivingId: to!.id,
      remark: '',
      payPassword,
    }
    const paymentMethod = any(['0', '2', '4'] as const)
    const made = await who.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
      ...wish,
      paymentMethod,
    })
    if (made.data?.orderId) orders.push({ who, seller: supplier, orderId: made.data.orderId })
    // The reply is here already; begun() takes a promise, so it is wrapped again to have its key
    // remembered.
    return begun(Promise.resolve(made as ApiResponse<PaymentStart>))
  }
  const inAlbum = ({ who, seller, orderId }: Order) => {
    const steps = ['orderRefund', 'pendingOrders', 'recoveryOrders', 'confirmCollectionOrder']
    // The cast gives the drawn step the type of a single route, or the path wouldn't fit the typed
    // post(). Seller or buyer may try any of the five, on orders from outside the album too.
    const step = any([...steps, 'closeMyOrder'] as 'closeMyOrder'[])
    return any([seller, who]).post(`/api/orderApi/${step}`, { orderId })
  }
  /** Writes a bill, or other pieces on one that was written before. */
  const bills: string[] = []
  async function bill() {
    // Up to four known bills, a call writes a new one; later calls rewrite one of them. Callers at
    // the same moment may all find room, so there can be more than four. Rewriting 3 pieces to 1
    // must put 2 back, as the final count takes only the lines that stand.
    const again = bills.length > 3
    const id = again
      ? any(bills)
      : (await supplier.post('/api/openOrderApi/getNewOrder', {})).data.id
    if (!again) bills.push(id)
    const texts = { buyName: '阿芳', staffName: '小周', remark: '', freightMethod: '寄付' }
    const sending = { freight: 10, logisticsName: '', logisticsNumber: '', isDeliverGoods: '1' }
    const order = { ...texts, ...sending, id, buyId: '', createTime: '2027-01-31' } as const
    const goods = [{ skuId: any(skus).id, num: 1 + random(3), price: 50 }]
    return supplier.postJson('/api/openOrderApi/submitNewOrder', { order, goods })
  }
  const hide = ({ who, seller, orderId }: Order) =>
    any([seller, who]).post('/api/mallOrderApi/sellerDeleteOrder', { orderId })
  /** Also where it doesn't fit. */
  async function useCoupon({ who, orderId }: Order) {
    const held = sql`select id from user_coupon where user_id = ${who.id} and state = 'held'`
    const [coupon] = await rows<{ id: string }>(held)
    // Who holds no coupon does nothing, and there is no reply; that is why Act allows void.
    if (coupon) return who.post('/api/mallOrderApi/applyCoupon', { orderId, couponId: coupon.id })
  }
  const payThere = async () => {
    // One key can be drawn again, so a payment may be tried twice. tell() is left out in one of
    // three draws, and such a payment has to come right without it.
    const tell = started.length ? await payer.payAt(any(started.slice(-6))) : undefined
    if (random(3)) await tell?.()
  }
  const reprice = ({ seller, orderId }: Order) => {
    const fields = { orderId, goodsPrice: String(random(300)), freight: String(random(9)) }
    return seller.post('/api/mallOrderApi/modifyOrderAmount', fields)
  }
  const send = ({ seller, orderId }: Order) => ship(seller, orderId)
  const close = ({ seller, orderId }: Order) => closeOrder(seller, orderId)
  const cancel = ({ who, orderId }: Order) =>
    who.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' })
  const take = ({ who, orderId }: Order) => receive(who, orderId)
  /** A step of a case; what isn't possible as things stand is refused, and nothing else may happen. */
  const ofCase = (step: (tx: Db, order: Order) => Promise<unknown>) => async (order: Order) => {
    // The catch stands outside the transaction, so a refusal ends the transaction before it is
    // swallowed. Any other error goes on and fails the test.
    await transaction(db, (tx) => step(tx, order)).catch((error) => {
      if (!(error instanceof Refusal)) throw error
    })
  }
  // One of the last four rows as the database returns them. With fewer cases the place may be
  // empty; the id is then '', which the step has to refuse like any other that doesn't fit.
  const anyCase = async (tx: Db) =>
    (await tx.select({ id: afterSale.id }).from(afterSale)).at(-1 - random(4))?.id ?? ''
  const askBack = ofCase(async (tx, { who, orderId }) => {
    const items = await tx.select().from(orderItem).where(eq(orderItem.orderId, orderId))
    const wish = { orderId, itemId: any(items).id, kind: any(['refund', 'return'] as const) }
    await applyForRefund(tx, callerOf(who), { ...wish, reason: '其他原因' })
  })
  // The case is drawn without regard to the order, so the caller is often not a party to it. The
  // same goes for sendBack and takeBack.
  const grant = ofCase(async (tx, { seller }) =>
    approveRefund(tx, callerOf(seller), await anyCase(tx), homeOf(seller)),
  )
  const sendBack = ofCase(async (tx, { who }) =>
    postReturn(tx, callerOf(who), await anyCase(tx), { logisticsCode: 'sf', logisticsNumber: '1' }),
  )
  const takeBack = ofCase(async (tx, { seller }) =>
    receiveReturn(tx, callerOf(seller), await anyCase(tx)),
  )
  const collect = ofCase((tx) => collectOutside(tx, any([supplier, friend]).id, any([true, false])))
  /** What was earned may be gone when it has to come back. */
  const withdraw = ofCase(async (tx) => {
    // Takes the whole balance, read in the same transaction, so that a later refund may find the
    // wallet empty.
    const { id: userId } = any([supplier, buyers[1]!])
    const payee = { openId: 'wx', wechatName: '' }
    await applyForWithdrawal(tx, { userId, cents: await balanceOf(tx, userId), ...payee })
  })
  type Act = (order: Order) => Promise<{ code: string } | void>
  // Repeats a group to give it weight: often(2, a, b) is a, b, a, b.
  const often = (times: number, ...acts: Act[]) => Array<Act[]>(times).fill(acts).flat()
  // 69 entries in all: pay stands here six times, buy four times and bill once, so steps that
  // carry an order forward are drawn more often than those that disturb it.
  const acts: Act[] = [
    payMixed,
    reprice,
    close,
    cancel,
    withdraw,
    payIntoWallet,
    payAhead,
    fillGoodsMoney,
    apply,
    decide,
    changeRule,
    joinExperts,
    collect,
    bill,
    hide,
    ...often(2, buyFromAlbum, useCoupon, inAlbum),
    ...often(4, buy, payStored),
    ...often(4, payThere, grant, sendBack, takeBack),
    ...often(6, pay, send, take, askBack),
  ]

  const somebody = async () => {
    for (let n = 0; n < 50; n++) {
      // Drawing from the last eight orders makes the callers meet on the same ones. Other codes
      // pass, as a refusal is a fair answer here.
      const reply = await any(acts)(any(orders.slice(-8)))
      expect(reply?.code).not.toBe('0000500')
    }
  }
  // The acts take an order apart, so there must be one before the first is drawn.
  await Promise.all(Array.from({ length: 10 }, buy))
  // Ten callers with 50 acts make 500 a round, 1500 in all.
  for (const trouble of [undefined, 'silent', 'strange'] as const) {
    played.behave(trouble)
    await Promise.all(Array.from({ length: 10 }, somebody))
    // Two hours pass in eight steps while the providers still misbehave, so that what is tried
    // again later meets the same trouble.
    if (trouble) for (let n = 0; n < 8; n++) await moveClock(15 * minute)
    expect(await faultsInBooks(db)).toEqual([])
  }
  // From here the providers behave, or what is still open couldn't settle.
  played.behave()
  for (const order of orders) await send(order)
  // Each receipt is sent twice at once; the seller may be paid only once for it.
  await Promise.all(orders.flatMap((order) => [take(order), take(order)]))
  // Two servers close the unpaid orders.
  await Promise.all([moveClock(61 * minute), moveClock(0)])
  // Refunds of one payment go out one after the other.
  for (let n = 0; n < 12; n++) await moveClock(61 * minute)

  expect(await faultsInBooks(db)).toEqual([])
  // Guards against an idle storm: if no order ended and no refund went through, the sums below
  // could agree without proving much.
  const ended = await total(sql`select count(*) n from shop_order where status = 'done'`)
  expect(ended).toBeGreaterThan(0)
  const refunded = await total(sql`select count(*) n from after_sale where state = 'refunded'`)
  expect(refunded).toBeGreaterThan(0)
  const sold = await total(sql`select sum(num) n from order_item where not restocked`)
  const billed = await total(sql`select coalesce(sum(num), 0) n from sales_bill_line`)
  // Of 80 pieces with 12 sold and 3 billed, 65 must be left. An order that came to nothing has to
  // have its items marked as restocked, or they count as sold here.
  expect(await total(sql`select sum(stock) n from sku`)).toBe(pieces - sold - billed)
  // A payment of 50 adds 5000 to what is paid, so the providers' entries must have gone down by
  // 5000; a refund turns both back.
  expect(await total(provided)).toBe(providedBefore)
  const paid = await total(sql`select sum(cents - refunded) n from payment where state = 'paid'`)
  // The app's sum against what the played providers kept by their own count, which shows a payment
  // or refund that only one side knows of.
  expect(paid).toBe(played.kept())
  // Comparing the rows and not their number lets a failure show the order, coupon or balance
  // concerned.
  for (const fault of [astrayCoupons, overpaidFees, wrongCoupons, stuckMoney])
    expect(await rows(fault)).toEqual([])
}, 240_000)
