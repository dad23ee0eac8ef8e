/*
 * Takes the Alipay and WeChat Pay connections through whole payments against played providers:
 * start, pay, ask, hear a notice, refund, read the bill. One played listener stands for our notice
 * addresses and puts what the connections read out of a notice into `heard`, which is emptied
 * before each test. The set-up has an order: the played providers' settings must be in the
 * environment before the connections are made, and the listener's address must be known before
 * anything is told. Faults pile up in the played services, so a test that provokes one takes it
 * out again for the next.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { playAlipay } from '../../tests/alipay'
import { newKeys, playService } from '../../tests/playedService'
import { playWechatPay } from '../../tests/wechatPay'
import { dayText, hour, minute, moveClock, now } from '../clock'
import { settings } from '../settings'
import { connectAlipay } from './alipay'
import { paymentProviders } from './index'
import type { Notice, Place, Start, Wish } from './paymentProvider'
import { connectWechatPay } from './wechatPay'

const [playedAlipay, playedWechat] = [await playAlipay(), await playWechatPay()]
settings.publicUrl = 'https://velvora.example'
// The connections take their settings from the environment when they are made, so this comes
// before the first call of `paymentProviders`.
Object.assign(process.env, playedAlipay.settings, playedWechat.settings)
const alipay = paymentProviders().alipay!
const wechat = paymentProviders().wechat!

/** Stands for our own server, which hears the notices. */
const heard: Notice[] = []
/**
 * Whatever doesn't come to Alipay's path is read as WeChat Pay's. Where `read` throws, nothing is
 * pushed and the provider gets no confirmation; the error ends up in `listener.faults`.
 */
const listener = await playService(({ path, headers, body }) => {
  const provider = path === '/pay/notice/alipay' ? alipay : wechat
  heard.push(provider.read(headers, body))
  return provider.heard()
})
playedAlipay.reach(listener.address)
playedWechat.reach(listener.address)
// Empties the array in place, because the listener goes on pushing into this same one.
beforeEach(() => void heard.splice(0))
afterAll(() => Promise.all([playedAlipay, playedWechat, listener].map((one) => one.stop())))

/**
 * A bigint, since the number lies above 2^53, where adding one to a plain number could give the
 * same number again.
 */
let last = 264923926214444032n
const newId = () => String(last++)
/**
 * The end is counted from the moved clock, so a wish is good for an hour also after earlier tests
 * have moved the time on.
 */
const wishFor = (id: string, place: Place = 'phone'): Wish => ({
  id,
  cents: 31800,
  subject: 'Velvora 订单',
  until: new Date(+now() + hour),
  place,
  from: '2001:db8::1',
  openId: 'o1',
  back: 'https://velvora.example/pay/key/back',
})
/** The payer's browser follows to Alipay, which hears of the payment only then. */
async function visit(start: Start) {
  // A start without `go` leaves an empty address, on which `fetch` rejects, and so the test fails
  // here.
  const page = await fetch('go' in start ? start.go : '')
  expect(await page.text()).toBe('cashier')
}

/**
 * What differs between the providers for the common test: Alipay's payment begins only with the
 * visit to its page, WeChat Pay's with the start alone.
 */
const ways = {
  alipay: {
    provider: alipay,
    played: playedAlipay,
    tell: playedAlipay.tell,
    async begin(id: string) {
      await visit(await alipay.start(wishFor(id)))
    },
  },
  wechat: {
    provider: wechat,
    played: playedWechat,
    tell: playedWechat.tellPaid,
    async begin(id: string) {
      await wechat.start(wishFor(id))
    },
  },
}

