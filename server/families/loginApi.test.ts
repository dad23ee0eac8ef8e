/*
 * Plays through registration, codes, passwords, the change of phone, WeChat sign-in, sessions and
 * the removal of accounts, mostly with plain requests like those of a client. Codes are read back
 * with codeOf, and deadlines are reached by moving the clock instead of waiting. All tests share
 * one server and its database, so each makes its own people and draws unused phone numbers. Many
 * send several requests at once or repeat one, because lost answers and races are what the rules
 * here must withstand.
 */
import { once } from 'node:events'
import { eq } from 'drizzle-orm'
import { WebSocket } from 'ws'
import { describe, expect, test, vi } from 'vitest'
import { ask } from '../../tests/people'
import { testServer } from '../../tests/server'
import { ordered, payFromWallet, receive, ship } from '../../tests/trading'
import { workingDaysAfter } from '../workingDays'

const { db, origin, people, codeOf, moveClock } = await testServer()
/**
 * Loaded only once testServer has resolved; a static import would be evaluated before it.
 */
const { now } = await import('../clock')
const { account } = await import('../db/schema')
const minutes = 60_000
const hours = 60 * minutes

const call = (operation: string, fields: object, token = '') =>
  ask(origin, 'POST', `/api/loginApi/${operation}`, fields, { token })
const info = (token: string) => ask(origin, 'GET', '/api/userInfoApi/doGetMyInfo', {}, { token })
/**
 * Raised before use, so the first number is 13800000001 and none is given out twice in this file.
 */
let phones = 13800000000
const newPhone = () => String(++phones)

/**
 * Expects the sending to succeed, so a refused code fails here and not in a later step that uses
 * it.
 */
async function newCode(phone: string, type: string) {
  expect(await call('sendCode', { phone, type })).toMatchObject({ code: '0000000' })
  return codeOf(phone)
}
/**
 * Differs from the right code and always has six digits: '000123' gives '000124', and '999999'
 * wraps round to '000000'.
 */
const wrong = (right: string) => String((Number(right) + 1) % 1_000_000).padStart(6, '0')

describe('registration', () => {
  test('a code makes one account, also when two requests bring it at once', async () => {
    const phone = newPhone()
    const fields = { phone, code: await newCode(phone, '1'), password: 'geheim77' }
    // Checking a code doesn't use it up, nor does a refused password: the same code serves the
    // check, the short password and the registration after them.
    expect(await call('registerCheckCode', fields)).toMatchObject({ code: '0000000' })
    const short = await call('registerAccount', { ...fields, password: 'geheim7' })
    expect(short.msg).toBe('密码至少8位')
    // Both requests bring the same code, and only one may make the account. The messages are
    // sorted because either request can win.
    const replies = await Promise.all([1, 2].map(() => call('registerAccount', fields)))
    expect(replies.map((reply) => reply.msg).sort()).toEqual([
      '操作成功',
      '验证码已失效，请重新获取',
    ])
    // Only the request that made the account has data in its reply.
    const made = replies.find((reply) => reply.data)!.data
    expect(made).toMatchObject({ shopType: '1', sysLevel: '99', isCompany: '0' })
    expect((await info(made.token)).data.phone).toBe(phone)
    expect(await call('sendCode', { phone, type: '1' })).toMatchObject({
      msg: '该手机号已注册，请直接登录',
    })
  })

  test('who registers again, because the answer was lost, is signed in; nobody else is', async () => {
    const phone = newPhone()
    const fields = { phone, code: await newCode(phone, '1'), password: 'geheim77' }
    const first = await call('registerAccount', fields)
    // Exactly the same fields again count as the same request: the answer is the same account with
    // a token that works, not a second account.
    const again = await call('registerAccount', fields)
    expect(again.data).toMatchObject({ userId: first.data.userId })
    expect((await info(again.data.token)).data.phone).toBe(phone)
    // Each variant spoils one field and keeps the other right, so code and password must both
    // match before a repeated registration signs anybody in.
    for (const other of [{ code: wrong(fields.code) }, { password: 'geheim78' }])
      expect(await call('registerAccount', { ...fields, ...other })).toMatchObject({
        msg: '该手机号已注册，请直接登录',
      })
  })
})

