/*
 * Checks how addresses are reduced to lines and how the server limits what one line may do: ask
 * for codes, try passwords, draw pictures. Requests pretend to come from elsewhere through
 * X-Forwarded-For, and the server's clock is moved by an hour to see limits end. What one line has
 * used up stays with it, so each test that asks the server has addresses of its own.
 */
import { expect, test } from 'vitest'
import { signedHeaders } from '../../tests/people'
import { testServer } from '../../tests/server'

// Has to stand before the server starts, as the tests rely on it to read X-Forwarded-For.
process.env.BEHIND_PROXY = '1'
const { origin, people, moveClock } = await testServer()
const { isFromOutside, networkOf } = await import('./address')

// IPv6 keeps its first four groups, so two hosts of one /64 are one line; a mapped IPv4 address
// loses its prefix, and what can't be read gives no line.
test.each([
  ['::ffff:203.0.113.7', '203.0.113.7', true],
  ['2001:db8:1:2:aaaa::1', '2001:db8:1:2::', true],
  ['2001:DB8:1:2::ffff', '2001:db8:1:2::', true],
  ['::1', '0:0:0:0::', false],
  ['fe80::1%eth0', 'fe80:0:0:0::', false],
  ['192.168.1.20', '192.168.1.20', false],
  ['anything', '', false],
])('%s is the line %s, from outside: %s', (address, line, outside) => {
  expect([networkOf(address), isFromOutside(networkOf(address))]).toEqual([line, outside])
})

async function askFrom(address: string, operation: string, fields: Record<string, string>) {
  // The address under test comes last; the entry before it is the same every time and must not be
  // the one counted.
  const headers = { ...signedHeaders(), 'X-Forwarded-For': `10.0.0.1, ${address}` }
  const body = new URLSearchParams(fields)
  const reply = await fetch(`${origin}/api/loginApi/${operation}`, {
    method: 'POST',
    headers,
    body,
  })
  return ((await reply.json()) as { msg: string }).msg
}
/** How often each answer came. */
async function countAnswers(asked: Promise<string>[]) {
  const counts: Record<string, number> = {}
  for (const msg of await Promise.all(asked)) counts[msg] = (counts[msg] ?? 0) + 1
  return counts
}
const phoneOf = (n: number) => `1380000${String(n).padStart(4, '0')}`

test('one address learns little of who is registered, and sends few codes; a neighbour isn’t held up', async () => {
  // All 60 share one /64 but each asks for another phone, so only the limit of the line can stop
  // them.
  const ask = (n: number) => askFrom('2001:db8::' + n, 'sendCode', { phone: phoneOf(n), type: '1' })
  const answers = await countAnswers(Array.from({ length: 60 }, (_, n) => ask(n)))
  expect(answers).toEqual({ 操作成功: 40, '操作过于频繁，请稍后再试': 20 })
  expect(await askFrom('2001:db9::1', 'sendCode', { phone: phoneOf(99), type: '1' })).toBe(
    '操作成功',
  )
})

test('one password at many phones, or many at one, stops; the owner at home comes in', async () => {
  const { anna } = await people({ anna: {} })
  const login = (from: string, phone: string, password: string) =>
    askFrom(from, 'appLogin', { phone, password, loginType: '1' })
  const home = '203.0.113.7'
  expect(await login(home, anna.phone, anna.password)).toBe('操作成功')

  const sprayed = Array.from({ length: 60 }, (_, n) => login('198.51.100.1', phoneOf(n), 'geheim1'))
  expect(await countAnswers(sprayed)).toMatchObject({ 手机号或密码错误: 40 })
  // Each wrong try comes from another address, .2 to .62, so it is the phone that fills up, not a
  // line; `home` signed in earlier and stays welcome.
  for (let n = 0; n < 61; n++) await login(`198.51.100.${n + 2}`, anna.phone, 'geheim1')
  const right = (from: string) => login(from, anna.phone, anna.password)
  expect(await right('198.51.100.99')).toContain('尝试次数过多')
  expect(await right(home)).toBe('操作成功')
  await moveClock(3600_000)
  expect(await right('198.51.100.1')).toBe('操作成功')
}, 60_000)

test('an address has many pictures drawn in an hour; who is signed in there isn’t held up by it', async () => {
  const { anna } = await people({ anna: {} })
  const greeted = await fetch(`${origin}/api/userInfoApi/doGetMyInfo`, {
    headers: signedHeaders(anna.user.token),
  })
  const own = greeted.headers.get('set-cookie')!.split(';')[0]!
  expect(own).not.toContain(anna.user.token)
  const draw = async (Cookie = '') => {
    const headers = { 'X-Forwarded-For': '203.0.113.9', Cookie }
    const reply = await fetch(`${origin}/api/shareApi/downQRCODE?str=hello`, { headers })
    await reply.arrayBuffer()
    return reply.status
  }
  const drawn: number[] = []
  // Few at once, so that none is refused for want of a place.
  const visitor = async () => {
    // Four visitors of 151 make 604 requests, so exactly four must be refused.
    for (let n = 0; n < 151; n++) drawn.push(await draw())
  }
  await Promise.all([visitor(), visitor(), visitor(), visitor()])
  expect(drawn.filter((status) => status === 200)).toHaveLength(600)
  expect(await draw()).toBe(503)
  expect(await draw(own)).toBe(200)
  await anna.post('/api/loginApi/logOut', {})
  expect(await draw(own)).toBe(503)
  await moveClock(3600_000)
  expect(await draw()).toBe(200)
})
