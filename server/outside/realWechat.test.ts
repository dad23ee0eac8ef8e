/*
 * Signs people in through a played WeChat and checks which account they reach, from a phone and
 * from a computer. `browser` walks the redirects as a visitor would, `call` uses the login
 * interface with the ids gained that way, and `bind` ties them to a phone number. The tests share
 * one server, one database and one played person, so each uses phone numbers of its own, and the
 * person is reset before each test.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { ask } from '../../tests/people'
import { testServer } from '../../tests/server'
import { playWechat } from '../../tests/wechat'

const publicUrl = 'https://velvora.example'
const played = await playWechat(publicUrl)
afterAll(() => played.stop())
const proof = { WECHAT_PROOF: 'MP_verify_a1.txt:a1' }
// The environment has to be complete before `testServer` starts. The played WeChat is told the
// server's address afterwards, as it isn't known earlier.
Object.assign(process.env, played.settings, proof, { PUBLIC_URL: publicUrl })
const { origin, db, codeOf, moveClock } = await testServer()
played.reach(origin)
const { wechatIdentity } = await import('../db/schema')

const fresh = { ...played.person }
// Writes the saved values back into the same object, so that `played` keeps its reference to it.
// Without this a changed union id would leak into the next test.
beforeEach(() => void Object.assign(played.person, fresh))

const browsers = { phone: 'MicroMessenger/8.0.54', computer: 'Mozilla/5.0 (Windows NT 10.0)' }

/** A browser that keeps cookies and follows where it is led. */
function browser(kind: keyof typeof browsers) {
  const cookies = new Map<string, string>()
  async function go(address: string, method = 'GET'): Promise<Response> {
    const headers = {
      'User-Agent': browsers[kind],
      Cookie: [...cookies].map((pair) => pair.join('=')).join('; '),
    }
    // Redirects are not followed by themselves, because each reply's cookies and location are
    // needed. A full address overrides `origin`, so the same function visits our server and the
    // played WeChat.
    const reply = await fetch(new URL(address, origin), { method, headers, redirect: 'manual' })
    for (const line of reply.headers.getSetCookie()) {
      const [name = '', value = ''] = line.split(';')[0]!.split('=')
      cookies.set(name, value)
    }
    return reply
  }
  return {
    go,
    /** Answers the place to which it comes back, and who our server says is there. */
    async signIn(to = '/pages/login/login') {
      // Our server sends the browser to WeChat, WeChat sends it back with a code, and the return
      // address sets where it lands. The identity is then fetched by a separate POST, which relies
      // on the cookies collected on the way.
      const entered = await go(`/outside/wechat/enter?${new URLSearchParams({ to })}`)
      const asked = await go(entered.headers.get('location')!)
      const back = await go(asked.headers.get('location')!)
      const reply = await go('/outside/wechat/identity', 'POST')
      return {
        place: back.headers.get('location'),
        returned: asked.headers.get('location')!,
        status: reply.status,
        who: reply.ok && reply.status === 200 ? await reply.json() : undefined,
      }
    },
  }
}
const call = (operation: string, fields: object) =>
  ask(origin, 'POST', `/api/loginApi/${operation}`, fields)
/**
 * The identity's `unionid` and `code` are called `unionId` and `wxCode` by the login calls.
 */
const idsOf = ({ openId, unionid: unionId, code: wxCode }: any) => ({ openId, unionId, wxCode })
async function bind(who: any, phone: string) {
  // Codes come with a pause.
  await moveClock(60_000)
  await call('sendCode', { phone, type: '5' })
  const fields = { ...idsOf(who), phone, code: await codeOf(phone), name: who.nickName, head: '' }
  return call('wxBindingPhone', fields)
}

test('one person is one account, in WeChat and on a computer', async () => {
  const { place, who } = await browser('phone').signIn('/pages/login/login?phone=1')
  expect(place).toBe('/pages/login/login?phone=1')
  expect(who).toMatchObject({ nickName: '安娜', avatarUrl: expect.stringMatching(/^https:/) })
  // An empty user id means that WeChat knows the person but no account is bound yet.
  expect((await call('wxLogin', idsOf(who))).data.userId).toBe('')
  const bound = await bind(who, '13700000001')
  expect(bound.data.name).toBe('安娜')

  const again = await browser('computer').signIn()
  expect(again.who.openId).not.toBe(who.openId)
  const { data } = await call('wxLogin', idsOf(again.who))
  expect(data.userId).toBe(bound.data.userId)
  // Both apps can reach them.
  const known = await db.select().from(wechatIdentity).where(eq(wechatIdentity.userId, data.userId))
  // Sorted on both sides, since the query promises no order.
  expect(known.map(({ openId }) => openId).sort()).toEqual([who.openId, again.who.openId].sort())
  expect(played.faults).toEqual([])
})

