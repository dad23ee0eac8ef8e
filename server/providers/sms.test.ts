/*
 * Sends codes through all three products against one played service, which notes the messages it
 * took and the faults it found. `connect` stubs a product's settings and makes a fresh connection.
 * The tests then compare the state that `sendCode` gives with what the played service noted.
 * Demands and manners stay on until they are reset, so each test puts them back itself.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playTextMessages } from '../../tests/textMessages'
import { at, hour, minute, moveClock } from '../clock'
import { settings } from '../settings'
import { aliyunRequest, tencentRequest } from './clouds'
import { connectSms } from './sms'

const played = await playTextMessages()
afterAll(() => played.stop())
beforeEach(() => void (settings.publicUrl = 'https://velvora.example'))
afterEach(() => vi.unstubAllEnvs())

type Product = Parameters<typeof played.settings>[0]
/**
 * Values in `wrong` replace the product's own. They stay in the environment until the test ends,
 * also for a later `connect` in the same test.
 */
function connect(product: Product, wrong: Record<string, string> = {}) {
  for (const [name, value] of Object.entries({ ...played.settings(product), ...wrong }))
    vi.stubEnv(name, value)
  return connectSms()!
}

let last = 13800000000
/**
 * A new number for each message, so that the limit of one a minute for a phone strikes only where
 * a test wants it.
 */
const newPhone = () => String(last++)

test('requests carry the signatures that the clouds expect', async () => {
  const key = { id: 'testid', secret: 'testsecret' }
  const fields = {
    PhoneNumbers: '13800000001',
    SignName: '测试签名',
    TemplateCode: 'SMS_1',
    TemplateParam: '{"code":"042137"}',
  }
  const body = {
    PhoneNumberSet: ['+8613800000001'],
    SmsSdkAppId: '1400000001',
    SignName: '测试签名',
    TemplateId: '1',
    TemplateParamSet: ['042137'],
  }
  // The time is part of what is signed, so it is fixed, as is the nonce for Aliyun. With either
  // left free the signatures below would differ on every run.
  await at(new Date('2027-01-02T01:00:00Z'), async () => {
    const action = ['SendSms', '2017-05-25'] as const
    const toAliyun = aliyunRequest(key, 'https://dysmsapi.aliyuncs.com', action, fields, 'nonce-1')
    expect(toAliyun.how.headers.Authorization).toMatch(
      /Signature=8ac8b87a7d0988a2f728fc4adf617db3c32a89d12812ff6d01e740ccd61b30d3$/,
    )
    const service = ['sms', 'SendSms', '2021-01-11', 'ap-guangzhou'] as const
    const toTencent = tencentRequest(key, 'https://sms.tencentcloudapi.com', service, body)
    expect(toTencent.how.headers.Authorization).toMatch(
      /Signature=f4e8e3ada6299c550ab9ace9719d2a305341eab39994d22453863a10ab1bf7ed$/,
    )
  })
})

test.each<Product>(['aliyun', 'aliyun-verify', 'tencent'])(
  '%s sends a code, and says why another one doesn’t go out',
  async (product) => {
    const sms = connect(product)
    const phone = newPhone()
    expect(await sms.sendCode(phone, '042137', 10)).toEqual({ state: 'sent' })
    expect(played.texts.at(-1)).toMatchObject({ phone, code: '042137', by: product })

    const again = await sms.sendCode(phone, '042138', 10)
    expect(again).toMatchObject({ state: 'tooOften', trouble: expect.stringMatching(/limit/i) })
    // The limit is for the phone, and after a minute the same number gets its code.
    moveClock(minute)
    expect(await sms.sendCode(phone, '042138', 10)).toEqual({ state: 'sent' })
    expect((await sms.sendCode('12345678901', '042139', 10)).state).toBe('wrongPhone')
    expect(played.faults).toEqual([])

    // `encodeURIComponent` leaves the characters '()*! as they are, while Aliyun's signing wants
    // them escaped. A slip there would show up as a fault in the signature, not as a refused sign.
    const mistaken = connect(product, { SMS_SIGN: "别人的 (签名)*'!" })
    const refused = await mistaken.sendCode(newPhone(), '042140', 10)
    expect(refused).toMatchObject({ state: 'failed', trouble: expect.stringMatching(/sign/i) })
    // Signed well, whatever letters it has.
    expect(played.faults).toEqual([])

    const stranger = connect(product, { SMS_KEY_SECRET: 'wrong' })
    expect((await stranger.sendCode(newPhone(), '042141', 10)).state).toBe('failed')
    expect(played.faults.splice(0)).toEqual([expect.stringContaining('Signature')])
  },
)

