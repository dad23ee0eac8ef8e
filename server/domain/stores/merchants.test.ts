/*
 * Follows one seller's certification from incomplete forms to a refusal at the operator desk, a
 * second try and the approval. The steps share one account and one row, so their order is part of
 * the test. The seller acts through the API, the first decision is made at the desk, and the last
 * ones call the function directly.
 */
import { expect, test } from 'vitest'
import { operatorAt } from '../../../tests/desk'
import { testServer } from '../../../tests/server'

const { people, db, codeOf, origin } = await testServer()
/**
 * Loaded after testServer has finished; an import at the top of the file would run these modules
 * before it.
 */
const { deskPassword } = await import('../../outside/desk/password')
const { decideOnMerchant } = await import('./merchants')
const { upload } = await import('../../db/schema')

const papers = {
  ...({
    type: '2',
    accountType: '1',
    bankCarUserName: '林夕',
    bankCarNumber: '6222',
  } as const),
  businessLicense: '/papers/a.jpg',
  cardFront: '/papers/b.jpg',
  cardBack: '/papers/c.jpg',
}

test('a merchant is looked at once it has handed everything in, and may try again', async () => {
  const { seller } = await people({ seller: {} })
  const { phone } = seller
  // The same three addresses as in papers, entered as uploads of this seller, so that the form
  // refers to files the database knows.
  const files = ['a', 'b', 'c'].map((name) => `/papers/${name}.jpg`)
  const sent = { userId: seller.id, bytes: 1, secret: 'secret', time: new Date() }
  await db.insert(upload).values(files.map((address) => ({ ...sent, address })))
  // '0' means that nothing is under way, '1' that the papers are being looked at, '2' that they
  // were granted. A refusal leads back to '0'.
  const state = async () =>
    (await seller.get('/api/userInfoApi/doGetMyInfo')).data.onlineCollectionState
  // changed is spread last, so a test can blank out even the code that was just looked up.
  async function handIn(changed = {}) {
    const code = await codeOf(phone)
    const path = '/api/userInfoApi/openOnlineCollection'
    return (await seller.post(path, { ...papers, phone, code, ...changed })).msg
  }
  await seller.post('/api/loginApi/sendCode', { phone, type: '4' })
  // These three fail before the code is used, which is why the one code sent above still works for
  // the complete form further down.
  expect(await handIn({ cardBack: '' })).toBe('请上传身份证国徽面')
  expect(await handIn({ type: '3' })).toBe('请输入开户名称')
  expect(await handIn({ code: '' })).toBe('请上输入手机验证码')
  expect(await state()).toBe('0')
  expect(await handIn()).toBe('操作成功')
  expect(await state()).toBe('1')
  expect(await handIn()).toBe('您的商户认证正在审核中')

  // While the papers are being looked at no refusal stands, so the reason is empty and there is no
  // form to mend.
  const refused = async () => (await seller.get('/api/userInfoApi/doGetRefusedCollection')).data
  expect(await refused()).toEqual({ reason: '', form: null })
  const desk = await operatorAt(origin, deskPassword())
  expect(await desk.show('merchants')).toContain('拒绝原因')
  await desk.act('merchants/refuse', { id: seller.id, reason: '身份证照片不清晰' })
  expect(await state()).toBe('0')
  const { reason, form } = await refused()
  expect(reason).toBe('身份证照片不清晰')
  expect(form).toMatchObject({
    bankCarNumber: '6222',
    cardBack: expect.stringContaining('/papers/c'),
  })
  const { moveClock } = await import('../../clock')
  moveClock(60_000)
  await seller.post('/api/loginApi/sendCode', { phone, type: '4' })
  // The same papers again, with the addresses that they were shown at.
  expect(await handIn(form!)).toBe('操作成功')
  await decideOnMerchant(db, seller.id, 'granted')
  expect(await state()).toBe('2')
  // The decision is already made, so no step is left to take, and a refusal cannot overturn it.
  await expect(decideOnMerchant(db, seller.id, 'refused')).rejects.toThrow('已审核')
  const { data } = await seller.get('/api/userInfoApi/doGetOnlineCollectionDetail')
  expect(data.data).toMatchObject({ type: '2', bankCarUserName: '林夕', accountName: '' })
})
