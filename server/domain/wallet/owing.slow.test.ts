/*
 * Plays out random lives of a shop, its partner, an expert and a buyer, and checks after each deed
 * that those who have not left own exactly what they should. Numbers pick the deeds, which act
 * through the server and also update a small model of everybody's worth. The real worth is read
 * from the database and compared with that model. Sales are remembered so that later deeds can
 * refund them, and a life without a fault closes with a fixed run of refunds and departures. The
 * first difference ends the life and is reported with the deeds that led to it.
 */
import { and, eq, gt, inArray, or, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { replyCodes } from '@contract/reply'
import { faultsInBooks } from '../../../tests/books'
import { becomeExpert, form } from '../../../tests/joining'
import { parting } from '../../../tests/parting'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, ordered, payFromWallet, receive, ship } from '../../../tests/trading'
import { findFault } from '../../../tests/trials'

/**
 * The server's own modules are imported dynamically below, after this has finished; static imports
 * would be evaluated before it.
 */
const { db, people, moveClock } = await testServer()
const { day } = await import('../../clock')
const { balance, entry, shop: shopTable, sku, userCoupon } = await import('../../db/schema')
const { isOwedCoupon } = await import('./ahead')
const { keptWith } = await import('./settling')
const { balanceOf, topUpWallet } = await import('./wallet')
const { empty, leave } = await parting(db)

/** All in cents: the price, what a partner and an expert earn of it, and the fees of both. */
const price = 15900
/**
 * The partner's price becomes 15900 - 3980 = 11920, which is what the shop gets from a sale
 * through the partner.
 */
const commission = 3980
/**
 * Must stay a tenth of the price, because `market` sets a `commissionRate` of 10.
 */
const reward = 1590
const fee = { all: 20000, single: 5000 }
const coupon = 2000

type Name = 'shop' | 'partner' | 'expert' | 'buyer'

interface Sale {
  orderId: string
  by: Name
  /** What it brought or cost each of them. */
  moved: Partial<Record<Name, number>>
  /** So much of the partner's fee came back with it. */
  feeBack: number
}

/**
 * The steps build on each other: the fee and the switch are set before the partner applies, and
 * the application is approved before the partner lists the goods. The fees are kept here in cents
 * but sent in yuan, and `num` is 20000 / 5000 = 4 returns.
 */
async function market() {
  const rich = { account: { shopType: '0' }, canSpend: 100_000 }
  const made = await people({
    shop: { products: 1, stock: 900 },
    partner: rich,
    expert: rich,
    buyer: rich,
  })
  const { shop, partner, expert } = made
  const [goods] = shop.products
  await db
    .update(sku)
    .set({ partnerPrice: price - commission })
    .where(eq(sku.productId, goods!.id))
  await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', {
    price: 0,
    agencyFee: fee.all / 100,
    single: fee.single / 100,
    num: fee.all / fee.single,
    invitationReward: 0,
  })
  await shop.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  await shop.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: 100,
    invitationReward: 0,
    commissionRate: 10,
    couponNum: 5,
    isPush: true,
  })
  await becomeExpert(expert, shop)
  await partner.post('/api/shoppingMall/distributorApplicationByCompany', {
    ...form,
    shopUserId: shop.id,
    payType: '4',
    payPassword: '123456',
    price: fee.all / 100,
  })
  const { data } = await shop.get('/api/shoppingMall/doGetApplicationRecord')
  const decision = { applicationId: data.list[0]!.id, applicationState: '2' } as const
  await shop.post('/api/shoppingMall/examineDistributionApplication', decision)
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: goods!.id })
  const front = await partner.get('/api/shoppingMall/doGetProductList', { shopUserId: partner.id })
  // The partner as a seller: the product has the id of the partner's own listing, while its skus
  // are still those of the shop. `buys` recognises a sale through the partner by this very object,
  // so it must not be copied.
  const resold = { ...partner, products: [{ ...goods!, id: front.data.list[0]!.shopProductId }] }
  return { made, resold }
}

/** What somebody has: in the wallet and with others, less what others have with them. */
async function worthOf({ id }: Person) {
  // A wallet row counts in full. Any other row counts for its owner and against the one it is kept
  // at, and a debt the other way round: 5000 of agency fee is +5000 for the partner and -5000 for
  // the shop, a debt of 5000 is -5000 for its owner. Without rows the sum is 0.
  const [kept] = await db
    .select({
      cents: sql<number>`coalesce(sum(case
        when kind = 'wallet' then cents
        when (owner = ${id}) = (kind <> 'debt') then cents
        else -cents end), 0)`.mapWith(Number),
    })
    .from(balance)
    .where(or(eq(balance.owner, id), eq(balance.at, id)))
  // A coupon that is still owed counts at what was paid for it, for its holder and against the
  // shop.
  const [coupons] = await db
    .select({
      cents:
        sql<number>`coalesce(sum(case when user_id = ${id} then paid else -paid end), 0)`.mapWith(
          Number,
        ),
    })
    .from(userCoupon)
    .where(and(isOwedCoupon(), or(eq(userCoupon.userId, id), eq(userCoupon.shopId, id))))
  return kept!.cents + coupons!.cents
}