test.each(['alipay', 'wechat'] as const)(
  '%s: paid, told of, given back in parts and found in the bill of the day',
  async (name) => {
    const { provider, played, tell, begin } = ways[name]
    const id = newId()
    await begin(id)
    // Before the payment a provider may know nothing of the id or call it waiting. Both pass,
    // anything else doesn't.
    expect((await provider.find(id))?.state ?? 'waiting').toBe('waiting')
    played.pay(id)
    const paid = { id, state: 'paid', cents: 31800, transactionId: expect.stringContaining(id) }
    expect(await provider.find(id)).toEqual(paid)
    // An answer whose signature doesn't fit is no answer about the payment: `find` rejects with
    // the reason `setting` rather than give a state. The demand stays on until it is taken back.
    played.demands.forged = true
    await expect(provider.find(id)).rejects.toMatchObject({ reason: 'setting' })
    played.demands.forged = false
    // The same notice twice at once is confirmed twice and read twice. Reading doesn't sort out
    // repeats, so whoever uses the notices has to bear them.
    expect(await Promise.all([tell(id), tell(id)])).toEqual([true, true])
    expect(heard).toEqual([{ payment: paid }, { payment: paid }])
    // The notice is the provider's word, also where it isn't what we asked for.
    await tell(id, { cents: 1 })
    // `pop` also takes this notice away, so that the count of two below shows that the forged one
    // added nothing.
    expect(heard.pop()).toEqual({ payment: { ...paid, cents: 1 } })
    expect(await tell(id, { forged: true })).toBe(false)
    expect(heard).toHaveLength(2)
    expect(listener.faults.splice(0)).toEqual([expect.stringContaining('never signed')])

    // Half of the payment: 15900 of 31800. The second half follows under an id of its own, as the
    // refund's id tells a new refund from a repeated one.
    const part = { id: newId(), paymentId: id, cents: 15900, total: 31800 }
    played.demands.empty = true
    // Too little money in the merchant's account is no error: the refund waits, and the same part
    // can be sent again later.
    expect(await provider.refund(part)).toEqual({
      state: 'waiting',
      trouble: expect.stringContaining('NOT_ENOUGH'),
    })
    played.demands.empty = false
    // The refund is done, but nobody hears so: sent again, it moves nothing.
    played.manner.lost = true
    await expect(provider.refund(part)).rejects.toThrow('gave no answer')
    played.manner.lost = false
    expect((await provider.refund(part)).state).toBe('sent')
    moveClock(minute)
    expect(await provider.findRefund(part)).toEqual({ state: 'done' })
    const rest = { ...part, id: newId() }
    expect(await provider.findRefund(rest)).toBeUndefined()
    await provider.refund(rest)

    // The day is fixed before the clock moves. 34 hours later it is over, whatever the hour was.
    const day = dayText(now())
    moveClock(34 * hour)
    // The part that was sent twice is there once, and 15900 + 15900 uses up the 31800. Refunds are
    // listed with positive cents.
    expect(await provider.bill(day)).toEqual([
      { paymentId: id, refundId: '', cents: 31800 },
      { paymentId: id, refundId: part.id, cents: 15900 },
      { paymentId: id, refundId: rest.id, cents: 15900 },
    ])
    // A day without any business gives an empty list, not an error.
    expect(await provider.bill(dayText(new Date(+now() - 24 * 9 * hour)))).toEqual([])
    expect(played.faults).toEqual([])
  },
)

test.each([
  ['ALIPAY_PRIVATE_KEY', connectAlipay, playedAlipay],
  ['WECHATPAY_PRIVATE_KEY', connectWechatPay, playedWechat],
] as const)('where %s is refused its name is told', async (name, connect, played) => {
  const right = process.env[name]
  // A well-formed key that the provider doesn't know: connecting succeeds, and only the first
  // question is refused. The right key is put back before that question, which works because the
  // connection holds the key it was made with.
  process.env[name] = newKeys().privateKey
  const provider = connect()!
  process.env[name] = right
  const refusal = { reason: 'setting', message: expect.stringContaining(name) }
  await expect(provider.find(newId())).rejects.toMatchObject(refusal)
  expect(played.faults.splice(0)).toHaveLength(1)
})

