/*
 * Drives orders, top-ups and refunds through a running test server, with played versions of Alipay
 * and WeChat Pay at the other end, and checks the database, the payer's pages and the operator's
 * desk. A usual test gets a payment's key through the app's API, opens it with payer.open, settles
 * the resulting id at the played provider, and then lets the server learn of it by a notice, by
 * the payer's visit or by moving the clock. Server, database, clock and providers are shared by
 * the whole file, so a test that spoils a provider's answers has to set them right again before
 * the next one starts.
 */
import { runInNewContext } from 'node:vm'
import { eq, ne } from 'drizzle-orm'
import { afterAll, afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../tests/books'
import { payerAt, playProviders } from '../../tests/payer'
import type { Person } from '../../tests/people'
import { testServer } from '../../tests/server'
import { askForMoney, closeOrder, ordered } from '../../tests/trading'

/**
 * The order of these steps matters. The played providers' settings go into the environment before
 * the server is started, and our own modules are loaded by await import after that, because static
 * imports are evaluated before the first line of this body runs and would find the environment
 * unfilled.
 */
const played = await playProviders()
Object.assign(process.env, played.settings)
const { origin, db, people, moveClock } = await testServer()
// The providers can be given the server's address only now, as testServer is what yields it.
played.reach(origin)
const { bookDifference, notice, payment, paymentRefund, shopOrder } = await import('../db/schema')
const { balanceOf } = await import('../domain/wallet/wallet')
const { isPlayMoneyAbout } = await import('../domain/wallet/payments')
const { onPaid, startPayment } = await import('../domain/wallet/payments')
const { paymentProviders } = await import('../providers')
const { deskPassword } = await import('./desk/password')
const payer = payerAt(origin, played)

const { now } = await import('../clock')

/**
 * Milliseconds, the unit in which moveClock is told how far to go.
 */
const [minute, hour, day] = [60_000, 3600_000, 86_400_000]
afterAll(() => played.stop())
// Runs after each test, so a fault noted by the played providers or books that don't add up fail a
// test even if its own expectations held.
afterEach(async () => {
  expect(played.faults()).toEqual([])
  expect(await faultsInBooks(db)).toEqual([])
})

/**
 * The methods are bound because the tests take tell out of the object and call it loose, which
 * would lose its this. Giving both the same name here lets one test body serve both providers.
 */
const providers = {
  alipay: { service: played.alipay, tell: played.alipay.tell.bind(played.alipay) },
  wechat: { service: played.wechat, tell: played.wechat.tellPaid.bind(played.wechat) },
}
type Way = keyof typeof providers
/**
 * Kept as literals, so that test.each hands over a Way with which providers can be indexed, not
 * just any string.
 */
const ways = ['alipay', 'wechat'] as const

/**
 * Asks the app to pay an order and returns the key that stands in the address /pay/<key>; no money
 * moves yet. The answer carries the key under alipay or wxpay, so whichever is there is taken. A
 * refusal throws with the server's own message, which shows the cause here and not at some later
 * step.
 */
async function keyFor(buyer: Person, orderId: string, way: Way) {
  const paymentMethod = way === 'alipay' ? '1' : '2'
  const wish = { orderId, paymentMethod, payPassword: '', remark: '' } as const
  const { data, msg } = await buyer.post('/api/mallOrderApi/orderPayment', wish)
  if (!data) throw new Error(msg)
  return (data.alipay ?? data.wxpay)!
}
/**
 * Begins a top-up of the wallet and returns its key, as keyFor does for an order. The amount is
 * text in yuan while the database counts cents: '100.00' ends as 10000, '5.00' as 500.
 */
async function topUp(who: Person, way: Way, amount = '100.00') {
  const wish = { openId: '', paymentMethod: way === 'alipay' ? '1' : '2', amount } as const
  const { data } = await who.post('/api/moneyApi/balanceRecharge', wish)
  return (data.alipay ?? data.wxpay)!
}
const statusOf = async (orderId: string) =>
  (await db.select().from(shopOrder).where(eq(shopOrder.id, orderId)))[0]!.status
/**
 * Sorted by id because some tests compare rows by position, such as the one that expects the
 * payment at the old price before the one at the new.
 */
const paymentsOf = (who: Person) =>
  db.select().from(payment).where(eq(payment.userId, who.id)).orderBy(payment.id)
/**
 * Sorted for the same reason: a refund that was tried anew is expected before the one that
 * followed it.
 */
const refundsOf = (paymentId: string) =>
  db
    .select()
    .from(paymentRefund)
    .where(eq(paymentRefund.paymentId, paymentId))
    .orderBy(paymentRefund.id)

test('play money is seen, also where no payment brought it', async () => {
  // Holds only while nobody has been given money, so this test has to stay ahead of those that
  // make people with balances. The balance given to rich comes without a payment, and that alone
  // must turn the answer.
  expect(await isPlayMoneyAbout(db)).toBe(false)
  await people({ rich: { balance: 1 } })
  expect(await isPlayMoneyAbout(db)).toBe(true)
})

test.each(ways)(
  '%s: an order of two pieces is paid once, given back in parts, and agrees with the bill',
  async (way) => {
    const { service, tell } = providers[way]
    const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
    // Two variants of one product, one piece each, give the order two places that can be refunded
    // separately.
    const list = seller.products[0]!.skus.slice(0, 2).map(({ id }) => ({ skuId: id, num: 1 }))
    const productId = seller.products[0]!.id
    const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
    const { orderId } = made.data
    const { id, onward } = await payer.open(await keyFor(buyer, orderId, way))
    expect(onward).toMatch(/^http/)
    // Settles the payment at the provider only; the server hears nothing of it before tell is
    // called.
    service.pay(id)
    // The money is really there, yet neither a forged notice nor one that names 1 cent may be
    // believed, so the order has to be unpaid after both.
    expect(await tell(id, { forged: true })).toBe(false)
    expect(await tell(id, { cents: 1 })).toBe(false)
    expect(await statusOf(orderId)).toBe('unpaid')
    // The three notices go out without waiting for one another, so the handling must stand a race
    // and not just a repetition. Each has to be acknowledged, though the order is paid once.
    expect(await Promise.all([1, 2, 3].map(() => tell(id)))).toEqual([true, true, true])
    expect(await statusOf(orderId)).toBe('paid')

    // The merchant's account is empty at first; then the answer to a refund is lost.
    service.demands.empty = true
    // Each place gets its own application and its own review by the seller, so the one payment
    // ends up with two refunds.
    for (const place of [0, 1]) {
      const { id: afterSaleId } = await askForMoney(buyer, orderId, place)
      const wish = { afterSaleId, type: '1', receivingId: '' } as const
      await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', wish)
    }
    const states = async () => (await refundsOf(id)).map(({ state }) => state)
    // What the buyer is shown: the order's own way back first, then that of each after-sale, which
    // makes three values for two refunds. They read 'comes' as long as the refunds are waiting and
    // 'back' once they are done.
    const waysBack = async () => {
      const asked = { limit: 9, offset: 1 }
      const { data } = await buyer.get('/api/afterSaleApi/doGetMyAfterSaleListBuyId', asked)
      const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
      const order = await buyer.get(path, { orderId })
      return [order.data.wayBack, ...data.list.map(({ wayBack }) => wayBack)]
    }
    expect(await waysBack()).toEqual(['comes', 'comes', 'comes'])
    await moveClock(minute)
    expect(await states()).toEqual(['waiting', 'waiting'])
    service.demands.empty = false
    // A lost answer leaves open whether the money went back, so the refunds must neither fail nor
    // count as done. That the same two rows later turn 'done', with no third beside them, shows
    // that trying again made no further refund.
    service.manner.lost = true
    await moveClock(hour)
    service.manner.lost = false
    expect(await states()).toEqual(['waiting', 'waiting'])
    // Five steps of 61 minutes, about five hours in all, within which both refunds have to get
    // through.
    for (let n = 0; n < 5; n++) await moveClock(61 * minute)
    expect(await states()).toEqual(['done', 'done'])
    expect(await waysBack()).toEqual(['back', 'back', 'back'])

    await moveClock(34 * hour)
    const [row] = await paymentsOf(buyer)
    const isBilled = { billedDay: expect.stringMatching(/^20/) }
    // The payment and both refunds must have been found in a bill, which billedDay records. The
    // 31800 cents are both pieces together, twice 15900, and the empty table after it says that
    // the bill and our rows agree.
    expect([row, ...(await refundsOf(id))]).toMatchObject([
      { ...isBilled, refunded: 31800 },
      isBilled,
      isBilled,
    ])
    expect(await db.select().from(bookDifference)).toEqual([])
  },
)

test('an order that is paid by both providers keeps one payment, and the other goes back', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
  const orderId = await ordered(buyer, seller)
  const first = await payer.open(await keyFor(buyer, orderId, 'alipay'))
  const second = await payer.open(await keyFor(buyer, orderId, 'wechat'))
  // Alipay's page is still open, although we have closed the payment.
  played.wechat.pay(second.id)
  played.alipay.pay(first.id)
  // Four notices of each provider go out together, so chance decides which payment is placed
  // first. Even those for the superfluous payment must be acknowledged.
  const notices = [1, 2, 3, 4].flatMap(() => [
    played.wechat.tellPaid(second.id),
    played.alipay.tell(first.id),
  ])
  expect(await Promise.all(notices)).not.toContain(false)
  expect(await statusOf(orderId)).toBe('paid')
  const told = await db.select().from(notice).where(eq(notice.userId, buyer.id))
  expect(told.map(({ title }) => title)).toContain('订单已付款，重复支付的￥159.00将原路退回')
  const refunded = (await paymentsOf(buyer)).map((row) => row.refunded)
  // Sorted, since either provider may have won: one payment keeps its 15900 cents, the other has
  // given back as much.
  expect(refunded.toSorted()).toEqual([0, 15900])
})