describe('codes', () => {
  test('five wrong tries are all, even all at once; then the right one is refused too', async () => {
    const { anna } = await people({ anna: {} })
    const right = await newCode(anna.phone, '2')
    // Eight wrong tries go out together and exactly five may hear that the code was wrong. A
    // counter that is read first and written later would let more of them through.
    const tries = Array.from({ length: 8 }, () =>
      call('forgetPasswordCheckCode', { phone: anna.phone, code: wrong(right) }),
    )
    const said = (await Promise.all(tries)).map((reply) => reply.msg)
    expect(said.filter((msg) => msg === '验证码错误，请重新输入')).toHaveLength(5)
    // Once the tries are used up, even the right code is refused, so a lucky guess comes too late.
    const late = await call('forgetPasswordCheckCode', { phone: anna.phone, code: right })
    expect(late.msg).toBe('验证码错误次数过多，请重新获取')
  })

  test('one code serves one phone, one purpose, ten minutes; the next comes after a pause', async () => {
    const { anna, bert } = await people({ anna: {}, bert: {} })
    const sent = await newCode(anna.phone, '3')
    // The seconds in the answer depend on how much time has passed, so the pattern leaves them
    // open.
    expect((await call('sendCode', { phone: anna.phone, type: '3' })).msg).toMatch(
      /^验证码已发送，请\d+秒后再试$/,
    )
    const signIn = (phone: string) => call('appLogin', { phone, code: sent, loginType: 2 })
    // Anna's code is worth nothing with Bert's phone, and below, a code sent for signing in
    // doesn't serve to set a password.
    expect((await signIn(bert.phone)).msg).toBe('验证码已失效，请重新获取')
    expect(
      (await call('forgetPasswordSetPassword', { phone: anna.phone, code: sent, password: 'x' }))
        .msg,
    ).toBe('验证码已失效，请重新获取')
    // Eleven minutes are past the ten that a code lasts, and past the pause too, so the next code
    // can be sent at once.
    await moveClock(11 * minutes)
    expect((await signIn(anna.phone)).msg).toBe('验证码已失效，请重新获取')
    const fresh = await newCode(anna.phone, '3')
    const ok = await call('appLogin', { phone: anna.phone, code: fresh, loginType: 2 })
    expect(ok.data.userId).toBe(anna.id)
    // The sign-in just before used the code up, although it is still young enough.
    expect((await call('appLogin', { phone: anna.phone, code: fresh, loginType: 2 })).msg).toBe(
      '验证码已失效，请重新获取',
    )
  })
})

describe('passwords', () => {
  test('a reset ends the old password and every session', async () => {
    const { anna } = await people({ anna: {} })
    const { phone } = anna
    const sent = await newCode(phone, '2')
    // The check leaves the code usable for setting the password afterwards.
    expect((await call('forgetPasswordCheckCode', { phone, code: sent })).data.phone).toBe(phone)
    const set = (password: string) =>
      call('forgetPasswordSetPassword', { phone, code: sent, password })
    // Who heard nothing asks for the same again; another password needs another code.
    for (const _ of [1, 2]) expect((await set('neu12345')).code).toBe('0000000')
    expect((await set('neu54321')).msg).toContain('验证码')
    // This token is from before the reset and was never signed out; the new password alone has
    // ended it.
    expect((await info(anna.user.token)).code).toBe('0000005')
    const login = (password: string) => call('appLogin', { phone, password, loginType: 1 })
    expect((await login(anna.password)).msg).toBe('手机号或密码错误')
    expect((await login('neu12345')).data.userId).toBe(anna.id)
  })

  test('guessing stops after a few tries, and a new password opens the way again', async () => {
    const { anna } = await people({ anna: {} })
    const { phone } = anna
    const login = (password: string) => call('appLogin', { phone, password, loginType: 1 })
    for (let n = 0; n < 8; n++) await login(`wrong${n}`)
    // The right password is refused as well, so the block holds for the phone whatever is typed.
    expect((await login(anna.password)).msg).toBe('尝试次数过多，请15分钟后再试')
    const sent = await newCode(phone, '2')
    await call('forgetPasswordSetPassword', { phone, code: sent, password: 'neu12345' })
    // The clock hasn't moved, so it is the reset that lifts the block and not the end of the 15
    // minutes.
    expect((await login('neu12345')).code).toBe('0000000')
  })
})

