/*
 * Plays out random lives of four people on a test server and checks that each of them can then
 * give up the account with nothing left behind. A list of numbers picks the deeds, the people and
 * the details, so the same numbers make the same choices from the same state. Deeds go through the
 * server's API or straight to the database, and share one clock that is moved by hand with the
 * jobs run after each step. At the end time passes, whoever is left goes one after another, and
 * the database is searched for remains. A life yields its story and faults as text, or undefined
 * when all went well.
 */
import { and, desc, eq, inArray, or } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { replyCodes } from '@contract/reply'
import { openCases } from '@contract/rules/afterSale'
import { faultsInBooks } from '../../../tests/books'
import { becomeExpert, becomePartner, openToAll, storeValue } from '../../../tests/joining'
import { signInAt, type Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billed,
  closeOrder,
  orderFromAlbum,
  receive,
  ship,
} from '../../../tests/trading'
import { findFault } from '../../../tests/trials'

const { db, origin, people } = await testServer()
const signIn = signInAt(origin)
const { day, moveClock } = await import('../../clock')
const { account, afterSale, balance, orderParcel, partnership, share, shopOrder } =
  await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { runJobs } = await import('../../jobs')
const { Refusal } = await import('../../refusal')
const { transfer } = await import('../wallet/ledger')
const { balanceOf, topUpWallet } = await import('../wallet/wallet')
const { askRemoval } = await import('./removal')

const payPassword = '123456'

/**
 * Jobs run after each step, not once at the end, so what falls due on the way is handled in turn.
 * The last step is cut to what is left: 7 days by 5 moves the clock by 5 and then by 2.
 */
async function pass(days: number, step = 1) {
  for (let left = days; left > 0; left -= step) {
    moveClock(Math.min(step, left) * day)
    await runJobs(db)
  }
}
/**
 * Moves the whole balance out of the wallet; the two entries cancel out. A transfer that fails is
 * swallowed, so callers can't count on an empty wallet afterwards.
 */
async function empty({ id: owner }: Person) {
  const cents = await balanceOf(db, owner)
  await transfer(db, '', [
    { kind: 'wallet', owner, cents: -cents },
    { kind: 'payout', owner, cents },
  ]).catch(() => undefined)
}

/** Tries to give up the account and says yes to what is asked; answers what is in the way. */
async function giveUp({ id }: Pick<Person, 'id'>, agreed = ''): Promise<string> {
  // Turns the outcome into a value: undefined when the account was given up, otherwise the error.
  // As `agreed` is '' and not undefined at first, `askRemoval` already tries to forgo things, and
  // asks when that would cost something.
  const refusal = await transaction(db, (tx) => askRemoval(tx, id, agreed)).then(
    () => undefined,
    (error) => error,
  )
  if (!refusal) return ''
  // An error that is no refusal is a fault of the program and must fail the test, not pass for a
  // reason to stay.
  if (!(refusal instanceof Refusal)) throw refusal
  // The question itself is the yes, so it goes back word for word. Should the next try ask
  // something else, that is agreed to in the same way.
  return refusal.code === replyCodes.asks ? giveUp({ id }, refusal.message) : refusal.message
}

/**
 * Gives one row a parcel, newest first, so an order with several parcels can come up more than
 * once. The buyer stands on the order, but the supplier on the parcel.
 */
const parcelsOf = (
  whose: 'supplierId' | 'buyerId',
  { id }: Person,
  ...states: ('unpaid' | 'paid' | 'shipped' | 'done')[]
) =>
  db
    .select({ orderId: shopOrder.id, side: shopOrder.side, status: orderParcel.state })
    .from(orderParcel)
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(
      and(
        eq(whose === 'buyerId' ? shopOrder.buyerId : orderParcel.supplierId, id),
        inArray(orderParcel.state, states),
      ),
    )
    .orderBy(desc(orderParcel.createTime))

/** Closes what wasn't sent, and wants the money back for what never came. */
async function endOrders(who: Person) {
  for (const { orderId, side } of await parcelsOf('supplierId', who, 'unpaid', 'paid')) {
    if (side === 'mall') await closeOrder(who, orderId)
    else {
      await who.post('/api/orderApi/orderRefund', { orderId })
      await who.post('/api/orderApi/closeMyOrder', { orderId })
    }
  }
  for (const { orderId, side } of await parcelsOf('buyerId', who, 'unpaid', 'paid')) {
    if (side === 'album') await who.post('/api/orderApi/closeMyOrder', { orderId })
    else {
      // The list holds unpaid and paid parcels alike, so both ways out are tried, and a failed
      // claim for money doesn't stop the rest.
      await who.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '不想要了' })
      await askForMoney(who, orderId).catch(() => undefined)
    }
  }
}