test('who begins anew after paying, because nobody had told yet, is led back as having paid', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
  const orderId = await ordered(buyer, seller)
  const first = await payer.open(await keyFor(buyer, orderId, 'wechat'))
  played.wechat.pay(first.id)
  // WeChat already has the money, but no notice was sent. Opening the Alipay payment has to find
  // that out first, and so answers with a redirect to the payer's own screen, not with another
  // page on which to pay.
  const again = await keyFor(buyer, orderId, 'alipay')
  const { reply } = await payer.open(again)
  expect(reply.headers.get('location')).toBe('/pages/my/wallet')
  // Asked with the second key, though the money came under the first: paid speaks of the thing to
  // be paid for, not of this one try.
  const state = await payer.visit(`${origin}/pay/${again}/state`, 'phone')
  expect(await state.json()).toMatchObject({ paid: true })
  expect(await statusOf(orderId)).toBe('paid')
})

test('an order that was paid in time isn’t closed, though nobody has told', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
  const [paid, left] = [await ordered(buyer, seller), await ordered(buyer, seller)]
  const { id } = await payer.open(await keyFor(buyer, paid, 'alipay'))
  await payer.open(await keyFor(buyer, left, 'wechat'))
  // One order is paid at minute 55, and at 55 + 6 = 61 the provider must have been asked before
  // anything is closed. The other was opened too but not paid, and has to be closed a minute
  // later, so asking can't keep an order open for good.
  await moveClock(55 * minute)
  played.alipay.pay(id)
  await moveClock(6 * minute)
  expect(await statusOf(paid)).toBe('paid')
  await moveClock(minute)
  expect(await statusOf(left)).toBe('closed')
})

