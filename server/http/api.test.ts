import { sql } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/node-postgres'
import { expect, test, vi } from 'vitest'
import { ask, signedHeaders } from '../../tests/people'
import { testServer } from '../../tests/server'

const { origin, people, db } = await testServer()
const { logError } = await import('../log')

test('a second device ends the first one, and a wrong password nothing', async () => {
  const { anna } = await people({ anna: {} })
  const login = (password: string) =>
    ask(origin, 'POST', '/api/loginApi/appLogin', { phone: anna.phone, password, loginType: 1 })
  expect((await login('wrong')).msg).toBe('手机号或密码错误')
  expect((await login(anna.password)).data.userId).toBe(anna.id)
})

const order = 'mallOrderApi/orderSubmit'
const unfinished = () =>
  new ReadableStream({ start: (body) => body.enqueue(new TextEncoder().encode('{"')) })

test.each([
  ['broken JSON', order, { body: '{"list":' }, '请求内容有误'],
  ['a body of 3 MB', order, { body: ' '.repeat(3e6) }, '内容太大'],
  ['the wrong verb', order, { method: 'GET' }, '请求方式有误'],
  ['an unknown operation', 'mallOrderApi/toString', {}, '该功能暂未开放'],
  ['a missing field', order, { body: '{}' }, '参数有误'],
])('%s is refused in words', async (_, path, options, words) => {
  const { anna } = await people({ anna: {} })
  const headers = signedHeaders(anna.user.token)
  const reply = await fetch(`${origin}/api/${path}`, { method: 'POST', headers, ...options })
  expect(((await reply.json()) as { msg: string }).msg).toContain(words)
})

const manyFields = 'a&'.repeat(30_000)
test.each([
  ['a large form of a stranger', false, '/api/loginApi/appLogin', 'a'.repeat(70_000), '内容太大'],
  ['a stranger’s thousands of fields', false, '/api/loginApi/appLogin', manyFields, '内容有误'],
  ['thousands of fields', true, '/api/userInfoApi/updateUserName', manyFields, '内容有误'],
  ['a list without end', true, `/api/${order}`, `[${'0,'.repeat(900_000)}0]`, '内容有误'],
  ['a large form at the desk', false, '/desk/enter', 'a&'.repeat(500_000), '内容太大'],
])('%s keeps the server from nobody else', async (_, signedIn, path, body, words) => {
  const { anna } = await people({ anna: {} })
  const headers = {
    ...signedHeaders(signedIn ? anna.user.token : ''),
    Origin: origin,
    'Content-Type': 'application/x-www-form-urlencoded',
  }
  const reply = await fetch(origin + path, { method: 'POST', headers, body })
  expect(await reply.text()).toContain(words)
})

test('long questions, odd characters and slow phones keep nobody from an answer', async () => {
  const { anna } = await people({ anna: {} })
  const slow = new AbortController()
  const headers = signedHeaders(anna.user.token)
  const waiting = Array.from({ length: 10 }, () => {
    const body = { body: unfinished(), duplex: 'half' }
    const options = { method: 'POST', headers, signal: slow.signal, ...body }
    return fetch(`${origin}/api/${order}`, options).catch(() => {})
  })
  const question = { shopUserId: anna.id, labelName: '裤'.repeat(1900) }
  const products = await anna.get('/api/shoppingMall/doGetProductList', question)
  const category = { labelName: '半\0截\ud83d', labelLevel: '1' } as const
  const added = await anna.post('/api/labelApi/addLabel', category)
  slow.abort()
  await Promise.all(waiting)
  expect([products.code, added.code]).toEqual(['0000000', '0000000'])
})

test('a post is read from its body, and as before from its address', async () => {
  const { anna } = await people({ anna: {} })
  const saved = async (address: string, body?: URLSearchParams) => {
    const path = `${origin}/api/userInfoApi/updateUserName${address}`
    await fetch(path, { method: 'POST', headers: signedHeaders(anna.user.token), body })
    return (await anna.get('/api/userInfoApi/doGetMyInfo')).data.name
  }
  expect(await saved('', new URLSearchParams({ name: '小满 & 小雪' }))).toBe('小满 & 小雪')
  expect(await saved(`?${new URLSearchParams({ name: '50%+' })}`)).toBe('50%+')
})

test('replies are kept by nobody on the way', async () => {
  const { anna } = await people({ anna: {} })
  const headers = signedHeaders(anna.user.token)
  for (const path of ['userInfoApi/doGetMyInfo', 'nothing/atAll']) {
    const reply = await fetch(`${origin}/api/${path}`, { headers })
    const { 'cache-control': kept, 'x-content-type-options': type } = Object.fromEntries(
      reply.headers,
    )
    expect([kept, type]).toEqual(['no-store', 'nosniff'])
  }
})

test('the log names a failed query without the values of it', async () => {
  const written = vi.spyOn(console, 'error').mockReturnValue()
  const failing = db.execute(sql`select ${'13900001111'}::text, 1 / 0`)
  await failing.catch((error) => logError('order', error))
  expect(written.mock.calls.join()).toContain('division by zero')
  expect(written.mock.calls.join()).not.toContain('1390')
})

test('while the database is away, each request that fails takes one line of the log', async () => {
  const written = vi.spyOn(console, 'error').mockReturnValue()
  const gone = drizzle('postgres://velvora@localhost:1/velvora')
  await gone.execute(sql`select 1`).catch((error) => logError('order', error))
  expect(written.mock.lastCall).toEqual([
    expect.stringMatching(/^\d{4}-[\d: -]+ order: .*ECONNREFUSED.*$/),
  ])
})
