/*
 * Checks how news about services is gathered in memory, merged into the database and read back for
 * the desk. A played service answers or falls silent as the test tells it, and each look through
 * `healthOf` first writes down the news since the last look.
 */
import { afterAll, expect, test } from 'vitest'
import { playService } from '../../tests/playedService'
import { testServer } from '../../tests/server'

const { db } = await testServer()
const { moveClock, now } = await import('../clock')
const { healthOf, noteRefusal } = await import('./health')
const { ask } = await import('./service')

const service = await playService(() => new Response('here'))
afterAll(() => service.stop())

test('the desk hears since when a service is silent, until it answers again', async () => {
  // A lost service makes the call reject; that is swallowed here, as just the noted health
  // matters.
  const askIt = () => ask('Somebody', service.address).catch(() => undefined)
  const seen = async () => (await healthOf(db, ['Somebody']))[0]!
  await askIt()
  expect(await seen()).toMatchObject({ answeredTime: expect.any(Date), silentSince: null })
  service.manner.lost = true
  await askIt()
  const { silentSince, answeredTime } = await seen()
  // An hour on, two more silences without an answer must leave the first `silentSince` standing in
  // the database.
  moveClock(3600_000)
  await askIt()
  await askIt()
  expect(await seen()).toMatchObject({ silentSince, answeredTime })
  service.manner.lost = false
  // Answers, and falls silent again within one look.
  await askIt()
  // The news now holds an answer and a silence together, so the new silence replaces the stored
  // one instead of yielding to it.
  service.manner.lost = true
  const later = now()
  await askIt()
  expect(+(await seen()).silentSince!).toBeGreaterThanOrEqual(+later)
  service.manner.lost = false
  await askIt()
  noteRefusal('Somebody', 'NO_AUTH')
  expect(await seen()).toMatchObject({ silentSince: null, refusal: 'NO_AUTH' })
})

// The provider's own words must survive beside the advice, which depends on both the service and
// the code.
test.each([
  ['Alipay', 'ACQ.SELLER_BALANCE_NOT_ENOUGH 卖家余额不足', '充值'],
  ['WeChat Pay', 'NOT_ENOUGH 基本账户余额不足', '充值'],
  ['WeChat Pay', 'NO_AUTH 商户无权限', '开通'],
  ['Alipay', 'isv.insufficient-isv-permissions ISV权限不足', '绑定'],
  ['SMS', 'isv.AMOUNT_NOT_ENOUGH', '充值'],
  ['SMS', 'LimitExceeded.AppMainlandChinaDailyLimit', '调高'],
  ['Kuaidi100', 'shunfeng SF1234567890: 600 您不是合法的订阅者', 'KUAIDI100_KEY'],
  ['Kuaidi100', 'shunfeng SF1: 700 不支持的快递公司', '单号'],
])('%s: the desk says what to do about "%s"', async (name, refusal, what) => {
  noteRefusal(name, refusal)
  const [seen] = await healthOf(db, [name])
  expect(seen!.refusal).toContain(refusal)
  expect(seen!.refusal).toContain(what)
})