test.each([
  ['alipay', 'silent'],
  ['alipay', 'forged'],
  ['wechat', 'silent'],
  ['wechat', 'forged'],
] as const)(
  '%s: an order that was paid in time stays open while the answers are %s, and then counts as paid',
  async (way, fault) => {
    const { service } = providers[way]
    const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
    const [paid, left] = [await ordered(buyer, seller), await ordered(buyer, seller)]
    const { id } = await payer.open(await keyFor(buyer, paid, way))
    await payer.open(await keyFor(buyer, left, way))
    await moveClock(50 * minute)
    service.pay(id)
    service.manner.lost = fault === 'silent'
    service.demands.forged = fault === 'forged'
    // 12 × 12 = 144 minutes go by, far beyond the 61 after which an order is closed in the next
    // test. Both orders must still be open, because without an answer to rely on nobody can tell
    // the paid one from the other.
    for (let n = 0; n < 12; n++) await moveClock(12 * minute)
    const desk = await operator()
    // States and page are gathered first and compared only after the provider is set right again.
    // An expectation that failed in between would leave the shared provider broken for the tests
    // that follow.
    const states = [await statusOf(paid), await statusOf(left)]
    const seen = await desk.page('connections')
    service.manner.lost = service.demands.forged = false
    expect(states).toEqual(['unpaid', 'unpaid'])
    // The desk must point to the cause: no answer at all, or the setting of the key with which
    // this provider's answers are checked.
    expect(seen).toContain(
      { silent: '没有应答', forged: `${way === 'alipay' ? 'ALIPAY' : 'WECHATPAY'}_PUBLIC_KEY` }[
        fault
      ],
    )
    for (let n = 0; n < 2; n++) await moveClock(10 * minute)
    expect([await statusOf(paid), await statusOf(left)]).toEqual(['paid', 'closed'])
  },
)

