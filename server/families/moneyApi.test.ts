/*
 * Takes withdrawals through a running test server: sets a payment password, binds a WeChat payee,
 * asks for money, moves the withdrawal to its end and compares the wallet with the records. Both
 * tests share the server, database and settings made at load, so each makes its own people and a
 * changed setting has to be put back. topUpWallet takes cents while the replies speak in yuan, so
 * 30000 shows as 300.
 */
import { expect, test } from 'vitest'
import { ask, type Person } from '../../tests/people'
import { testServer } from '../../tests/server'

const { origin, db, people, codeOf } = await testServer()
/**
 * Loaded only after testServer has run; a plain import would be evaluated before it.
 */
const { topUpWallet } = await import('../domain/wallet/wallet')
const { grantWechat } = await import('../domain/accounts/wechat')
const { moveWithdrawal } = await import('../domain/wallet/withdrawals')
const { settings } = await import('../settings')

const path = '/api/moneyApi/insertUserWithdraw'

/**
 * Goes the whole way to a payment password and returns the last reply unchecked, so a test can
 * expect a refusal or a success.
 */
async function setPassword(person: Person, payPassword: string) {
  const { phone } = person
  await person.post('/api/loginApi/sendCode', { phone, type: '2' })
  const code = await codeOf(phone)
  const set = () =>
    person.post('/api/shoppingMall/forgetPasswordSetPassword', { phone, password: payPassword })
  // Whoever resets the login password at this moment opens no way to the money.
  await ask(origin, 'POST', '/api/loginApi/forgetPasswordCheckCode', { phone, code })
  expect((await set()).msg).toContain('验证码')
  // The same code still serves: the login's check above accepted it without using it up. Once
  // accepted here, the very call that was refused goes through.
  await person.post('/api/shoppingMall/forgetPasswordCheckCode', { phone, code })
  return set()
}

const walletOf = async (person: Person) => {
  const { data } = await person.get('/api/moneyApi/jumpWithdrawal')
  return data!
}