/**
 * Answers undefined when the whole life went well, otherwise a text with the names of the deeds so
 * far and the fault.
 */
async function live(numbers: number[]) {
  const { made, resold } = await market()
  const names: Name[] = ['shop', 'partner', 'expert', 'buyer']
  const gone = new Set<Name>()
  const sales: Sale[] = []
  const told: string[] = []
  let feeLeft = fee.all
  let coupons = 5
  /** The shop has goods of its own. */
  let sells = true
  /** What each should have, with all that they have taken out since. */
  const model = { shop: 0, partner: 0, expert: 0, buyer: 0 }
  // The model starts from the real worth once the market is set up, so fees paid there need no
  // entry of their own.
  for (const name of names) model[name] = await worthOf(made[name])

  // Each top-up is also a test of effort: it may take at most a second and write at most 40 lines,
  // however many debts have piled up by then.
  async function pay(name: Name, cents: number) {
    const begun = performance.now()
    const before = await db.$count(entry)
    await topUpWallet(db, made[name].id, cents)
    model[name] += cents
    const took = performance.now() - begun
    const lines = (await db.$count(entry)) - before
    if (took > 1000 || lines > 40) throw new Error(`a payment took ${took} ms and ${lines} lines`)
  }
  async function takeOut(name: Name) {
    // Only the wallet is emptied. What is kept with others, or owed, stays in the model.
    model[name] -= await balanceOf(db, made[name].id)
    await empty(made[name])
  }
  const move = (moved: Sale['moved'], sign: 1 | -1) => {
    for (const name of names) model[name] += sign * (moved[name] ?? 0)
  }
  async function sold(by: Name, orderId: string, moved: Sale['moved'], byPartner: boolean) {
    await ship(made.shop, orderId)
    await receive(made[by], orderId)
    // With 20000 at the start, four sales bring back 5000 each and a fifth brings 0. The model is
    // left alone, because the fee counted as the partner's already while the shop kept it.
    const feeBack = byPartner && !gone.has('partner') ? Math.min(fee.single, feeLeft) : 0
    feeLeft -= feeBack
    move(moved, 1)
    sales.push({ orderId, by, moved, feeBack })
  }
  async function buys(by: Name, shop: Person, moved: Sale['moved'], expertId?: string) {
    if (gone.has(by) || !sells) return
    // The price is paid in first, since `allSpend` may have emptied the wallet.
    await pay(by, price)
    const { id: productId, skus } = shop.products[0]!
    const wish = { productId, expertId, list: [{ skuId: skus[0]!.id, num: 1 }] }
    const { data } = await made[by].postJson('/api/mallOrderApi/orderSubmit', wish)
    await payFromWallet(made[by], data.orderId)
    await sold(by, data.orderId, { [by]: -price, ...moved }, shop === resold)
  }

  const deeds: Record<string, (chance: number) => Promise<unknown>> = {
    buysFromPartner: async () =>
      gone.has('partner') ||
      buys('buyer', resold, { shop: price - commission, partner: commission }),
    buysThroughExpert: async () =>
      gone.has('expert') ||
      buys('buyer', made.shop, { shop: price - reward, expert: reward }, made.expert.id),
    async partnerBuysOutside() {
      if (gone.has('partner') || !sells) return
      const isOutside = (offline: boolean) =>
        db.update(shopTable).set({ offline }).where(eq(shopTable.userId, made.shop.id))
      await isOutside(true)
      const orderId = await ordered(made.partner, made.shop)
      await made.shop.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
      await isOutside(false)
      // Nothing moves in the model, as the goods are paid for outside the app; the sale only
      // brings back a part of the fee.
      await sold('partner', orderId, {}, true)
    },
    async expertUsesCoupon() {
      if (!coupons || gone.has('expert') || !sells) return
      await pay('expert', price)
      const orderId = await ordered(made.expert, made.shop)
      const asked = { orderId, limit: 1, offset: 1 }
      const held = await made.expert.get('/api/couponApi/doGetMyCouponByOrderId', asked)
      const couponId = held.data.list[0]!.id
      await made.expert.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
      await payFromWallet(made.expert, orderId)
      coupons--
      await sold('expert', orderId, { expert: -price, shop: price }, false)
    },
    async givesBack(chance) {
      const open = sales.filter(({ by }) => !gone.has(by) && !gone.has('shop'))
      // Without open sales the index is NaN, so nothing is found and the deed does nothing.
      const sale = open[chance % open.length]
      if (!sale) return
      sales.splice(sales.indexOf(sale), 1)
      const { by, orderId, moved, feeBack } = sale
      const { id: afterSaleId } = await askForMoney(made[by], orderId)
      const grant = () =>
        made.shop.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId, type: '1' })
      // What a buyer waits for is kept for them, whatever else the shop owes.
      for (const missing of [price, fee.single, 0]) {
        // At most three attempts: if the first is refused the shop gets 15900, if the second is
        // refused another 5000, and a third refusal is a fault.
        const { msg } = await grant()
        if (msg === '操作成功') break
        if (!missing) throw new Error(`no refund: ${msg}`)
        await pay('shop', missing)
      }
      move(moved, -1)
      // What can buy nothing any more has become money.
      if (sells && by === 'expert') coupons++
      if (sells && !gone.has('partner')) feeLeft += feeBack
      // Whoever has gone pays nothing back any more.
      for (const name of ['partner', 'expert'] as const)
        if (gone.has(name) && by !== name) {
          // Shifts the share of the one who left onto the shop. For a sale through the partner,
          // 11920 was just taken from the shop and 3980 from the partner; now the shop bears all
          // 15900.
          model[name] += moved[name] ?? 0
          model.shop -= moved[name] ?? 0
        }
    },
    async allSpend() {
      for (const name of names) if (!gone.has(name)) await takeOut(name)
    },
    async centsCome() {
      for (const name of names) if (!gone.has(name)) await pay(name, 1)
    },
    async shopGivesUpGoods() {
      // `told` already includes this deed, so with 50 numbers it first takes effect as the 30th.
      if (!sells || isBefore(0.6)) return
      await pay('shop', 100_000)
      const turn = (agreed: string) =>
        made.shop.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed })
      const asked = await turn('')
      // The first request agrees to nothing. If the server asks back, its own message is sent
      // again as the consent.
      const { msg } = asked.code === replyCodes.asks ? await turn(asked.msg) : asked
      if (msg !== '操作成功') throw new Error(`goods stay: ${msg}`)
      sells = false
      // The model keeps its sums, because fee and coupons only turn into money of the same worth.
      feeLeft = coupons = 0
    },
    partnerLeaves: () => leaves('partner'),
    expertLeaves: () => leaves('expert'),
    shopLeaves: () => leaves('shop'),
  }

  const isBefore = (part: number) => told.length < numbers.length * part
  /** After all have paid what they owe. */
  async function leaves(name: Name) {
    if (gone.has(name) || isBefore(0.85)) return
    for (const one of names) if (!gone.has(one)) await pay(one, 100_000)
    // Its owner forgoes what is left with the shop; a shop pays it back.
    if (name === 'partner' && !gone.has('shop')) {
      model.partner -= feeLeft
      model.shop += feeLeft
    }
    // Nobody may claim anything any more.
    if (name === 'shop') await moveClock(16 * day)
    if (name === 'expert' && !gone.has('shop')) {
      // Unused coupons fall to the shop: with three left, 6000 cents change sides.
      model.expert -= coupons * coupon
      model.shop += coupons * coupon
    }
    const before = await balanceOf(db, made[name].id)
    const why = await leave(made[name])
    if (why) throw new Error(`${name} can't leave: ${why}`)
    gone.add(name)
    if (name === 'shop') sells = false
    if (name === 'partner' || name === 'shop') feeLeft = 0
    if (name === 'expert' || name === 'shop') coupons = 0
    return before
  }

  const all = Object.entries(deeds)
  const back = Array.from({ length: 10 }, () => 'givesBack')
  // These come after all the random numbers, so the limits of `isBefore` no longer hold them back.
  // Deeds that were already done return at once.
  const last = ['shopGivesUpGoods', ...back, 'partnerLeaves', 'expertLeaves', 'shopLeaves']
  const numberOf = (deed: string) => all.findIndex(([name]) => name === deed)
  for (const number of [...numbers, ...last.map(numberOf)]) {
    // The remainder picks the deed and the quotient is its chance. With 11 deeds, 15 means
    // `givesBack` with chance 1; the numbers in `last` are plain indexes, so their chance is 0 and
    // the oldest open sale is refunded.
    const [name, deed] = all[number % all.length]!
    told.push(name)
    const fault = await deed(Math.floor(number / all.length)).then(
      () => '',
      (error) => String(error.stack),
    )
    if (fault) return [...told, fault].join('\n')
    for (const one of names) {
      const has = await worthOf(made[one])
      if (!gone.has(one) && has !== model[one])
        return [...told, `${one} has ${has} and should have ${model[one]}`].join('\n')
    }
    if (!sells && (await keptWith(db, made.shop.id, { elsewhere: false })).length)
      return [...told, 'something is kept where it can buy nothing'].join('\n')
  }
  const ids = names.map((name) => made[name].id)
  // At the end nobody may still have a debt or an agency fee; any such row above zero is reported
  // as a fault.
  const isLeft = and(inArray(balance.owner, ids), gt(balance.cents, 0))
  const left = await db
    .select()
    .from(balance)
    .where(and(isLeft, inArray(balance.kind, ['debt', 'agencyFee'])))
  const faults = [...left, ...(await faultsInBooks(db))].map((row) => JSON.stringify(row))
  return faults.length ? [...told, ...faults].join('\n') : undefined
}

test('whoever owes whom, each ends with what is theirs, and nobody waits for it', async () => {
  // An unset or zero variable falls through to the default, so `SEED=0` is the same as no seed.
  const seed = Number(process.env.SEED) || undefined
  const lives = Number(process.env.ROUNDS) || 8
  expect(await findFault(live, { seed, lives, deeds: 50 })).toBeUndefined()
}, 600_000)