test('a provider whose settings were taken out keeps no order open', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
  const orderId = await ordered(buyer, seller)
  await payer.open(await keyFor(buyer, orderId, 'alipay'))
  // The test counts on paymentProviders handing out the very object the server works with, so that
  // emptying a field takes the provider away while the server runs. It is put back before the
  // expectation, lest a failure leave later tests without Alipay.
  const connected = paymentProviders()
  const { alipay } = connected
  connected.alipay = undefined
  await moveClock(61 * minute)
  connected.alipay = alipay
  expect(await statusOf(orderId)).toBe('closed')
})

test('an order that was paid at its old price is paid anew at once, and the old payment goes back', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
  const orderId = await ordered(buyer, seller)
  const old = await payer.open(await keyFor(buyer, orderId, 'wechat'))
  played.wechat.pay(old.id)
  // The price falls from 159.00 to 100 after WeChat got the money and before anybody told. The
  // next opening must lead on to a provider, as the old payment no longer fits the order.
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId, goodsPrice: '100' })
  const anew = await payer.open(await keyFor(buyer, orderId, 'wechat'))
  expect(anew.onward).toMatch(/^http/)
  played.wechat.pay(anew.id)
  await played.wechat.tellPaid(anew.id)
  expect(await statusOf(orderId)).toBe('paid')
  // The 15900 cents at the old price are returned whole, and the 10000 at the new price stay.
  const payments = (await paymentsOf(buyer)).map(({ cents, refunded }) => [cents, refunded])
  expect(payments).toEqual([
    [15900, 15900],
    [10000, 0],
  ])
})

test('WeChat sends a payer back after seconds, who then waits for the payment and not in the app', async () => {
  const { anna } = await people({ anna: {} })
  const key = await topUp(anna, 'wechat')
  const { id, onward } = await payer.open(key)
  // The way back is taken from WeChat's own link and not built here, so the test also covers the
  // address that we hand over.
  const back = new URL(onward!).searchParams.get('redirect_url')!
  // Takes two steps by hand: the first visit answers with a redirect, whose location is a bare
  // path and has to be completed with the origin before it can be visited.
  const comeBack = async () =>
    payer.visit(
      new URL((await payer.visit(back, 'phone')).headers.get('location')!, origin).href,
      'phone',
    )
  const early = await comeBack()
  expect(await early.text()).toContain('付款完成后将自动返回')
  played.wechat.pay(id)
  // A payment is looked up at most once in 4 seconds. After 5 the next visit may ask again, and
  // the same address now leads to the app.
  await moveClock(5000)
  expect((await payer.visit(back, 'phone')).headers.get('location')).toBe('/pages/my/wallet')
})

test.each(ways)(
  '%s: who has paid while the provider can’t be asked waits for its word, and isn’t told of a failure',
  async (way) => {
    const { service } = providers[way]
    const { anna } = await people({ anna: {} })
    const key = await topUp(anna, way)
    service.pay((await payer.open(key)).id)
    // Answers are lost only from here on; the opening and the payment before it went well.
    service.manner.lost = true
    const back = await payer.visit(`${origin}/pay/${key}/back?to=/pages/my/wallet`, 'phone')
    const waiting = await payer.visit(new URL(back.headers.get('location')!, origin).href, 'phone')
    const state = () => payer.visit(`${origin}/pay/${key}/state`, 'phone')
    // A payment that was asked for and not answered since isn't known, and lookUp keeps that apart
    // from unpaid. The state is therefore 503, and the way back ends at the waiting page.
    const { status } = await state()
    service.manner.lost = false
    expect([await waiting.text(), status]).toEqual([
      expect.stringContaining('付款完成后将自动返回'),
      503,
    ])
    // Past the 4 seconds within which lookUp doesn't ask a second time.
    await moveClock(5000)
    expect(await (await state()).json()).toEqual({ paid: true, over: true })
  },
)

