/*
 * Drives the sending and checking of codes through a running test server, with a played carrier
 * that records messages in `played.texts`. The tests share that server, its clock and `played`.
 * They take the newest code from the end of the list, and move the clock instead of waiting for
 * pauses and limits to pass. What a test sets on `played.manner` or `played.demands` it sets back
 * before it ends, or the next test would meet it.
 */
import { sql } from 'drizzle-orm'
import { afterAll, expect, test, vi } from 'vitest'
import type { ApiResponse } from '@contract/reply'
import { ask, signedHeaders } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { playTextMessages } from '../../../tests/textMessages'

const played = await playTextMessages()
afterAll(() => played.stop())
// These must be in place before the server starts, and the server's own modules are imported
// dynamically below because static imports would run ahead of this line.
Object.assign(process.env, played.settings('aliyun'), {
  PUBLIC_URL: 'https://velvora.example',
  BEHIND_PROXY: '1',
})
const { origin, db, people, moveClock } = await testServer()
const { deskPassword } = await import('../../outside/desk/password')
const { startTrouble } = await import('../../startTrouble')
const { readRows } = await import('../../db/connection')
const { connectSms } = await import('../../providers/sms')

const minute = 60_000
const sendCode = (phone: string, type: string) =>
  ask(origin, 'POST', '/api/loginApi/sendCode', { phone, type })
const signIn = (phone: string, code: string) =>
  ask(origin, 'POST', '/api/loginApi/appLogin', { phone, code, loginType: 2 })

/** Somebody out in the net, as the proxy in front tells. */
async function askFrom(address: string, operation: string, fields: Record<string, string>) {
  const headers = { ...signedHeaders(), 'X-Forwarded-For': address }
  const how = { method: 'POST', headers, body: new URLSearchParams(fields) }
  const reply = await fetch(`${origin}/api/loginApi/${operation}`, how)
  return (await reply.json()) as ApiResponse<any>
}

async function deskPage(page = 'codes') {
  const body = new URLSearchParams({ password: deskPassword() })
  const headers = { Origin: 'https://velvora.example', 'Sec-Fetch-Site': 'same-origin' }
  // Following a redirect would give the headers of the page behind it, and the cookie is set on
  // this first answer.
  const how = { method: 'POST', body, headers, redirect: 'manual' } as const
  const entered = await fetch(`${origin}/desk/enter`, how)
  const Cookie = entered.headers.get('set-cookie')!.split(';')[0]!
  return (await fetch(`${origin}/desk/${page}`, { headers: { Cookie } })).text()
}

test('a code goes to the phone and nowhere else, one a minute and ten a day', async () => {
  const { anna } = await people({ anna: {} })
  expect((await sendCode(anna.phone, '3')).data).toEqual({ left: 9, leftThisHour: 4, pause: 60 })
  const { phone, code } = played.texts.at(-1)!
  expect(phone).toBe(anna.phone)
  const desk = await deskPage()
  expect(desk).toContain(anna.phone)
  expect(desk).not.toContain(code)
  expect((await signIn(phone, code)).data.userId).toBe(anna.id)

  // The carriers ask for the pause, whatever a code is for.
  const told = played.texts.length
  expect((await sendCode(phone, '4')).msg).toMatch(/^验证码已发送，请(59|60)秒后再试$/)
  expect(played.texts).toHaveLength(told)
  // Steps of twenty minutes keep the sendings of any hour below five, so only the daily limit is
  // met: ten codes lie within 180 minutes, and the eleventh request finds 10 - 10 - 1 = -1 left.
  for (let left = 8; left >= 0; left--) {
    await moveClock(20 * minute)
    expect((await sendCode(phone, '4')).data.left).toBe(left)
  }
  await moveClock(20 * minute)
  expect((await sendCode(phone, '4')).msg).toBe('今天获取验证码次数过多，请明天再试')
  expect(played.faults).toEqual([])
})

test('who asks too often within an hour is told when to ask again, before the carrier refuses', async () => {
  const { anna } = await people({ anna: {} })
  for (let left = 4; left >= 0; left--) {
    expect((await sendCode(anna.phone, '3')).data.leftThisHour).toBe(left)
    await moveClock(5 * minute)
  }
  // The five codes went out at minutes 0, 5, 10, 15 and 20, and it is now minute 25. The oldest
  // leaves the hour at minute 60, hence 60 - 25 = 35.
  expect((await sendCode(anna.phone, '3')).msg).toBe('获取过于频繁，请35分钟后再试')
  await moveClock(35 * minute)
  expect((await sendCode(anna.phone, '3')).code).toBe('0000000')
})