test('the phone changes only after codes to the old and the new one', async () => {
  const { anna, bert } = await people({ anna: {}, bert: {} })
  const next = newPhone()
  const as = (operation: string, fields: object) => call(operation, fields, anna.user.token)
  // The first step accepts only the number that the account has now.
  expect((await as('updateBindingPhoneOne', { phone: bert.phone })).msg).toBe(
    '请使用当前登录手机号',
  )
  for (const [taken, words] of [
    [anna, '新手机号与当前手机号相同'],
    [bert, '该手机号已被其他账号使用'],
  ] as const)
    expect((await as('updateBindingPhoneThree', { phone: taken.phone })).msg).toBe(words)

  // The new phone gets its code although the old one hasn't been confirmed yet; it is the fourth
  // step that refuses for this reason. After the second step the same code goes through, so the
  // early refusal doesn't spend it.
  await as('updateBindingPhoneThree', { phone: next })
  const change = async () =>
    (await as('updateBindingPhoneFour', { phone: next, code: await codeOf(next) })).msg
  expect(await change()).toBe('验证码已失效，请重新获取')

  await as('updateBindingPhoneOne', { phone: anna.phone })
  const old = await codeOf(anna.phone)
  expect((await as('updateBindingPhoneTwo', { phone: anna.phone, code: old })).code).toBe('0000000')
  expect(await change()).toBe('操作成功')
  // Asked again, because the answer was lost.
  expect(await change()).toBe('操作成功')
  const login = (phone: string) =>
    call('appLogin', { phone, password: anna.password, loginType: 1 })
  // The old number no longer leads to the account, while the password has stayed the same.
  expect((await login(anna.phone)).msg).toBe('手机号或密码错误')
  expect((await login(next)).data.userId).toBe(anna.id)
})

test('WeChat ids count only with the code that WeChat gave, and bind to one phone', async () => {
  // This route of the test server plays the part of WeChat and gives out ids together with a code.
  const reply = await fetch(`${origin}/outside/wechat/identity`, {
    method: 'POST',
    body: JSON.stringify({ nickName: '小雨' }),
  })
  const { openId, unionid: unionId, code: wxCode } = (await reply.json()) as Record<string, string>
  const wechat = { openId, unionId, wxCode }
  // The ids are genuine and only the code is made up, so knowing somebody's ids isn't enough to
  // sign in.
  expect((await call('wxLogin', { ...wechat, wxCode: 'invented' })).msg).toBe(
    '微信授权已失效，请重新登录',
  )
  // An identity without an account is no error: the reply has an empty userId, and the code stays
  // good for the binding that follows. After the binding the same code is refused.
  expect((await call('wxLogin', wechat)).data.userId).toBe('')
  const phone = newPhone()
  const binding = { ...wechat, phone, code: await newCode(phone, '5'), name: '小雨', head: '' }
  const bound = await call('wxBindingPhone', binding)
  expect(bound.data).toMatchObject({ shopType: '0', name: '小雨' })
  // Neither seller nor partner was ticked: the shop opens all the same.
  await call('updateAccountType', { accountType: 2, shopType: '' }, bound.data.token)
  const login = { phone, code: await newCode(phone, '3'), loginType: 2 }
  const signedIn = await call('appLogin', login)
  expect(signedIn.data.shopType).toBe('1')
  expect((await call('wxLogin', wechat)).msg).toBe('微信授权已失效，请重新登录')
})