test('a withdrawal is made once, paid out or given back, and the records agree', async () => {
  const { anna, other } = await people({ anna: {}, other: {} })
  await topUpWallet(db, anna.id, 30000)
  // The charge has to match the fee for the amount: 0.80 for 100, 1.60 for 200, and 0.10 for 10 or
  // 1.
  const asked = {
    openId: 'wx-anna',
    address: '2',
    withdrawApplyTotal: '100',
    withdrawCharge: '0.80',
    payPassword: '135790',
    requestId: 'first',
  } as const

  // The refusals come in the handler's order: payment password, payee, fee, and the balance last.
  // Each step below clears one and meets the next.
  expect((await anna.post(path, asked)).msg).toBe('请先设置支付密码')
  expect((await setPassword(anna, '12345')).msg).toContain('6位')
  expect((await setPassword(anna, '135790')).code).toBe('0000000')
  // Who heard nothing asks for the same again; for another one the code has been used up.
  const same = { phone: anna.phone, password: '135790' }
  const heard = await anna.post('/api/shoppingMall/forgetPasswordSetPassword', same)
  expect(heard.code).toBe('0000000')
  const again = { phone: anna.phone, password: '000000' }
  const refused = await anna.post('/api/shoppingMall/forgetPasswordSetPassword', again)
  expect(refused.msg).toContain('验证码')
  expect((await anna.post(path, asked)).msg).toBe('请先绑定微信')
  const identity = { openId: 'wx-anna', unionId: 'u' }
  const wxCode = await grantWechat(db, identity)
  const payee = { ...identity, wxCode, name: '安娜' }
  await anna.post('/api/moneyApi/wxBindingOpenId', payee)
  // Password and payee are right by now, so only the wrong charge is left to refuse.
  expect((await anna.post(path, { ...asked, withdrawCharge: '0' })).msg).toContain('服务费')

  // A name that a mistyped password bore is free for the right one.
  expect((await anna.post(path, { ...asked, payPassword: '000000' })).msg).toBe('支付密码错误')
  // Three at once with the same requestId have to come to one withdrawal. The wallet then falls
  // from 300 to 200, with no fee on top.
  const replies = await Promise.all([1, 2, 3].map(() => anna.post(path, asked)))
  const made = new Set(replies.map(({ data }) => data?.id))
  expect(made.size).toBe(1)
  // Whatever was taken away since, the money is on its way.
  await anna.post('/api/friendsApi/cancelFollowUser', { friendUserId: other.id })
  expect(made).toContain((await anna.post(path, asked)).data?.id)
  expect(await walletOf(anna)).toMatchObject({ walletBalance: '200', appWxName: '安娜' })

  const second = {
    ...asked,
    requestId: 'second',
    withdrawApplyTotal: '200',
    withdrawCharge: '1.60',
  }
  // Takes the 200 that is left, so even 1 more is too much for the third.
  const { data } = await anna.post(path, second)
  const third = { ...asked, requestId: 'third', withdrawApplyTotal: '1', withdrawCharge: '0.1' }
  expect((await anna.post(path, third)).msg).toBe('余额不足')

  await moveWithdrawal(db, data!.id, 'begin')
  await moveWithdrawal(db, data!.id, 'refuse')
  // A second refusal must throw, or the 200 would be given back twice.
  await expect(moveWithdrawal(db, data!.id, 'refuse')).rejects.toThrow()
  expect((await walletOf(anna)).walletBalance).toBe('200')
  const told = await anna.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
  expect(told.data.list[0]).toMatchObject({ title: '提现未通过' })
  const [first] = made
  await moveWithdrawal(db, first!, 'begin')
  await moveWithdrawal(db, first!, 'payOut')
  // What has been paid out can't be refused any more, which would give the 100 back as well.
  await expect(moveWithdrawal(db, first!, 'refuse')).rejects.toThrow()
  // It isn't in the wallet too.
  expect((await walletOf(anna)).walletBalance).toBe('200')

  const all = { limit: 10, offset: 1 }
  const list = await anna.get('/api/moneyApi/doGetWithdrawalRecord', { ...all, queryType: 2 })
  // Both withdrawals are listed, but the total counts the 100 paid out and not the 200 refused.
  expect(list.data).toMatchObject({ total: '100', list: [{ state: '3' }, { state: '4' }] })
  const came = await anna.get('/api/moneyApi/doGetBalanceRecordList', { ...all, type: 1 })
  // Money that came in, latest first: the 200 given back, then the 300 topped up.
  expect(came.data!.list.map(({ price }) => price)).toEqual(['200', '300'])
  const id = came.data!.list[0]!.id
  // Somebody else's record reads as null, without an error.
  expect((await other.get('/api/moneyApi/doGetBalanceRecordDetail', { id })).data).toBeNull()

  // The one that was refused may be asked for anew.
  expect((await anna.post(path, second)).data?.id).not.toBe(data!.id)
  // The same requestId made a new withdrawal after the refusal, and it took the 200 that had been
  // given back.
  expect((await walletOf(anna)).walletBalance).toBe('0')
})

test('where nobody can prove who they are at WeChat, balances can be had out all the same', async () => {
  // This balance is in yuan, unlike topUpWallet's cents: 10 is just what is withdrawn below.
  const { anna } = await people({ anna: { balance: 10, payPassword: true } })
  const asked = {
    openId: '',
    address: '2',
    withdrawApplyTotal: '10',
    withdrawCharge: '0.10',
    payPassword: '123456',
  } as const
  // The empty openId matches the empty payee, yet it is refused as long as WeChat is there.
  expect((await anna.post(path, asked)).msg).toBe('请先绑定微信')
  settings.standIns.wechat = false
  expect((await anna.post(path, asked)).code).toBe('0000000')
  // Put back before the last check, since the settings object is shared by whatever runs
  // afterwards.
  settings.standIns.wechat = true
  expect((await walletOf(anna)).walletBalance).toBe('0')
})