test('a stranger neither uses up the codes of a phone nor voids the one that its owner got', async () => {
  const { anna } = await people({ anna: {} })
  const { phone } = anna
  const from = async (address: string, operation: string, fields: Record<string, string>) =>
    (await askFrom(address, operation, { phone, ...fields })).msg
  const [stranger, owner] = ['198.51.100.1', '203.0.113.7']
  // Refusals are expected here and ignored. The share is counted by phone and address together, at
  // most six a day, so four of the phone's ten remain for other addresses.
  for (let n = 0; n < 12; n++) {
    await from(stranger, 'sendCode', { type: '3' })
    await moveClock(7 * minute)
  }
  expect(await from(owner, 'sendCode', { type: '3' })).toBe('操作成功')
  const { code } = played.texts.at(-1)!
  const enter = (address: string, typed: string) =>
    from(address, 'appLogin', { code: typed, loginType: '2' })
  const wrong = code === '000000' ? '000001' : '000000'
  // Five wrong codes use up this address's tries and the sixth is refused before it is compared,
  // so afterwards even the right code fails from here. The owner's address has a count of its own.
  for (let n = 0; n < 6; n++) await enter(stranger, wrong)
  expect(await enter(stranger, code)).toBe('验证码错误次数过多，请重新获取')
  expect(await enter(owner, code)).toBe('操作成功')

  // Many addresses together don't find one out.
  await moveClock(minute)
  expect(await from(owner, 'sendCode', { type: '3' })).toBe('操作成功')
  const next = played.texts.at(-1)!.code
  const other = next === '000000' ? '000001' : '000000'
  // Each address guesses once, far below its own limit of five, but together they bring the code's
  // `tries` to 30, which closes it for a fresh address too.
  for (let n = 0; n < 30; n++) await enter(`198.51.100.${n + 2}`, other)
  expect(await enter('198.51.100.99', next)).toBe('验证码错误次数过多，请重新获取')
})

test('a code that didn’t go out is told, and the one before it counts on', async () => {
  const { anna } = await people({ anna: {} })
  const { phone } = anna
  await sendCode(phone, '3')
  const { code } = played.texts.at(-1)!
  await moveClock(minute)
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  played.demands.refusal = 'isv.AMOUNT_NOT_ENOUGH'
  expect((await sendCode(phone, '3')).msg).toBe('短信发送失败，请稍后再试')
  played.demands.refusal = ''
  expect(await deskPage('connections')).toMatch(
    /最近一次请求被拒绝.*AMOUNT_NOT_ENOUGH；请为短信账户充值/s,
  )
  expect(log.mock.calls.join()).toContain('isv.AMOUNT_NOT_ENOUGH')
  expect(log.mock.calls.join()).not.toContain(phone)
  log.mockRestore()
  // The refused sending deleted its row, so the first code is the latest again, and at one minute
  // old it is well within its ten minutes.
  expect((await signIn(phone, code)).data.userId).toBe(anna.id)
  // Nothing was sent, so nobody has to wait.
  expect((await sendCode(phone, '3')).data.left).toBe(8)
  expect(await deskPage('connections')).not.toContain('最近一次请求被拒绝')
})

test('who hears nothing while the carrier is silent may ask again each minute, and the desk doesn’t say that it came', async () => {
  const { anna } = await people({ anna: {} })
  const askAgain = () => askFrom('203.0.113.50', 'sendCode', { phone: anna.phone, type: '3' })
  played.manner.lost = true
  // An unanswered code is marked doubtful: it still starts the pause, but is left out of the daily
  // count, so `left` stays 9. The stranger's try is taken back as well, or the share of three an
  // hour would end this loop early.
  for (let n = 0; n < 10; n++) {
    expect((await askAgain()).data).toMatchObject({ pause: 60, left: 9 })
    expect((await askAgain()).msg).toContain('秒后再试')
    await moveClock(minute)
  }
  played.manner.lost = false
  const rows = (await deskPage()).split('<tr>').filter((row) => row.includes(anna.phone))
  expect(rows).toHaveLength(10)
  expect(rows.join()).toContain('没有应答')
  expect(rows.join()).not.toContain('已发送到手机')
  // None of them went out.
  played.texts.splice(0)
  expect((await askAgain()).code).toBe('0000000')
})

test('no transaction waits for a message that is on its way', async () => {
  const { anna } = await people({ anna: {} })
  played.manner.slow = 2000
  const sending = anna.post('/api/loginApi/updateBindingPhoneOne', { phone: anna.phone })
  // The request is deliberately not awaited above, so that the database is looked at while the
  // carrier still holds back its answer. The list must already hold a text, here the one from the
  // test before.
  await vi.waitUntil(() => played.texts.at(-1)!.phone === anna.phone)
  const start = Date.now()
  // PostgreSQL shows a session that has a transaction open but runs no statement as "idle in
  // transaction".
  const waiting = await readRows(
    db,
    sql`select 1 from pg_stat_activity where datname = current_database() and state like 'idle in%'`,
  )
  expect(waiting).toEqual([])
  // On the embedded database everybody stands behind an open one.
  expect(Date.now() - start).toBeLessThan(1000)
  played.manner.slow = 0
  expect((await sending).code).toBe('0000000')
})

test('a mistake in the settings is told as it is at the start', () => {
  vi.stubEnv('SMS_SIGN', '')
  // Gives the connection or the text of the trouble, so settings that are accepted by mistake fail
  // the match too.
  const start = () => {
    try {
      return connectSms()
    } catch (error) {
      return startTrouble(error)
    }
  }
  expect(start()).toMatch(/^短信 \(SMS\)的设置不完整，缺少 SMS_SIGN。\n.+Add SMS_SIGN/)
  vi.unstubAllEnvs()
})
