import { beforeAll, expect, test } from 'vitest'
import { me, mine } from '@contract/fields'
import { refusalOf, rights, type AccountCodes, type AccountKind } from '@contract/rules/account'
import { ask, signedHeaders, type Person } from '../../tests/people'
import { testServer } from '../../tests/server'

const { origin, people } = await testServer()
const { families } = await import('../families')

const operations = Object.entries(families).flatMap(([name, parts]) =>
  parts.flatMap(({ family }) =>
    Object.entries(family).map(([key, operation]) => ({ path: `/api/${name}/${key}`, operation })),
  ),
)

let caller: Person
let other: Person
let replaced = ''
beforeAll(async () => {
  ;({ caller, other } = await people({ caller: {}, other: {} }))
  replaced = caller.user.token
  const { phone, password } = caller
  const login = { phone, password, loginType: 1 }
  const { data } = await ask(origin, 'POST', '/api/loginApi/appLogin', login)
  caller.user.token = data.token
})

async function said({ path, operation }: (typeof operations)[0], token: string, fields = {}) {
  const method = operation.verb === 'get' ? 'GET' : 'POST'
  const address = `${origin}${path}?${new URLSearchParams(fields)}`
  const body = operation.verb === 'postJson' ? '{}' : undefined
  return (await fetch(address, { method, body, headers: signedHeaders(token) })).text()
}

test('no operation lets anybody speak for somebody else', async () => {
  const wrong: string[] = []
  for (const entry of operations)
    for (const [name, field] of Object.entries(entry.operation.fields)) {
      if (field !== me && field !== mine) continue
      const answer = await said(entry, caller.user.token, { [name]: other.id })
      if (!answer.includes('您没有权限进行此操作')) wrong.push(`${entry.path} ${name}: ${answer}`)
    }
  expect(wrong).toEqual([])
})

test('every operation that is not open asks for a sign-in that holds', async () => {
  const wrong: string[] = []
  for (const entry of operations) {
    if (entry.operation.options.open) continue
    const [without, old] = [await said(entry, ''), await said(entry, replaced)]
    if (!without.includes('登录已过期') || !old.includes('已在另一台设备登录'))
      wrong.push(`${entry.path}: ${without} ${old}`)
  }
  expect(wrong).toEqual([])
})

/** Who is gone asks nothing. */
const codes: Record<Exclude<AccountKind, 'gone'>, Partial<AccountCodes>> = {
  buyer: { shopType: '0' },
  seller: {},
  partner: { shopType: '2' },
  expert: { shopType: '2', isExpert: true },
  head: { sysLevel: '0' },
  store: { sysLevel: '1.1' },
  staff: { sysLevel: '88' },
}

test('who has no right to an operation is told so, each kind in its own words', async () => {
  const kinds = Object.keys(codes) as (keyof typeof codes)[]
  const known = await people(
    Object.fromEntries(kinds.map((kind) => [kind, { account: codes[kind] }])),
  )
  const wrong: string[] = []
  const unasked = new Set(Object.keys(rights))
  for (const entry of operations) {
    const any = [entry.operation.options.right ?? []].flat()
    if (!any.length) continue
    any.forEach((right) => unasked.delete(right))
    for (const kind of kinds) {
      const answer = await said(entry, known[kind]!.user.token)
      const words = refusalOf(kind, ...any)
      // With a right to it, one learns what else is missing.
      if (
        words
          ? !answer.includes(words)
          : !/请|操作成功|没有数据|不存在/.test(answer) || answer.includes('权限')
      )
        wrong.push(`${entry.path} as ${kind}: ${answer}`)
    }
  }
  expect(wrong).toEqual([])
  // One only says where somebody finds the wallet, the other is asked of whoever is to be hired.
  expect([...unasked]).toEqual(['ownMoney', 'work'])
})