test('WeChat Pay: each place has its own way, and a number counts for one alone', async () => {
  const id = newId()
  const { bridge } = (await wechat.start(wishFor(id, 'wechat'))) as { bridge: object }
  expect(bridge).toMatchObject({ package: `prepay_id=wx${id}`, signType: 'RSA' })
  // The number was started for WeChat's own browser, so the desktop can't have it as well. A new
  // place needs a new id.
  await expect(wechat.start(wishFor(id, 'desktop'))).rejects.toMatchObject({ reason: 'used' })
  expect(playedWechat.faults.splice(0)).toHaveLength(1)
  await wechat.close(id)
  // Closing again is no error, so a caller may repeat it.
  await wechat.close(id)
  expect(await wechat.find(id)).toEqual({ id, state: 'closed' })
  // Closing doesn't free the number either.
  await expect(wechat.start(wishFor(id, 'wechat'))).rejects.toMatchObject({ reason: 'used' })
  expect(await wechat.start(wishFor(newId(), 'desktop'))).toEqual({
    scan: expect.stringMatching(/^weixin:/),
  })
  const { go } = (await wechat.start(wishFor(newId()))) as { go: string }
  expect(new URL(go).searchParams.get('redirect_url')).toBe(wishFor('').back)

  // Paid a moment before it was closed.
  const late = newId()
  await wechat.start(wishFor(late))
  playedWechat.pay(late)
  // Closing a paid payment neither throws nor undoes it. Whoever closes has to ask for the state
  // afterwards to know which came first.
  await wechat.close(late)
  expect((await wechat.find(late))?.state).toBe('paid')
  expect(playedWechat.faults).toEqual([])
})

test('WeChat Pay: a refund to a closed card can still come, a closed one can’t', async () => {
  const id = newId()
  await wechat.start(wishFor(id))
  playedWechat.pay(id)
  const part = { id: newId(), paymentId: id, cents: 100, total: 31800 }
  await wechat.refund(part)
  // ABNORMAL still counts as `sent`, because the money can yet arrive. Only CLOSED is final, and a
  // caller may take `failed` as the end of this refund.
  for (const [status, state] of [
    ['PROCESSING', 'sent'],
    ['ABNORMAL', 'sent'],
    ['CLOSED', 'failed'],
  ]) {
    playedWechat.demands.refunds = status!
    expect((await wechat.findRefund(part))?.state).toBe(state)
  }
  playedWechat.demands.refunds = 'SUCCESS'
  expect(await playedWechat.tellRefund(part.id)).toBe(true)
  // The notice carries the refund's id and no state, which has to be asked for with `findRefund`.
  expect(heard).toEqual([{ refundId: part.id }])
})

test('Alipay: its page outlives our closing until the payer has logged in', async () => {
  const [early, late] = [newId(), newId()]
  for (const id of [early, late]) await visit(await alipay.start(wishFor(id, 'desktop')))
  // The payer has opened the page but not logged in, so this closing passes without effect and the
  // payment below still goes through.
  await alipay.close(early)
  playedAlipay.pay(early)
  expect((await alipay.find(early))?.state).toBe('paid')
  playedAlipay.logIn(late)
  // After the login the same call holds: the state is closed and paying throws.
  await alipay.close(late)
  expect(await alipay.find(late)).toEqual({ id: late, state: 'closed' })
  expect(() => playedAlipay.pay(late)).toThrow()
  expect(playedAlipay.faults).toEqual([])
})

test('Alipay: a refund that stays open is through once it is found', async () => {
  const id = newId()
  await visit(await alipay.start(wishFor(id)))
  playedAlipay.pay(id)
  const all = { id: newId(), paymentId: id, cents: 31800, total: 31800 }
  playedAlipay.demands.refundsOpen = true
  expect(await alipay.refund(all)).toEqual({ state: 'sent' })
  moveClock(minute)
  // A refund that is still open looks like one that was never sent. `undefined` therefore doesn't
  // prove that no money will move.
  expect(await alipay.findRefund(all)).toBeUndefined()
  playedAlipay.demands.refundsOpen = false
  expect(await alipay.findRefund(all)).toEqual({ state: 'done' })
  // Told of after refunds too: no money is there any more.
  expect(await playedAlipay.tell(id)).toBe(true)
  // With all 31800 given back the payment reads as closed, and the notice brings neither cents nor
  // a transaction id.
  expect(heard).toEqual([{ payment: { id, state: 'closed' } }])
})

test('WeChat Pay: a notice that was kept for a while isn’t believed', async () => {
  const id = newId()
  await wechat.start(wishFor(id))
  playedWechat.pay(id)
  // Not awaited yet: the notice is signed at the old time and checked after the clock has moved on
  // six minutes.
  const late = playedWechat.tellPaid(id)
  moveClock(6 * minute)
  expect(await late).toBe(false)
  expect(listener.faults.splice(0)).toEqual([expect.stringContaining('签名时间')])
})