test('a sign-in elsewhere ends the connection of the older device, also of one that was away, and no other', async () => {
  const { anna } = await people({ anna: {} })
  // The token travels as the second subprotocol, after 'velvora'. The collecting listener is
  // attached before the wait for the first message, so heard already holds that message when
  // listen returns.
  const listen = async (token: string) => {
    const address = `${origin.replace('http', 'ws')}/websocket/sk${anna.id}`
    const socket = new WebSocket(address, ['velvora', token])
    const heard: string[] = []
    socket.on('message', (text) => heard.push(String(text)))
    await once(socket, 'message')
    return { socket, heard }
  }
  const old = await listen(anna.user.token)
  // Listened for before the new sign-in; attached later, it could miss the event and wait for
  // ever.
  const closed = once(old.socket, 'close')
  const login = { phone: anna.phone, password: anna.password, loginType: 1 }
  const { token } = (await call('appLogin', login)).data
  const present = await listen(token)
  await closed
  const ended = JSON.stringify({ jsonType: 'sessionEnded' })
  expect(old.heard).toContain(ended)
  // The device that was away connects with its old token and hears that its session has ended, and
  // nothing else.
  expect((await listen(anna.user.token)).heard).toEqual([ended])
  expect(present.socket.readyState).toBe(WebSocket.OPEN)
  present.socket.close()
})