// Limits on one phone are `tooOften`, which waiting cures. Limits on the whole account are
// `failed`, since no user can do anything about them.
test.each([
  ['aliyun', 'isv.BUSINESS_LIMIT_CONTROL', 'tooOften'],
  ['aliyun', 'isv.DAY_LIMIT_CONTROL', 'failed'],
  ['aliyun-verify', 'biz.FREQUENCY', 'tooOften'],
  ['tencent', 'LimitExceeded.PhoneNumberDailyLimit', 'tooOften'],
  ['tencent', 'LimitExceeded.DeliveryFrequencyLimit', 'tooOften'],
  ['tencent', 'LimitExceeded.AppMainlandChinaDailyLimit', 'failed'],
  ['tencent', 'LimitExceeded.DailyLimit', 'failed'],
] as const)('%s: %s is %s, for the phone or for all', async (product, refusal, state) => {
  played.demands.refusal = refusal
  const said = await connect(product).sendCode(newPhone(), '042137', 10)
  // Reset before the expectation, so that a failing row doesn't spoil the next.
  played.demands.refusal = ''
  expect(said).toEqual({ state, trouble: refusal })
})

test('what may have gone out is told from what can’t have', async () => {
  const sms = connect('aliyun')
  const phone = newPhone()
  // The message is taken and only the answer gets lost, so the phone may well have its code.
  played.manner.lost = true
  const lost = await sms.sendCode(phone, '042137', 10)
  played.manner.lost = false
  expect(lost).toMatchObject({ state: 'unanswered', trouble: expect.stringContaining('no answer') })
  expect(played.texts.at(-1)).toMatchObject({ phone })
  const away = connect('aliyun', { SMS_ADDRESS: 'http://127.0.0.1:9' })
  // No connection comes about here, so nothing can have gone out, and the state is `failed` rather
  // than `unanswered`.
  expect((await away.sendCode(newPhone(), '042137', 10)).state).toBe('failed')
})

test('a clock that is off is refused', async () => {
  const sms = connect('tencent')
  // Our clock is set a day back for this one call. The refusal fits none of the patterns in
  // `sms.ts`, which makes it `failed`.
  const early = new Date(Date.now() - 24 * hour)
  const wrong = await at(early, () => sms.sendCode(newPhone(), '042137', 10))
  expect(wrong.state).toBe('failed')
  expect(played.faults.splice(0)).toEqual(['AuthFailure.SignatureExpire'])
})

test('without settings no codes are sent, with wrong ones the server doesn’t start', () => {
  expect(connectSms()).toBeUndefined()
  expect(() => connect('aliyun', { SMS_SIGN: '' })).toThrow('缺少 SMS_SIGN。')
  // Only Tencent needs SMS_APP_ID, and it is missed on connecting, not with the first message.
  expect(() => connect('tencent', { SMS_APP_ID: '' })).toThrow('缺少 SMS_APP_ID。')
  // Every object inherits `toString`, so a plain lookup would find a function and take it for a
  // provider.
  expect(() => connect('aliyun', { SMS_PROVIDER: 'toString' })).toThrow('SMS_PROVIDER 应为')
})