test.each([
  ['forged', undefined],
  ['silent', 'its key'],
])(
  'who got no way to pay, as WeChat’s answer was %s, hears nothing of it until a next try',
  async (fault, then) => {
    const { anna } = await people({ anna: {} })
    const { manner, demands } = played.wechat
    manner.lost = fault === 'silent'
    demands.forged = fault === 'forged'
    const { page } = await payer.open(await topUp(anna, 'wechat'))
    manner.lost = demands.forged = false
    // The tab of the payer's browser, with the note of the app that was left.
    const notes = new Map([['leftToPay', 'its key']])
    // Just as much of a browser as the page's script touches: a storage over a Map and a document
    // whose querySelector finds the link only if the page has one. The link keeps the handler it
    // is given in tryAgain, so the test can tap later.
    const sessionStorage = {
      getItem: (name: string) => notes.get(name),
      setItem: (name: string, value: string) => notes.set(name, value),
      removeItem: (name: string) => notes.delete(name),
    }
    let tryAgain = () => {}
    const link = { addEventListener: (_: string, tap: () => void) => (tryAgain = tap) }
    const document = { querySelector: () => (page.includes('class="way main"') ? link : null) }
    // The s flag lets the dot run over line breaks. If the page had no script, the empty default
    // would run without effect, the note would stay, and the next expectation would fail.
    const [, script = ''] = /<script[^>]*>(.*)<\/script>/s.exec(page) ?? []
    runInNewContext(script, { sessionStorage, document })
    expect(notes.get('leftToPay')).toBeUndefined()
    // Where the page offers no link, tryAgain is still the empty function and the note stays gone;
    // with a link the tap must bring it back.
    tryAgain()
    expect(notes.get('leftToPay')).toBe(then)
  },
)

test.each(ways)('%s: a payment of which nobody tells is found by asking', async (way) => {
  const { anna } = await people({ anna: {} })
  const key = await topUp(anna, way)
  const { id } = await payer.open(key)
  providers[way].service.pay(id)
  expect(await balanceOf(db, anna.id)).toBe(0)
  // The payer comes back, or never does.
  if (way === 'alipay') {
    // For Alipay it is the payer's return that makes the server ask; for WeChat nobody comes, and
    // the minute that passes must be enough. The target is encoded so that its own ?a=1 stays part
    // of it, and it has to survive the check of our screens.
    const back = `${origin}/pay/${key}/back?to=${encodeURIComponent('/pages/my/wallet?a=1')}`
    const reply = await payer.visit(back, 'phone')
    expect(reply.headers.get('location')).toBe('/pages/my/wallet?a=1')
  } else await moveClock(minute)
  expect(await balanceOf(db, anna.id)).toBe(10000)
})

test('a top-up that was given up is closed before the next, and if it is paid all the same, given back', async () => {
  const { anna } = await people({ anna: {} })
  // The second top-up makes the first invalid at once, although neither has been opened. The third
  // does the same to the second, which by then is open at Alipay.
  const [left, stale] = [await topUp(anna, 'wechat'), await topUp(anna, 'alipay')]
  const first = await payer.open(left)
  expect(first.page).toContain('该付款已失效')
  const given = await payer.open(stale)
  const last = await payer.open(await topUp(anna, 'wechat'))
  played.wechat.pay(last.id)
  played.alipay.pay(given.id)
  await moveClock(minute)
  expect(await balanceOf(db, anna.id)).toBe(10000)
  // Leaves the payments of which something was given back. Two were paid, but the balance is 10000
  // and not 20000, so the other must be here with its whole sum.
  const [back] = (await paymentsOf(anna)).filter(({ refunded }) => refunded)
  expect(back).toMatchObject({ cents: 10000, refunded: 10000 })
  // What is begun after a payment is another wish.
  const more = await payer.open(await topUp(anna, 'wechat', '5.00'))
  played.wechat.pay(more.id)
  await played.wechat.tellPaid(more.id)
  expect(await balanceOf(db, anna.id)).toBe(10500)
})