describe('leaving', () => {
  test('signing out never deletes; a deletion holds after two working days', async () => {
    const { anna, bert } = await people({ anna: { products: 1 }, bert: {} })
    const login = ({ phone, password }: typeof anna) =>
      call('appLogin', { phone, password, loginType: 1 })
    // Bert only signs out: his token ends, but he can still sign in when Anna's account is gone.
    await call('logOut', {}, bert.user.token)
    expect((await info(bert.user.token)).code).toBe('0000005')

    // Without a session there is no account to remove, so the request is refused.
    expect((await call('logOut', { removeAccount: true })).msg).toBe(
      '登录已过期，请重新登录后再注销',
    )
    expect((await call('logOut', { removeAccount: true }, anna.user.token)).code).toBe('0000000')
    // Until the removal is due, signing in is refused with a notice that it was requested.
    expect((await login(anna)).msg).toContain('该账号已申请注销')
    // Six days hold two working days whatever the weekday of the run; the cases at the end of the
    // file need four at most. After that the phone is unknown and free to register again.
    await moveClock(6 * 24 * hours)
    expect((await login(anna)).msg).toBe('手机号或密码错误')
    expect((await login(bert)).data.userId).toBe(bert.id)
    expect((await call('sendCode', { phone: anna.phone, type: '1' })).code).toBe('0000000')
  })

  test('who signed out or was closed by the company stays out, also when the clock is set back', async () => {
    const { anna, company } = await people({ anna: {}, company: { account: { sysLevel: '0' } } })
    const { clerk } = await people({
      clerk: { account: { sysLevel: '88', companyId: company.id } },
    })
    // The real function is kept, bound to its object, so the mock can add to it without calling
    // itself.
    const uptime = performance.now.bind(performance)
    const clock = vi.spyOn(performance, 'now')
    /** A sign-in that was read is believed for a few seconds, unless something changed meanwhile. */
    const later = async (seconds: number) => {
      // Moves only the monotonic clock; the wall clock is moved separately by moveClock.
      clock.mockImplementation(() => uptime() + seconds * 1000)
      const replies = await Promise.all([anna, clerk].map(({ user }) => info(user.token)))
      return replies.map(({ code }) => code)
    }
    expect(await later(6)).toEqual(['0000000', '0000000'])
    // With the wall clock an hour back, the sign-out and the closing happen at earlier times than
    // the sign-ins they end, so comparing times would let both people stay in.
    await moveClock(-hours)
    await call('logOut', {}, anna.user.token)
    await company.post('/api/companyApi/updateStaffUserState', { staffId: clerk.id, state: '2' })
    // The offset is the same six seconds as before, so this checks that a change counts at once
    // and not only after the remembered sign-in has expired. The twelve seconds below make it
    // expire too.
    expect(await later(6)).toEqual(['0000005', '0000005'])
    await moveClock(6000)
    expect(await later(12)).toEqual(['0000005', '0000005'])
    // The three moves add up to zero: an hour back, six seconds forward, then the hour less those
    // six seconds.
    await moveClock(hours - 6000)
    clock.mockRestore()
  })

  test('nobody leaves with open orders, with money or with people who depend on them', async () => {
    const rich = { canSpend: 500 }
    const { seller, buyer, saver, partner, supplier, head } = await people({
      seller: { products: 1 },
      buyer: rich,
      saver: { balance: 1 },
      supplier: {},
      partner: { partnerOf: ['supplier'], goodsMoney: 10 },
      head: { account: { sysLevel: '0' } },
    })
    // Made in a second step because the clerk's account needs the id of the head.
    await people({ staff: { account: { sysLevel: '88', companyId: head.id } } })
    const leave = async ({ user }: typeof seller) =>
      (await call('logOut', { removeAccount: true }, user.token)).msg
    const [good] = seller.products
    const list = [{ skuId: good!.skus[0]!.id, num: 1 }]
    const order = () =>
      buyer.postJson('/api/mallOrderApi/orderSubmit', { productId: good!.id, list })
    const cancel = ({ data }: Awaited<ReturnType<typeof order>>) =>
      buyer.post('/api/mallOrderApi/cancelOrder', { orderId: data.orderId, reason: '不想要了' })
    // One open order, not even paid, holds both its seller and its buyer.
    const first = await order()
    // Everybody has one reason to be held. The supplier has no money set, yet the partner's
    // goodsMoney of 10 ties both sides.
    for (const [person, why] of [
      [seller, '未完成的订单'],
      [buyer, '未完成的订单'],
      [saver, '钱包里还有余额'],
      [partner, '货款或储值未结清'],
      [supplier, '货款或储值未结清'],
      [head, '员工或下级店铺'],
    ] as const)
      expect(await leave(person)).toContain(why)

    await cancel(first)
    // The refusal has left the shop open; its owner's going closes it.
    expect((await cancel(await order())).code).toBe('0000000')
    // With both orders cancelled the seller may go, and the product is off sale at once, not only
    // when the removal is due.
    expect(await leave(seller)).toBe('操作成功')
    expect((await order()).msg).toBe('商品已下架')
  })

  test('an account stays until an order is done that was on its way when it was given up', async () => {
    const { seller, buyer } = await people({
      seller: { products: 1 },
      buyer: { canSpend: 159 },
    })
    const orderId = await ordered(buyer, seller)
    await payFromWallet(buyer, orderId)
    // As a payment that arrives in the moment of leaving does.
    await db.update(account).set({ removalTime: now() }).where(eq(account.id, buyer.id))
    // Reads the row itself: a removed account keeps its row, and its phone then contains 'erased'.
    const phone = async () => {
      const [row] = await db.select().from(account).where(eq(account.id, buyer.id))
      return row!.phone
    }
    // The removal is long due by now, but the paid order holds it back. Shipping doesn't finish
    // the order either; only after the buyer has received it does the next move of the clock find
    // the phone erased.
    await moveClock(6 * 24 * hours)
    expect(await phone()).toBe(buyer.phone)
    await ship(seller, orderId)
    await moveClock(1000)
    expect(await phone()).toBe(buyer.phone)
    await receive(buyer, orderId)
    await moveClock(1000)
    expect(await phone()).toContain('erased')
  })

  // Monday leads to Wednesday, Thursday over the weekend to Monday, and Friday late to Tuesday, at
  // the same time of day. The last case pins the time zone: Saturday 07:00 at +08:00 is still
  // Friday in UTC, and counting in UTC would end on March 10 instead of March 9.
  test.each([
    ['2027-03-01T10:00:00+08:00', '2027-03-03T10:00:00+08:00'],
    ['2027-03-04T10:00:00+08:00', '2027-03-08T10:00:00+08:00'],
    ['2027-03-05T23:30:00+08:00', '2027-03-09T23:30:00+08:00'],
    ['2027-03-06T07:00:00+08:00', '2027-03-09T07:00:00+08:00'],
  ])('two working days after %s', (asked, due) => {
    expect(workingDaysAfter(new Date(asked), 2)).toEqual(new Date(due))
  })
})