/** Whoever wants to go does what they can without the others, and waits for the rest. */
async function leave(person: Person): Promise<string> {
  // Each turn reads the refusal and removes the obstacle it names. The test for a lacking sum must
  // come before the one for 余额, because its message holds that word too and the wallet would be
  // emptied instead of filled.
  let why = ''
  for (let turn = 0; turn < 12; turn++) {
    // Signs in anew each turn, because the days that pass below can end a sign-in.
    const who = await signIn(person)
    why = await giveUp(who)
    if (!why) return ''
    const lacks = /￥([\d.]+)，钱包余额不足/.exec(why)
    // The message names yuan and the wallet counts cents. Rounding is needed as 19.99 * 100 gives
    // 1998.9999999999998, which should be 1999.
    if (lacks) await topUpWallet(db, who.id, Math.round(Number(lacks[1]) * 100))
    else if (/未完成的订单/.test(why)) {
      await endOrders(who)
      await topUpWallet(db, who.id, 100_000)
      await pass(4)
    } else if (/余额/.test(why)) await empty(who)
    else await pass(4)
  }
  // After twelve turns without success the last reason is the answer, and the caller reports it as
  // a fault.
  return why
}

/** What is still there of people who have all gone. */
async function remainsOf(ids: string[]) {
  const rows = await db.select().from(account).where(inArray(account.id, ids))
  // Erasing keeps the row and overwrites its phone, so the start of the phone tells who is still
  // here.
  const here = rows.filter(({ phone }) => !phone.startsWith('erased'))
  const isTheirs = or(inArray(balance.owner, ids), inArray(balance.at, ids))
  const kept = await db.select().from(balance).where(isTheirs)
  const held = await db.$count(share, and(inArray(share.userId, ids), eq(share.state, 'held')))
  return [
    ...here.map(({ name }) => `${name} is never erased`),
    // Less than a yuan can't be had out of a wallet.
    ...kept
      .filter(({ kind, cents }) => cents >= (kind === 'wallet' ? 100 : 1))
      .map(({ kind, owner, cents }) => `${kind} of ${owner}: ${cents}`),
    ...(held ? ['money is held for sales'] : []),
    ...(await faultsInBooks(db)).map((fault) => JSON.stringify(fault)),
  ]
}

type Name = 'anna' | 'ben' | 'cleo' | 'dora'
const sellers: Name[] = ['anna', 'ben']
const names: Name[] = [...sellers, 'cleo', 'dora']

