/*
 * Checks what both payment connections rest on: settings that are whole or absent, keys in their
 * various forms, and `ask` with its errors. Settings are stubbed into the environment and taken
 * out after each test, and the public address is set anew before each. Several tests use the word
 * "secret" as a marker in values and addresses, to show that no message repeats them.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createPrivateKey, createPublicKey, type KeyObject } from 'node:crypto'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WrongSetting } from '../environment'
import { newKeys, playService } from '../../tests/playedService'
import { settings } from '../settings'
import { connectAlipay } from './alipay'
import { readKeys } from './keys'
import { ask } from './service'
import { connectWechatPay } from './wechatPay'

/**
 * Two pairs, because a connection signs with its own private key and checks with the other side's
 * public one. Mixing them up is one of the cases below.
 */
const [own, theirs] = [newKeys(), newKeys()]
const alipay = {
  ALIPAY_APP_ID: '2021000122671080',
  ALIPAY_SELLER_ID: '2088102146225135',
  ALIPAY_PRIVATE_KEY: own.privateKey,
  ALIPAY_PUBLIC_KEY: theirs.publicKey,
}
const wechat = {
  WECHAT_APP_ID: 'wx8888888888888888',
  WECHAT_APP_SECRET: 'secret',
  WECHATPAY_MCH_ID: '1900000109',
  WECHATPAY_CERT_SERIAL: '5157F09EFDC096DE15EBE81A47057A72',
  WECHATPAY_PRIVATE_KEY: own.privateKey,
  WECHATPAY_PUBLIC_KEY: theirs.publicKey,
  WECHATPAY_PUBLIC_KEY_ID: 'PUB_KEY_ID_1',
  WECHATPAY_API_V3_KEY: '0123456789abcdef0123456789abcdef',
}
/**
 * Stubbed rather than assigned, so that `unstubAllEnvs` can bring back what was there before.
 */
const given = (values: Record<string, string>) =>
  Object.entries(values).forEach(([name, value]) => vi.stubEnv(name, value))

beforeEach(() => void (settings.publicUrl = 'https://velvora.example'))
afterEach(() => vi.unstubAllEnvs())

test('a connection is on with all of its settings, and off without any of its own', () => {
  // This needs an environment in which none of these settings are present to begin with.
  expect([connectAlipay(), connectWechatPay()]).toEqual([undefined, undefined])
  // For signing in, which says nothing about payments.
  given({ WECHAT_APP_ID: 'wx8888888888888888', ALIPAY_APP_ID: '' })
  expect([connectAlipay(), connectWechatPay()]).toEqual([undefined, undefined])
  given({ ...alipay, ...wechat })
  expect([connectAlipay(), connectWechatPay()]).toEqual([expect.anything(), expect.anything()])
})

// Each row spoils one value of an otherwise complete set. The pattern names the setting at fault,
// since that is what the operator has to find.
test.each<[string, Record<string, string>, RegExp]>([
  ['a missing key', { ALIPAY_PRIVATE_KEY: '' }, /缺少 ALIPAY_PRIVATE_KEY。/],
  ['no account to pay in WeChat', { WECHAT_APP_SECRET: '' }, /缺少 WECHAT_APP_SECRET。/],
  ['a damaged key', { ALIPAY_PRIVATE_KEY: 'MIIsecret' }, /ALIPAY_PRIVATE_KEY 无法读取/],
  ['a file that isn’t there', { ALIPAY_PUBLIC_KEY: 'secret.pem' }, /ALIPAY_PUBLIC_KEY 无法读取/],
  ['the own public key', { ALIPAY_PUBLIC_KEY: own.publicKey }, /ALIPAY_PUBLIC_KEY 填的是商户自己/],
  ['a short API key', { WECHATPAY_API_V3_KEY: 'secret' }, /WECHATPAY_API_V3_KEY 应为32位/],
])('the server doesn’t start with %s, and says why without the value', (_what, wrong, why) => {
  // The later spread wins, so `wrong` replaces the good value of the same name.
  given({ ...alipay, ...wechat, ...wrong })
  const start = () => [connectAlipay(), connectWechatPay()]
  expect(start).toThrow(WrongSetting)
  expect(start).toThrow(why)
  // The pattern minds capitals: the name WECHAT_APP_SECRET may appear in a message, the value
  // "secret" may not.
  expect(start).not.toThrow(/secret/)
})