test('goods money that is paid twice counts once, and as paid whichever try the app asks for', async () => {
  const { seller, partner } = await people({
    seller: { products: 1 },
    partner: { account: { shopType: '2' }, partnerOf: ['seller'], address: true },
  })
  const shopOrderInfoId = await ordered(partner, seller)
  const wish = { price: '109', shopOrderInfoId } as const
  const begin = async () =>
    (await partner.post('/api/storedValueApi/createDistributorRechargeOrder', wish)).data
  const left = await begin()
  const first = await payer.open(left.wxpay)
  const last = await begin()
  const second = await payer.open(last.wxpay)
  // It was being paid while we closed it.
  Object.assign(played.wechat.orders.get(first.id)!, { state: 'NOTPAY' })
  // The first payment can be settled only because its state was set back just before; pay throws
  // for a number that is closed at the provider.
  for (const { id } of [first, second]) played.wechat.pay(id)
  await played.wechat.tellPaid(first.id)
  const path = '/api/storedValueApi/doGetDistributorRechargeOrderState'
  const stateOf = async ({ payId }: typeof left) => (await partner.get(path, { payId })).data
  // Only the first try has been told of, yet the app asks by the payId of the last. The answer
  // goes by the goods money, so it must be '1' already.
  expect(await stateOf(last)).toEqual({ payState: '1' })
  await played.wechat.tellPaid(second.id)
  expect(await stateOf(last)).toEqual({ payState: '1' })
  const { data: money } = await partner.post('/api/shoppingMall/doGetLoan')
  // 109 and not 218: the second payment doesn't count, and its 10900 cents go back.
  expect(money.surplusPrice).toBe('109')
  expect((await paymentsOf(partner)).map(({ refunded }) => refunded)).toEqual([0, 10900])
})

test('WeChat Pay: whoever opens a payment elsewhere goes on under a new number', async () => {
  const { anna } = await people({ anna: {} })
  const key = await topUp(anna, 'wechat')
  const atDesk = await payer.open(key, 'desktop')
  expect(atDesk.page).toContain('请用微信扫一扫支付')
  // Opened again from the same kind of place, the payment keeps its number.
  expect((await payer.open(key, 'desktop')).id).toBe(atDesk.id)
  const inWechat = await payer.open(key, 'wechat')
  expect(inWechat.page).toContain('prepay_id=')
  expect(inWechat.id).not.toBe(atDesk.id)
  // The old number has to be closed at the provider, or the code on the desktop and the payment
  // inside WeChat could both be paid.
  expect(() => played.wechat.pay(atDesk.id)).toThrow('CLOSED')
  // Paid here, and opened there a moment later.
  played.wechat.pay(inWechat.id)
  // No notice was sent, so opening it must discover the payment; the phone gets no third number
  // and the top-up counts once.
  const { reply } = await payer.open(key, 'phone')
  expect(reply.headers.get('location')).toBe('/pages/my/wallet')
  expect(await balanceOf(db, anna.id)).toBe(10000)
})

test('the page leads payers on as their provider wants it, and back to our own screens only', async () => {
  const { anna } = await people({ anna: {} })
  const key = await topUp(anna, 'alipay')
  // The target begins with two slashes, which a browser would take for another host. ownScreen
  // admits only a lone slash or a path below /pages/, so this one becomes '/'.
  const { reply, page } = await payer.open(key, 'phone', '//evil.example')
  expect(reply.headers.get('referrer-policy')).toBe('strict-origin')
  expect(page).not.toContain('evil')
  expect((await payer.open(key, 'wechat')).page).toContain('选择在浏览器中打开')
  expect((await payer.open('nobody')).page).toContain('找不到这笔付款')
  played.wechat.manner.lost = true
  expect((await payer.open(await topUp(anna, 'wechat'))).page).toContain('稍后重试')
  played.wechat.manner.lost = false
})