/** People who trade, join and leave each other by chance; then each of them goes without the others. */
async function live(numbers: number[]) {
  const rich = { canSpend: 1000, products: 1, posts: 1 }
  const all = (await people({
    anna: rich,
    ben: rich,
    cleo: { canSpend: 1000, account: { shopType: '0' } },
    dora: { canSpend: 1000, account: { shopType: '0' } },
  })) as Record<Name, Person>
  await openToAll(all.anna)
  await openToAll(all.ben)
  let number = 0
  // Takes one digit off `number` and keeps the rest for later draws: from 17, any(3) gives 2 and
  // leaves 5, then any(4) gives 1 and leaves 1. Once the number is used up each draw gives 0.
  function any(most: number) {
    const drawn = number % most
    number = Math.floor(number / most)
    return drawn
  }
  // The list mustn't be empty: a remainder by 0 is NaN, and it would spoil the later draws from
  // the same number too.
  const one = <T>(list: readonly T[]) => list[any(list.length)]!

  const gone = new Set<string>()
  // What a deed answers goes into the story; undefined means there was nothing to do and leaves no
  // trace.
  type Deed = (who: Person, shop: Person) => Promise<unknown>
  const newest = async (...asked: Parameters<typeof parcelsOf>) => (await parcelsOf(...asked))[0]
  const deeds: Record<string, Deed> = {
    async buys(who) {
      const front = await who.get('/api/shoppingMall/doGetProductList', {
        shopUserId: all[one(names)].id,
      })
      // A shop without goods gives an empty list; the defaults turn that into '' and the deed
      // ends.
      const [{ shopProductId = '' } = {}] = front.data.list
      if (!shopProductId) return undefined
      const detail = await who.get('/api/shoppingMall/doGetProductDetail', { shopProductId })
      // The inner draw picks an entry of the product's list, the outer one a size within it.
      const { skuId } = one(one(detail.data.list).sizeList)
      const made = await who.postJson('/api/mallOrderApi/orderSubmit', {
        productId: shopProductId,
        list: [{ skuId, num: 1 }],
      })
      if (!made.data) return made.msg
      const { orderId } = made.data
      // '4' stands twice to be drawn twice as often as each other choice; '' leaves the order
      // unpaid.
      const paymentMethod = one(['4', '4', '9', '8', ''] as const)
      if (!paymentMethod) return 'unpaid'
      const wish = { orderId, remark: '', payPassword }
      const paid = await who.post('/api/mallOrderApi/orderPayment', { ...wish, paymentMethod })
      if (!any(3)) return `${paymentMethod} ${paid.msg}`
      // The deed doesn't look up whose goods were bought, so both sellers try to ship.
      for (const shop of [all.anna, all.ben]) await ship(shop, orderId)
      await receive(who, orderId)
      const wants = one(['1', '2', ''] as const)
      if (wants) await askForMoney(who, orderId, 0, wants).catch(() => undefined)
      return `${paymentMethod} ${paid.msg}, received, wants ${wants}`
    },
    async orders(who, shop) {
      return (await orderFromAlbum(who, shop, { num: 1, paymentMethod: one(['0', '4']) })).msg
    },
    async collects(_, shop) {
      const order = await newest('supplierId', shop, 'unpaid')
      if (!order) return undefined
      return (await shop.post('/api/orderApi/confirmCollectionOrder', order)).msg
    },
    async bills(who, shop) {
      const how = one([
        [0, 0],
        [0, 1],
        [1, 0],
        [1, 1],
      ] as const)
      await billed(shop, undefined, { buyId: who.id, isPay: how[0], isDeliver: how[1] }, 1)
      return how.join()
    },
    async ships(_, shop) {
      const order = await newest('supplierId', shop, 'paid')
      if (!order) return undefined
      const label = { logisticsCode: 'ems', logisticsCompany: 'EMS', logisticsNumber: '1' }
      return order.side === 'mall'
        ? (await ship(shop, order.orderId)).msg
        : (await shop.post('/api/orderApi/deliverGoodsOrder', { ...order, ...label })).msg
    },
    async receives(who) {
      const order = await newest('buyerId', who, 'shipped')
      if (!order) return undefined
      return order.side === 'mall'
        ? (await receive(who, order.orderId)).msg
        : (await who.post('/api/orderApi/confirmReceipt', order)).msg
    },
    async wantsMoney(who) {
      // Shipped parcels are left out here, and of the others the newest from the mall is taken.
      const order = (await parcelsOf('buyerId', who, 'paid', 'done')).find(
        ({ side }) => side === 'mall',
      )
      if (!order) return undefined
      return askForMoney(who, order.orderId, 0, one(['1', '2'])).then(
        () => 'asked',
        (error) => error.message,
      )
    },
    async answers(_, shop) {
      const [open] = await db
        .select()
        .from(afterSale)
        .where(and(eq(afterSale.supplierId, shop.id), inArray(afterSale.state, openCases)))
      if (!open) return undefined
      const own = { userId: shop.id, type: '1' } as const
      const home = await shop.get('/api/userInfoApi/doGetReceivingList', own)
      const answer = {
        afterSaleId: open.id,
        type: one(['1', '2'] as const),
        examineRemark: '不同意',
      }
      const receivingId = home.data.list[0]?.id ?? ''
      return (
        await shop.post('/api/afterSaleApi/reviewAfterSalesApplication', { ...answer, receivingId })
      ).msg
    },
    async sendsBack(who) {
      const [open] = await db
        .select()
        .from(afterSale)
        .where(and(eq(afterSale.buyerId, who.id), eq(afterSale.state, 'approved')))
      if (!open) return undefined
      const label = { afterSaleId: open.id, logisticsCode: 'ems', logisticsNumber: '1' }
      return (await who.post('/api/afterSaleApi/afterSaleReturnGoods', label)).msg
    },
    storesValue: async (who, shop) => (await storeValue(who, shop)).msg,
    async becomesPartner(who, shop) {
      const { msg } = await becomePartner(who, shop, one(['4', '5']))
      // Two times in three the shop decides at once; otherwise the application stays open for a
      // later `admits`.
      return any(3) ? `${msg}, ${await deeds.admits!(who, shop)}` : msg
    },
    async becomesExpert(who, shop) {
      return any(3) ? undefined : (await becomeExpert(who, shop)).msg
    },
    async admits(who, shop) {
      // Takes an open application to this shop, whoever made it, so it needn't be that of `who`.
      const [asked] = await db
        .select()
        .from(partnership)
        .where(and(eq(partnership.supplierId, shop.id), eq(partnership.state, 'asked')))
      if (!asked) return undefined
      const decision = { applicationId: asked.id, applicationState: one(['2', '2', '3'] as const) }
      const path = '/api/shoppingMall/examineDistributionApplication'
      const { msg } = await shop.post(path, decision)
      const product = { shopProId: shop.products[0]!.id }
      // The product is asked for even after a no, so the refusal of that is played as well.
      return `${msg}, ${(await who.post('/api/shoppingMall/addAgentProduct', product)).msg}`
    },
    async turns(who) {
      const shopType = one(['1', '2'] as const)
      const path = '/api/shoppingMall/shopTypeSwitch'
      // The first call agrees to nothing. Only a reply that asks leads to a second call, which
      // hands the question back as the yes.
      const asked = await who.post(path, { shopType, agreed: '' })
      if (asked.code !== replyCodes.asks) return `${shopType} ${asked.msg}`
      return `${shopType} ${(await who.post(path, { shopType, agreed: asked.msg })).msg}`
    },
    async spends(who) {
      await empty(who)
      return 'all'
    },
    async getsMoney(who) {
      await topUpWallet(db, who.id, 20_000)
      return '200'
    },
    async goes(who) {
      if (any(3)) return undefined
      await empty(who)
      const why = await giveUp(who)
      // Whoever has gone does no further deeds and is passed over in the last round.
      if (!why) gone.add(who.id)
      return why || 'gone'
    },
    // Everybody signs in again afterwards. Where that fails the old entry stays, since its id is
    // still needed for the search at the end.
    async waits() {
      const days = one([1, 3, 8, 16])
      await pass(days)
      // Sign-ins end after a while.
      for (const name of names) all[name] = await signIn(all[name]).catch(() => all[name])
      return `${days} days`
    },
  }

  const told: string[] = []
  // The loop assigns the outer `number`, so each deed draws from a fresh one. With 18 deeds, 20
  // gives index 2, `collects`, and leaves 1, which gives ben, and then 0 gives anna. Adding or
  // moving a deed changes what a number means.
  for (number of numbers) {
    const [deed, act] = one(Object.entries(deeds))
    const [name, shop] = [one(names), one(sellers)]
    // Only the one who acts is checked: a shop that has gone can still be dealt with.
    if (name === shop || gone.has(all[name].id)) continue
    // A deed that throws is noted with "!" and life goes on; by itself it is no fault.
    const outcome = await act(all[name], all[shop]).catch((error) => `! ${error.message}`)
    if (outcome) told.push(`${name} ${deed} (${shop}): ${JSON.stringify(outcome)}`)
  }
  // Lets 125 days go by in 25 steps, so that what runs out with time is over before the last
  // round.
  await pass(125, 5)
  const faults: string[] = []
  for (const name of names) {
    const why = gone.has(all[name].id) ? '' : await leave(all[name])
    if (why) faults.push(`${name} can't go: ${why}`)
  }
  // Gives the jobs time to erase those who went last; before that their accounts would count as
  // remains.
  await pass(20)
  faults.push(...(await remainsOf(Object.values(all).map(({ id }) => id))))
  return faults.length ? [...told, ...faults].join('\n') : undefined
}

test('whatever people had to do with each other, each of them can go, and no money stays behind', async () => {
  // Without SEED, Number gives NaN, which becomes undefined; a SEED of 0 counts as none too.
  const seed = Number(process.env.SEED) || undefined
  expect(await findFault(live, { seed, lives: 20, deeds: 50 })).toBeUndefined()
}, 600_000)