// `settingsOf` looks for missing names first and at the address after that, so a full set is given
// here to get as far as the address.
test.each(['', 'http://velvora.example'])('nor where its address is "%s"', (publicUrl) => {
  settings.publicUrl = publicUrl
  given(alipay)
  expect(connectAlipay).toThrow('PUBLIC_URL')
})

const folder = mkdtempSync(join(tmpdir(), 'velvora-keys-'))
afterAll(() => rmSync(folder, { recursive: true }))
/**
 * Writes the file and returns its path, which can then stand as the value of a setting.
 */
const file = (name: string, text: string) => {
  writeFileSync(join(folder, name), text)
  return join(folder, name)
}
/**
 * The key as bare base64, with no BEGIN line and no line breaks. The cast only picks one overload
 * of `export`; at run time `type` is passed as given.
 */
const bare = (key: KeyObject, type: 'pkcs8' | 'pkcs1' | 'spki') =>
  key.export({ format: 'der', type } as { format: 'der'; type: 'pkcs1' }).toString('base64')
const [ownKey, theirKey] = [createPrivateKey(own.privateKey), createPublicKey(theirs.publicKey)]

// In the one-line form each line break is written as a backslash and an n, two characters, as it
// can stand in an environment file.
test.each([
  ['as texts', own.privateKey, theirs.publicKey],
  [
    'each in one line',
    own.privateKey.replaceAll('\n', '\\n'),
    theirs.publicKey.replaceAll('\n', '\\n'),
  ],
  ['without BEGIN lines', bare(ownKey, 'pkcs8'), bare(theirKey, 'spki')],
  ['in the older form', bare(ownKey, 'pkcs1'), bare(theirKey, 'spki')],
  ['as files', file('own.pem', own.privateKey), file('theirs.txt', bare(theirKey, 'spki'))],
])('keys can be given %s', (_how, privateKey, publicKey) => {
  given({ OWN: privateKey, THEIRS: publicKey })
  const keys = readKeys('OWN', 'THEIRS')
  // Compares the keys themselves, so the form in which they were given makes no difference.
  expect([keys.own.equals(ownKey), keys.theirs.equals(theirKey)]).toEqual([true, true])
})

test('a key file that the server’s user may not read is told as that', () => {
  const closed = file('closed.pem', own.privateKey)
  chmodSync(closed, 0)
  given({ OWN: closed, THEIRS: theirs.publicKey })
  // Root may read everything.
  const isRoot = process.geteuid!() === 0
  // File modes don't hold root back, so the test reads as an unprivileged user for the moment.
  if (isRoot) process.seteuid!(65534)
  try {
    expect(() => readKeys('OWN', 'THEIRS')).toThrow(
      /OWN 所指的文件存在，但运行服务器的用户无权读取/,
    )
  } finally {
    // Must happen also when the expectation fails, or the rest of the run, with the removal of the
    // folder, goes on as the other user.
    if (isRoot) process.seteuid!(0)
  }
})

test('what goes wrong between services is told without addresses', async () => {
  const service = await playService(() => new Response('late'))
  service.manner.slow = 500
  // The limit of 0.05 seconds is 50 ms and passes long before the answer. The error has no code,
  // so its name, TimeoutError, is told.
  const late = ask('A service', `${service.address}/?secret=1`, {}, 0.05)
  await expect(late).rejects.toThrow(/^A service gave no answer: TimeoutError$/)
  await service.stop()
  const gone = ask('A service', `${service.address}/?secret=1`)
  // Here `fetch` wraps the system's error, and the code comes from its `cause`. Both ends of the
  // pattern are fixed, so an address after the code would fail the test.
  await expect(gone).rejects.toThrow(/^A service gave no answer: ECONNREFUSED$/)
  await expect(ask('A service', 'secret')).rejects.toThrow(/^A service gave no answer: \w+$/)
})
