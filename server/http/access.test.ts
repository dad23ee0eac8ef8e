/*
 * Asks a running server for the operations of the contract and checks who is let in: nobody speaks
 * for another, old sessions end, rights hold for each kind of account, and a former employer's
 * customers stay hidden. `operations` is drawn from `families`, so a new operation is tested
 * without being named here. `said` sends one request and returns the raw answer; the first three
 * tests gather all wrong answers before they compare, so one run shows every gap.
 */
import { beforeAll, expect, test } from 'vitest'
import { me, mine } from '@contract/fields'
import { refusalOf, rights, type AccountCodes, type AccountKind } from '@contract/rules/account'
import { ask, signInAt, signedHeaders, type Person } from '../../tests/people'
import { testServer } from '../../tests/server'
import { payFromWallet } from '../../tests/trading'

const { origin, people, codeOf, moveClock } = await testServer()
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
  // Kept before the second sign-in, which ends it; the token of that sign-in then replaces it in
  // `caller`.
  replaced = caller.user.token
  const { phone, password } = caller
  const login = { phone, password, loginType: 1 }
  const { data } = await ask(origin, 'POST', '/api/loginApi/appLogin', login)
  caller.user.token = data.token
})

/**
 * Fields travel in the query whatever the verb; a JSON operation gets an empty object, so there is
 * a body to parse.
 */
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
      // Compared by identity: a field counts only if the contract uses the very `me` or `mine`
      // object.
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
  // Begins with every right and loses those an operation asks for, so the last check fails when a
  // right is no longer used or a new one isn't yet.
  const unasked = new Set(Object.keys(rights))
  for (const entry of operations) {
    // One right, a list or none all become a list: 'a' gives ['a'], nothing gives [].
    const any = [entry.operation.options.right ?? []].flat()
    if (!any.length) continue
    any.forEach((right) => unasked.delete(right))
    for (const kind of kinds) {
      const answer = await said(entry, known[kind]!.user.token)
      // Text here means the kind must be refused in just these words; nothing means it is let in,
      // and the empty request may then fail only over its fields or data.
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

test('whoever works for another company now reads nothing of the customers of the former one', async () => {
  const head = { products: 1, account: { sysLevel: '0' } }
  const {
    company,
    rival,
    clerk,
    顾客陆离: customer,
  } = await people({
    company: head,
    rival: head,
    clerk: { account: { shopType: '0' } },
    顾客陆离: { canSpend: 500 },
  })
  const hire = async (by: Person) => {
    // The same phone is hired twice, so the clock moves 61 seconds to part the two codes.
    await moveClock(61_000)
    await by.post('/api/loginApi/sendCode', { phone: clerk.phone, type: '4' })
    await by.post('/api/companyApi/addStaffUser', {
      staffName: '小雅',
      phone: clerk.phone,
      password: '',
      code: await codeOf(clerk.phone),
      commissionType: '1',
      proportion: '5',
      rebate: '',
      department: '销售部',
      dateEntry: '2027-01-01',
    })
  }
  await hire(company)
  const [product] = company.products
  const list = [{ skuId: product!.skus[0]!.id, num: 1 }]
  // `staffId` ties the order to the clerk, which is what lets them see the customer's name at
  // first.
  const wish = { productId: product!.id, staffId: clerk.id, list }
  const { orderId } = (await customer.postJson('/api/mallOrderApi/orderSubmit', wish)).data
  await payFromWallet(customer, orderId)
  const asked = await customer.post('/api/chatApi/doGetChatObject', { needContactId: company.id })

  const readings = operations.filter(
    ({ operation: { verb, options } }) => verb === 'get' || options.reads,
  )
  const ids = ['', company.id, clerk.id, orderId, asked.data.chatObjectId]
  /** The operations that tell the clerk of the customer. */
  const telling = async () => {
    const { user } = await signInAt(origin)(clerk)
    const found = new Set<string>()
    for (const entry of readings) {
      const names = Object.keys(entry.operation.fields).filter((name) => name !== 'userId')
      const [kinds, idLike] = [/^(type|queryType|state)$/, /id$/i]
      // Tries each kind with each id: an operation with both sorts of field is asked 2 * 5 = 10
      // times, one with neither once.
      for (const kind of names.some((name) => kinds.test(name)) ? ['1', '2'] : [''])
        for (const id of names.some((name) => idLike.test(name)) ? ids : ['']) {
          const valueOf = (name: string) => {
            if (kinds.test(name)) return kind
            return idLike.test(name) ? id : ''
          }
          const values = names.map((name) => [name, valueOf(name)])
          // Empty values are left out of the request, so the first of `ids` asks without an id.
          const fields = Object.fromEntries(values.filter(([, value]) => value))
          if ((await said(entry, user.token, fields)).includes('顾客陆离')) found.add(entry.path)
        }
    }
    return [...found]
  }
  // Shows that the search does find the name; without this the empty list at the end would prove
  // nothing.
  expect(await telling()).toContain('/api/shoppingMall/doGetSalesStatisticsList')
  await company.post('/api/companyApi/deleteStaffUser', { staffId: clerk.id })
  await hire(rival)
  expect(await telling()).toEqual([])
}, 60_000)