test('while the apps share no ids, the phone says who it is; later they do', async () => {
  // In this state the computer's sign-in can't be matched to the phone's, so binding the same
  // number has to join them.
  Object.assign(played.person, { unionId: 'union-ben', isBound: false })
  const [phone, computer] = [browser('phone'), browser('computer')]
  const first = await bind((await phone.signIn()).who, '13700000002')
  const there = (await computer.signIn()).who
  expect((await call('wxLogin', idsOf(there))).data.userId).toBe('')
  expect((await bind(there, '13700000002')).data.userId).toBe(first.data.userId)

  played.person.isBound = true
  for (const { signIn } of [phone, computer]) {
    const { data } = await call('wxLogin', idsOf((await signIn()).who))
    expect(data.userId).toBe(first.data.userId)
  }
  // Somebody else's WeChat gets neither the account nor its phone.
  played.person.unionId = 'union-cora'
  // The number belongs to an account with another union id by now, so even a correct code for it
  // is refused.
  expect((await bind((await phone.signIn()).who, '13700000002')).msg).toBe(
    '该手机号已绑定其他微信，请直接用手机号登录',
  )
})

test('a WeChat that has an account takes no second one', async () => {
  played.person.unionId = 'union-dora'
  const { signIn } = browser('phone')
  await bind((await signIn()).who, '13700000003')
  const second = await bind((await signIn()).who, '13700000004')
  expect(second.msg).toBe('该微信已绑定其他手机号')
})

test('nobody comes in by a link, a used code, or as a page without anybody', async () => {
  const anna = browser('phone')
  const { returned } = await anna.signIn()
  // Anna's own way back, opened by somebody who never asked.
  const ben = browser('phone')
  // Ben's browser has none of the cookies that Anna's got at the start, so her return address
  // gives him nothing.
  expect((await ben.go(returned)).headers.get('location')).toBe('/')
  expect((await ben.go('/outside/wechat/identity', 'POST')).status).toBe(204)
  // It counts once, and so does what it gave.
  expect((await anna.go(returned)).headers.get('location')).toBe('/')
  played.person.isSnapshot = true
  expect((await anna.signIn()).status).toBe(403)
  played.person.isSnapshot = false

  const { who } = await anna.signIn()
  // Eleven minutes are longer than the identity may be used for a login.
  await moveClock(11 * 60_000)
  expect((await call('wxLogin', idsOf(who))).msg).toBe('微信授权已失效，请重新登录')
})

// Browsers read a backslash like a slash, and "/.//" shortens to "//", so both could lead to
// another host although they begin with a single slash. The last case keeps its query and loses
// the fragment.
test.each([
  ['https://elsewhere.example/pages/x', '/'],
  ['//elsewhere.example', '/'],
  ['/\\elsewhere.example', '/'],
  ['/.//elsewhere.example', '/'],
  ['/pages/login/login?a=1#x', '/pages/login/login?a=1'],
])('the way back from %s leads to %s', async (to, place) => {
  expect((await browser('computer').signIn(to)).place).toBe(place)
})

test('WeChat finds its proof that the address is ours', async () => {
  // The name and the content are the two halves of WECHAT_PROOF, split at the colon.
  const reply = await fetch(`${origin}/MP_verify_a1.txt`)
  expect([reply.status, await reply.text()]).toEqual([200, 'a1'])
})

test('WeChat’s secret stands in no log', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  played.manner.lost = true
  const { go } = browser('phone')
  const entered = await go('/outside/wechat/enter')
  // The state has to be the one this browser was given; otherwise the return would be turned away
  // before WeChat is asked at all.
  const state = new URL(entered.headers.get('location')!).searchParams.get('state')!
  await go(`/outside/wechat/return?code=secretcode&state=${state}`)
  played.manner.lost = false
  expect((await go('/outside/wechat/identity', 'POST')).status).toBe(403)
  expect(log.mock.calls.join()).toContain('WeChat gave no answer')
  // The pattern also matches the code "secretcode", so neither it nor a text with "secret" in it
  // may be logged.
  expect(log.mock.calls.join()).not.toMatch(/secret/)
  log.mockRestore()
})