/** The operator's desk, as it answers behind a proxy that speaks https. */
async function operator() {
  // Redirects aren't followed, since the cookie comes with the very answer to the login, and fetch
  // would hand over only the last reply. Origin and Sec-Fetch-Site are sent as a browser on the
  // desk's own page would send them.
  const send = (path: string, fields: Record<string, string>, Cookie = '') =>
    fetch(`${origin}/desk/${path}`, {
      method: 'POST',
      body: new URLSearchParams(fields),
      headers: { Origin: origin, 'Sec-Fetch-Site': 'same-origin', Cookie },
      redirect: 'manual',
    })
  const entered = await send('enter', { password: deskPassword() })
  // Only the part before the first semicolon, name=value, goes back to the server; what follows
  // are attributes for the browser.
  const Cookie = entered.headers.get('set-cookie')!.split(';')[0]!
  return {
    act: (action: string, fields: Record<string, string>) =>
      send(`onlinePayments/${action}`, fields, Cookie),
    page: async (name: string) =>
      (await fetch(`${origin}/desk/${name}`, { headers: { Cookie } })).text(),
  }
}

test.each([
  ['retry', 'back', ['triedAnew', 'done']],
  ['byHand', 'byHand', ['byHand']],
] as const)(
  'a refund that WeChat Pay has closed waits at the desk, and ends by "%s"',
  async (action, wayBack, ends) => {
    const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
    const orderId = await ordered(buyer, seller)
    const { id } = await payer.open(await keyFor(buyer, orderId, 'wechat'))
    played.wechat.pay(id)
    await played.wechat.tellPaid(id)
    played.wechat.demands.refunds = 'CLOSED'
    await closeOrder(seller, orderId)
    const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
    const order = async () => (await buyer.get(path, { orderId })).data
    expect(await order()).toMatchObject({ orderStatue: '7', wayBack: 'comes' })
    await moveClock(minute)
    await moveClock(minute)
    const desk = await operator()
    const [closed] = await refundsOf(id)
    expect(closed!.state).toBe('failed')
    expect(await desk.page('onlinePayments')).toContain('CLOSED 退款关闭')
    // The buyer still reads 'comes': that WeChat closed the refund is for the operator to settle.
    expect(await order()).toMatchObject({ wayBack: 'comes' })

    played.wechat.demands.refunds = 'SUCCESS'
    // One tap more does nothing more.
    await Promise.all([1, 2].map(() => desk.act(action, { id: closed!.id })))
    await moveClock(2 * minute)
    await moveClock(2 * minute)
    const states = (await refundsOf(id)).map(({ state, cents }) => [state, cents])
    // A retry leaves the failed refund as 'triedAnew' and adds one that gets done, while byHand
    // settles the row that is there. A second tap that took effect would show as a further row.
    expect(states).toEqual(ends.map((state) => [state, 15900]))
    expect(await order()).toMatchObject({ wayBack })
  },
)

test('money for which nothing can be done is booked, and the operator gives it back', async () => {
  const { anna } = await people({ anna: {} })
  // The handler for this purpose rejects each time. That mustn't fail the notice: it is
  // acknowledged, and the payment is kept as paid but unplaced.
  onPaid('nothing', () => Promise.reject(new TypeError('a mistake of ours')))
  const asked = { provider: 'wechat', purpose: 'nothing', refId: '1', userId: anna.id } as const
  const { id } = await payer.open(await startPayment(db, { ...asked, cents: 700 }))
  played.wechat.pay(id)
  expect(await played.wechat.tellPaid(id)).toBe(true)
  expect(await paymentsOf(anna)).toMatchObject([{ state: 'paid', unplaced: true, refunded: 0 }])
  const desk = await operator()
  // Placing it again meets the same rejecting handler, so the payment must still be listed
  // afterwards.
  await desk.act('place', { id })
  expect(await desk.page('onlinePayments')).toContain(id)
  await desk.act('giveBack', { id })
  await moveClock(minute)
  expect(await refundsOf(id)).toMatchObject([{ cents: 700, state: 'sent' }])
})

test('a payment that is heard of only after its bill makes no difference then', async () => {
  const { anna } = await people({ anna: {} })
  const { id } = await payer.open(await topUp(anna, 'wechat'))
  played.wechat.pay(id)
  // As if no server of ours were there to ask.
  await db.update(payment).set({ closedTime: new Date() }).where(eq(payment.id, id))
  await moveClock(34 * hour)
  const differences = () => db.select().from(bookDifference)
  // The bill names 10000 cents of which our side has counted nothing.
  expect(await differences()).toMatchObject([{ paymentId: id, ours: 0, theirs: 10000 }])
  await played.wechat.tellPaid(id)
  expect(await balanceOf(db, anna.id)).toBe(10000)
  // The late notice credits the top-up and must clear the difference with it; another day on, it
  // mustn't have come back.
  expect(await differences()).toEqual([])
  await moveClock(24 * hour)
  expect(await differences()).toEqual([])
})

