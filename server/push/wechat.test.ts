/*
 * Pays orders against a played WeChat and checks which messages reach the seller, and which rows
 * stay in `wechatNotice` for another try. A row is written when an order is paid and goes once
 * WeChat has taken or refused the message, or when it is too old to repeat. Only `played.messages`
 * is cleared between tests: the following begun in the first test and the moved clock carry over,
 * so the order of the tests matters.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { testServer } from '../../tests/server'
import { ordered, payFromWallet } from '../../tests/trading'
import { playWechat } from '../../tests/wechat'

const publicUrl = 'https://velvora.example'
const played = await playWechat(publicUrl)
afterAll(() => played.stop())
// Must come before `testServer`, since the settings take PUBLIC_URL from the environment when they
// load.
Object.assign(process.env, played.settings, { PUBLIC_URL: publicUrl })
const { db, people, moveClock } = await testServer()
const { wechatIdentity, wechatNotice } = await import('../db/schema')
const { runJobs } = await import('../jobs')

const rich = { canSpend: 9000 }
const { seller, buyer } = await people({
  seller: { products: 1, stock: 99 },
  buyer: rich,
})
const appId = played.settings.WECHAT_APP_ID
const openId = played.meet()
// Without this identity `tellInWechat` returns before it writes a row. The buyer has none and so
// hears nothing.
await db.insert(wechatIdentity).values({ appId, openId, userId: seller.id })
const waiting = () => db.$count(wechatNotice, eq(wechatNotice.userId, seller.id))
const paid = async () => {
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  return orderId
}
beforeEach(() => void played.messages.clear())

test('a seller who follows the account hears of an order, and nobody else does', async () => {
  await paid()
  // A refusal is an answer too: the row is deleted although no message came through.
  await expect.poll(waiting).toBe(0)
  expect(played.messages.size).toBe(0)
  played.follow()
  const orderId = await paid()
  await expect.poll(() => played.messages.size).toBe(1)
  const [message] = played.messages.values()
  expect(message).toMatchObject({
    touser: openId,
    url: `${publicUrl}/pages/shopMall/order/orderinfo?id=${orderId}&forwarded=1`,
  })
  expect(played.faults).toEqual([])
})

test('messages that got no answer are all asked for again, though WeChat stays silent', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  played.manner.lost = true
  await paid()
  await paid()
  await expect.poll(() => log.mock.calls.length).toBe(2)
  played.messages.clear()
  // Two minutes make both rows older than the one minute after which they are tried again, yet
  // keep them within the nine in which WeChat knows their ids. Both are in the first batch of 20,
  // so the second is asked for even though the first gets no answer.
  await moveClock(2 * 60_000)
  expect(played.messages.size).toBe(2)
  played.manner.lost = false
  await moveClock(60_000)
  expect(await waiting()).toBe(0)
  log.mockRestore()
})

test('a message whose answer was lost comes once', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  played.manner.lost = true
  await paid()
  await expect.poll(() => played.messages.size).toBe(1)
  // The message comes in before the sender gives up waiting, so only the log tells that the try is
  // over.
  await expect.poll(() => log.mock.calls.join()).toContain('no answer')
  played.manner.lost = false
  log.mockRestore()
  expect(await waiting()).toBe(1)
  await moveClock(2 * 60_000)
  await runJobs(db)
  expect(await waiting()).toBe(0)
  expect(played.messages.size).toBe(1)
})

test('after hours without WeChat all that never reached it comes, and what may have come isn’t repeated', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const address = process.env.WECHAT_ADDRESS!
  played.follow()
  // `beforeEach` doesn't empty this list, and the counts below start from zero.
  played.arrived.splice(0)
  played.manner.lost = true
  await paid()
  await expect.poll(() => played.arrived.length).toBe(1)
  await expect.poll(() => log.mock.calls.join()).toContain('no answer')
  played.manner.lost = false
  // From here on no connection succeeds, so these messages are unsent and get no `lostTime`. They
  // may wait a day.
  process.env.WECHAT_ADDRESS = 'http://127.0.0.1:2'
  for (let n = 0; n < 4; n++) {
    await paid()
    await moveClock(3 * 60_000)
  }
  await moveClock(3 * 3600_000)
  expect(await waiting()).toBe(4)
  process.env.WECHAT_ADDRESS = address
  log.mockRestore()
  await moveClock(60_000)
  // The four rounds take 12 minutes, so the lost message is past its nine and was dropped. The
  // other four arrive now, which makes five with the first.
  expect([await waiting(), played.arrived.length]).toEqual([0, 5])
})