test('what only one side has in its books stands at the desk until it is cleared', async () => {
  const { anna } = await people({ anna: {} })
  const [known, lost] = [
    await payer.open(await topUp(anna, 'alipay')),
    await payer.open(
      await startPayment(db, {
        provider: 'alipay',
        purpose: 'wallet',
        refId: anna.id,
        userId: anna.id,
        cents: 1,
      }),
    ),
  ]
  for (const { id } of [known, lost]) played.alipay.pay(id)
  await played.alipay.tell(known.id)
  // As if we had never heard of the one, and they not of the other.
  await db.delete(payment).where(eq(payment.id, lost.id))
  // Without the time of payment the played Alipay leaves this trade out of its bill.
  played.alipay.trades.get(known.id)!.paidAt = undefined
  await moveClock(34 * hour)
  const found = await db.select().from(bookDifference).where(ne(bookDifference.day, ''))
  // Each row reads as id, ours, theirs: 10000 against 0 for the payment the bill lacks, 0 against
  // 1 for the one we lack. The order doesn't matter, and other differences may stand beside them.
  expect(found.map(({ paymentId, ours, theirs }) => [paymentId, ours, theirs])).toEqual(
    expect.arrayContaining([
      [known.id, 10000, 0],
      [lost.id, 0, 1],
    ]),
  )
  const desk = await operator()
  expect(await desk.page('onlinePayments')).toContain(lost.id)
  await desk.act('clear', { paymentId: lost.id, refundId: '' })
  await desk.act('clear', { paymentId: known.id, refundId: '' })
  expect(await desk.page('onlinePayments')).toMatch(/支付宝账单已核对至20[\d-]+，.*没有对账差异/s)
})

test('a bill that is late is asked for again, and what it lacks is a difference once the next one is due', async () => {
  const { anna } = await people({ anna: {} })
  const pay = async () => {
    const { id } = await payer.open(await topUp(anna, 'alipay'))
    played.alipay.pay(id)
    await played.alipay.tell(id)
    return id
  }
  /** From whatever time it is to a quarter past ten, when bills are ready. */
  const tillBills = () => moveClock(day - ((+now() + 8 * hour - 10.25 * hour) % day))
  const differences = async () =>
    (await db.select().from(bookDifference)).map(({ paymentId }) => paymentId)
  // Differences may be left from earlier tests, so the checks below compare with this list and not
  // with an empty one.
  const before = await differences()
  // At noon in China, 12 − 10.25 = 1.75 hours have passed since bills were ready, so the clock
  // goes 24 − 1.75 = 22.25 hours on. At exactly a quarter past ten the remainder is 0 and a whole
  // day passes, so repeated calls reach one day's bills after another.
  await tillBills()
  const first = await pay()
  played.alipay.demands.billLate = true
  await tillBills()
  await moveClock(5 * hour)
  // A bill that isn't there yet says nothing about what it lacks, so five hours of waiting add no
  // difference. An hour after it can be had, the payment must be found in it.
  expect(await differences()).toEqual(before)
  played.alipay.demands.billLate = false
  await moveClock(hour)
  const [billed] = await db.select().from(payment).where(eq(payment.id, first))
  expect(billed!.billedDay).toMatch(/^20/)

  const second = await pay()
  played.alipay.demands.billLate = true
  await tillBills()
  expect(await differences()).toEqual(before)
  // The bill is still withheld when the next day's is due, and from then on the payment counts as
  // missing. The delay ends only after this step.
  await tillBills()
  played.alipay.demands.billLate = false
  expect(await differences()).toEqual([...before, second])

  // A clock that is behind has dated it to the day before, whose bill doesn't name it.
  const third = await pay()
  const missed = { provider: 'alipay', paymentId: third, refundId: '', day: '2027-01-01' } as const
  // The row is put in by hand, as if a bill without this payment had been checked. Once the bill
  // that does name it has been read, the row has to be gone.
  await db.insert(bookDifference).values({ ...missed, ours: 10000, theirs: 0 })
  await tillBills()
  expect(await differences()).not.toContain(third)
})
