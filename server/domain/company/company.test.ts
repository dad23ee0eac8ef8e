import { and, eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import type { TransactionClient } from '@contract/families/shoppingMall/visitors'
import type { StaffForm } from '@contract/rules/company'
import { faultsInBooks } from '../../../tests/books'
import { ask, type Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  billed,
  buy,
  closeOrder,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'

const { origin, db, people, codeOf, moveClock } = await testServer()
const { leavings } = await import('../accounts/leaving')
const { changeAccount } = await import('../accounts/accounts')
const { countUp } = await import('../figures')
const { notice } = await import('../../db/schema')
const { balanceOf, topUpWallet } = await import('../wallet/wallet')
const { correctStaffIncome } = await import('./oldStaffSales')

afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const head = { products: 1, account: { sysLevel: '0' } }
const rich = { canSpend: 5000 }

type Level = [name: string, discount: string]
const setLevels = (company: Person, type: '1' | '2', levels: Level[]) =>
  company.postJson('/api/companyApi/updateCompanyLevelConfig', {
    type,
    lists: levels.map(([name, discount]) => ({ name, discount, type, levelCode: '' })),
  })
const levelsOf = async (person: Person, type: '1' | '2', delNull = '') => {
  const { data } = await person.get('/api/companyApi/doGetCompanyConfig', { type, delNull })
  return data.list.map(({ levelCode, name, num }) => [levelCode, name, num].join(' ').trim())
}

test('a customer who is let in at a level pays its price, until the level is gone', async () => {
  const { company, guest, other } = await people({ company: head, guest: rich, other: rich })
  const apply = () =>
    guest.post('/api/companyApi/applyToViewThePurchasePrice', {
      companyId: company.id,
      phone: '13800000001',
      name: '小满',
      address: '杭州',
      message: '我想拿货,有实体店!',
    })
  const listed = async (state: '1' | '2' | '3') =>
    (await company.get('/api/companyApi/doGetPurchasePriceApply', { state })).data.list
  const decide = (id: string, state: '2' | '3', levelCode = '') =>
    company.post('/api/companyApi/processingApplications', { id, state, levelCode })
  const pays = async (who: Person) => {
    const orderId = await ordered(who, company)
    const { data } = await who.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', {
      orderId,
    })
    await closeOrder(company, orderId)
    return data.orderPrice
  }

  await setLevels(company, '2', [
    ['老客户', '6'],
    ['', ''],
    ['批发', '5'],
  ])
  expect(await levelsOf(company, '2')).toEqual(['2.1 老客户', '2.3 批发'])
  expect(await levelsOf(company, '2', '0')).toHaveLength(3)
  await apply()
  const { id } = (await listed('1'))[0]!
  expect(await pays(guest)).toBe('159')
  expect((await decide(id, '2', '2.2')).msg).toBe('该级别已不存在，请重新选择')
  expect((await decide(id, '2', '2.1')).code).toBe('0000000')
  expect((await decide(id, '2', '2.1')).msg).toBe('该申请已通过')
  const heard = await guest.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
  expect(heard.data.list).toMatchObject([
    { message: expect.stringContaining('已通过您的客户申请') },
  ])
  expect(await listed('2')).toMatchObject([{ id, levelCode: '2.1' }])
  expect(await Promise.all([guest, other].map(pays))).toEqual(['119', '159'])
  await decide(id, '2', '2.3')
  expect(await pays(guest)).toBe('100')
  await decide(id, '2', '2.1')

  await setLevels(company, '2', [
    ['', ''],
    ['', ''],
    ['批发', '5'],
  ])
  expect(await pays(guest)).toBe('159')
  await decide(id, '3')
  await decide(id, '2', '2.3')
  expect(await pays(guest)).toBe('100')
  expect(
    (
      await other.post('/api/companyApi/processingApplications', {
        id,
        state: '3',
        levelCode: '',
      })
    ).msg,
  ).toBe('您没有权限进行此操作')
})

const clerk: StaffForm = {
  staffName: '小雅',
  phone: '13900000011',
  password: 'yunshang-77',
  code: '',
  proportion: '5',
  rebate: '',
  department: '销售部',
  dateEntry: '2027-01-01',
  commissionType: '1',
}
const signIn = (password: string) =>
  ask(origin, 'POST', '/api/loginApi/appLogin', { phone: clerk.phone, password, loginType: 1 })

test('staff sell for a commission; who is closed is out at the next tap', async () => {
  const { company, rival, buyer } = await people({ company: head, rival: head, buyer: rich })
  const add = (form: Partial<StaffForm> = {}, by = company) =>
    by.post('/api/companyApi/addStaffUser', { ...clerk, ...form })
  expect((await add({ phone: buyer.phone })).msg).toContain('已注册')
  // The first answer may have been lost.
  for (const _ of [1, 2]) expect((await add()).msg).toBe('操作成功')
  for (const other of [{ proportion: '6' }, { password: 'yunshang-78' }])
    expect((await add(other)).msg).toBe('该手机号已是您的员工')
  const list = async () => {
    const wish = { state: '1', salesType1: '3', salesType2: '0' } as const
    return (await company.get('/api/companyApi/doGetStaffUserList2', wish)).data.list
  }
  const staffId = (await list())[0]!.id
  const { token } = (await signIn(clerk.password)).data
  const reads = () => ask(origin, 'GET', '/api/shopDataApi/doGetVisitor', {}, { token })
  expect((await reads()).code).not.toBe('0000005')

  const [{ id: productId, skus }] = company.products as [(typeof company.products)[0]]
  const wanted = { productId, staffId, list: [{ skuId: skus[0]!.id, num: 2 }] }
  const orders: string[] = []
  for (let n = 0; n < 2; n++) {
    const { data } = await buyer.postJson('/api/mallOrderApi/orderSubmit', wanted)
    orders.push(data.orderId)
    const price = { orderId: data.orderId, goodsPrice: '', freight: '100' }
    await company.post('/api/mallOrderApi/modifyOrderAmount', price)
    await payFromWallet(buyer, data.orderId)
  }
  await ship(company, orders[0]!)
  await receive(buyer, orders[0]!)
  await closeOrder(company, orders[1]!)
  expect(await list()).toMatchObject([{ salesNum: 2, salesCount: '418', commission: '15.9' }])
  const own = async (path: string) => (await ask(origin, 'GET', path, {}, { token })).data
  expect(await own('/api/shoppingMall/doGetSalesStatisticsHome')).toMatchObject({
    allProfit: '15.9',
    allSalesVolume: '418',
  })
  expect(await own('/api/shoppingMall/doGetUserInfoByBuy')).toMatchObject({ incomeAll: '15.9' })
  const lines = await company.get('/api/companyApi/doGetStaffOrderList', { staffId })
  expect(lines.data.list).toMatchObject([
    { orderStatus: 7, commissionStr: '0' },
    { orderStatus: 5, commissionStr: '15.9', proNum: 2, commissionTypeStr: '5%' },
  ])
  expect((await rival.get('/api/companyApi/doGetStaffOrderList', { staffId })).msg).toBe(
    '该员工已离开公司',
  )

  const change = (state: '1' | '2') =>
    company.post('/api/companyApi/updateStaffUserState', { staffId, state })
  await change('2')
  expect((await reads()).code).toBe('0000005')
  expect((await signIn(clerk.password)).msg).toBe('您的员工账号已关闭，请联系公司')
  await change('1')
  expect((await signIn(clerk.password)).code).toBe('0000000')
  await topUpWallet(db, staffId, 8800)
  expect((await change('2')).msg).toContain('自己的钱，不能关闭')

  await company.post('/api/companyApi/deleteStaffUser', { staffId })
  expect(await list()).toEqual([])
  expect((await signIn(clerk.password)).msg).toBe('手机号或密码错误')

  // Taken on again, they are told how they get in: the account is theirs, and has no password.
  const codeFor = async (type: '3' | '4') => {
    await company.post('/api/loginApi/sendCode', { phone: clerk.phone, type })
    return codeOf(clerk.phone)
  }
  const again = { password: 'yunshang-79', code: await codeFor('4') }
  for (const _ of [1, 2]) expect((await add(again)).data).toEqual({ byCode: true })
  expect((await signIn(again.password)).msg).toBe('手机号或密码错误')
  const proof = { phone: clerk.phone, code: await codeFor('3'), loginType: '2' }
  const back = await ask(origin, 'POST', '/api/loginApi/appLogin', proof)
  expect(back.data).toMatchObject({ userId: staffId, companyId: company.id })
  expect(await balanceOf(db, staffId)).toBe(8800)
})

test('the owner of a number decides who hires it, and keeps password and money', async () => {
  const { company, rival, seller, buyer } = await people({
    company: head,
    rival: head,
    seller: { products: 1 },
    buyer: { ...rich, account: { shopType: '0' } },
  })
  const { phone } = buyer
  const add = (by: Person, form: Partial<StaffForm> = {}) =>
    by.post('/api/companyApi/addStaffUser', { ...clerk, phone, ...form })
  const enter = (fields: object) =>
    ask(origin, 'POST', '/api/loginApi/appLogin', { phone, loginType: '1', ...fields })
  const staffId = buyer.id
  const own = { password: buyer.password }

  expect((await add(company, { phone: seller.phone, code: '123456' })).msg).toContain('开通店铺')
  expect((await add(company)).msg).toBe('该手机号已注册，请输入对方收到的验证码')
  await company.post('/api/loginApi/sendCode', { phone, type: '4' })
  const code = await codeOf(phone)
  expect((await add(company, { code: code === '000000' ? '1' : '000000' })).msg).toContain('错误')
  expect((await add(company, { code, password: 'yunshang-78' })).msg).toBe('操作成功')
  expect((await enter({ password: 'yunshang-78' })).msg).toBe('手机号或密码错误')
  const hired = await enter(own)
  expect(hired.data).toMatchObject({ userId: staffId, sysLevel: '88', name: buyer.user.name })
  expect((await add(rival, { code })).msg).toContain('开通店铺')

  const close = { staffId, state: '2' } as const
  expect((await company.post('/api/companyApi/updateStaffUserState', close)).msg).toContain(
    '不能关闭',
  )

  // Whoever leaves is a buyer again, with the same password; another company may ask them too.
  await company.post('/api/companyApi/deleteStaffUser', { staffId })
  const left = await enter(own)
  expect(left.data).toMatchObject({ userId: staffId, sysLevel: '99', shopType: '0' })
  expect(await balanceOf(db, staffId)).toBe(500_000)
  expect((await add(rival, { code })).msg).toBe('验证码已失效，请重新获取')
})

test('whoever adds a phone gets nothing that is meant for it; who proves it by a code gets all', async () => {
  const { company, seller } = await people({ company: head, seller: { posts: 1, products: 1 } })
  const { phone, password } = { ...clerk, phone: '13900000013' }
  const { orderId } = await billed(seller, phone)
  const period = { startTime: '2020-01-01 00:00:00', endTime: '2040-01-01 00:00:00' }
  const coupon = { coupAmount: 10, minCondition: 0, num: 5, ...period }
  await seller.postJson('/api/couponApi/createPushCouponTemplate', { list: [coupon] })
  const template = (await seller.get('/api/couponApi/jumpCouponManage', { type: '1' })).data
    .list[0]!
  const sending = { id: template.id, target: '1', phone, num: 1 } as const
  const { pushId } = (await seller.post('/api/couponApi/pushCoupon', sending)).data

  await company.post('/api/companyApi/addStaffUser', { ...clerk, phone })
  const enter = (proof: object) =>
    ask(origin, 'POST', '/api/loginApi/appLogin', { phone, loginType: '1', ...proof })
  const found = async (token: string) => {
    const bought = await ask(origin, 'GET', '/api/orderApi/doGetMyPurchaseOrderList', {}, { token })
    const taken = await ask(
      origin,
      'POST',
      '/api/couponApi/takeOfferedCoupon',
      { pushId },
      { token },
    )
    return [bought.data.list.map((order: { orderId: string }) => order.orderId).join(), taken.msg]
  }
  const typed = await enter({ password })
  expect(await found(typed.data.token)).toEqual(['', '请退出后用短信验证码登录，再领取'])

  await company.post('/api/loginApi/sendCode', { phone, type: '3' })
  const owner = await enter({ loginType: '2', code: await codeOf(phone) })
  expect(await found(owner.data.token)).toEqual([orderId, '操作成功'])
  expect((await enter({ password })).msg).toBe('手机号或密码错误')
})

test('whoever has a phone isn’t shut out by a company that made an account for it and closed it', async () => {
  const { company } = await people({ company: head })
  const phone = '13900000014'
  await company.post('/api/companyApi/addStaffUser', { ...clerk, phone })
  const typed = { phone, password: clerk.password, loginType: '1' }
  const { token } = (await ask(origin, 'POST', '/api/loginApi/appLogin', typed)).data
  const givesUp = { removeAccount: true }
  const refused = await ask(origin, 'POST', '/api/loginApi/logOut', givesUp, { token })
  expect(refused.msg).toBe('请退出后用短信验证码登录，再注销账号')
  const listed = { state: '1', salesType1: '0', salesType2: '0' } as const
  const { data } = await company.get('/api/companyApi/doGetStaffUserList2', listed)
  const staffId = data.list[0]!.id
  await company.post('/api/companyApi/updateStaffUserState', { staffId, state: '2' })
  await company.post('/api/loginApi/sendCode', { phone, type: '3' })
  const proof = { phone, code: await codeOf(phone), loginType: '2' }
  const owner = await ask(origin, 'POST', '/api/loginApi/appLogin', proof)
  expect(owner.data).toMatchObject({ userId: staffId, companyId: '', sysLevel: '99' })
})

test('a company keeps what was sold through those who left, and nothing that they sell since', async () => {
  const { company, buyer } = await people({ company: head, buyer: rich })
  await company.post('/api/companyApi/addStaffUser', { ...clerk, phone: '13900000012' })
  const wish = { state: '1', salesType1: '0', salesType2: '0' } as const
  const { data } = await company.get('/api/companyApi/doGetStaffUserList2', wish)
  const staffId = data.list[0]!.id
  const [{ id: productId, skus }] = company.products as [(typeof company.products)[0]]
  const order = async () => {
    const wanted = { productId, staffId, list: [{ skuId: skus[0]!.id, num: 2 }] }
    return (await buyer.postJson('/api/mallOrderApi/orderSubmit', wanted)).data.orderId
  }
  const totals = async () => {
    const statistics = (await company.get('/api/companyApi/doGetStaffStatistics')).data
    const { staffNum, salesNum, salesCount, daySalesNum, daySalesCount, commission } = statistics
    return [staffNum, salesNum, salesCount, daySalesNum, daySalesCount, commission].join()
  }
  const [paid, open] = [await order(), await order()]
  await payFromWallet(buyer, paid)
  expect(await totals()).toBe('1,2,318,2,318,15.9')

  await company.post('/api/companyApi/deleteStaffUser', { staffId })
  await countUp(db, [{ shopId: staffId, turnover: 9900, soldPieces: 1 }])
  expect(await totals()).toBe('0,2,318,2,318,15.9')
  await payFromWallet(buyer, open)
  expect(await totals()).toBe('0,4,636,4,636,31.8')
  await closeOrder(company, paid)
  const former = await company.get('/api/companyApi/doGetStaffUserList2', { ...wish, state: '3' })
  const earned = { staffName: clerk.staffName, phone: '', commission: '15.9' }
  expect(former.data.list).toMatchObject([earned])
  const sold = await company.get('/api/companyApi/doGetStatisticsByStaffId', { staffId })
  expect(sold.data).toMatchObject({ allSalesCount: '318', allCommission: '15.9' })
  const lines = await company.get('/api/companyApi/doGetStaffOrderList', { staffId })
  expect(lines.data.list).toHaveLength(2)
  await leavings.get('staff')!.erase!(db, staffId)
  expect(await totals()).toBe('0,2,318,2,318,15.9')
})

test('who has changed company begins at nothing there, and takes no customers along', async () => {
  const { company, rival, seller, buyer, friend } = await people({
    company: head,
    rival: head,
    seller: { products: 1 },
    buyer: rich,
    friend: rich,
  })
  const { id: staffId, phone } = seller
  await payFromWallet(friend, await ordered(friend, seller))
  await changeAccount(db, staffId, { shopType: '0' })
  const hire = async (by: Person) => {
    await by.post('/api/loginApi/sendCode', { phone, type: '4' })
    const code = await codeOf(phone)
    await by.post('/api/companyApi/addStaffUser', { ...clerk, phone, password: '', code })
  }
  const sell = async (by: Person) => {
    const [{ id: productId, skus }] = by.products as [(typeof by.products)[0]]
    const wanted = { productId, staffId, list: [{ skuId: skus[0]!.id, num: 1 }] }
    const { data } = await buyer.postJson('/api/mallOrderApi/orderSubmit', wanted)
    await payFromWallet(buyer, data.orderId)
  }
  const heard = () =>
    db
      .select()
      .from(notice)
      .where(and(eq(notice.userId, staffId), eq(notice.kind, 'order')))
  /** What the one who sells has earned, and the buyers: how many, the number and the sum of their orders. */
  const own = async () => {
    const proof = { phone, password: seller.password, loginType: '1' }
    const { token } = (await ask(origin, 'POST', '/api/loginApi/appLogin', proof)).data
    const reads = async (path: string, wish = {}) =>
      (await ask(origin, 'GET', path, wish, { token })).data
    const { incomeAll } = await reads('/api/shoppingMall/doGetUserInfoByBuy')
    const { num, list } = await reads('/api/shoppingMall/doGetTransactionClientList', {
      queryType: 0,
    })
    const sales = await reads('/api/shoppingMall/doGetSalesStatisticsList', {
      type: '1',
      queryType: '1',
    })
    expect(sales.list).toHaveLength(num)
    return [
      incomeAll,
      num,
      ...list.map((row: TransactionClient) => `${row.allOrderNum} ${row.allPrice}`),
    ].join()
  }
  const seenBy = async (by: Person, state: '1' | '3' = '1') => {
    const orders = await by.get('/api/companyApi/doGetStaffOrderList', { staffId })
    const sums = await by.get('/api/companyApi/doGetStatisticsByStaffId', { staffId })
    const wish = { state, salesType1: '0', salesType2: '0' } as const
    const { list } = (await by.get('/api/companyApi/doGetStaffUserList2', wish)).data
    return [orders.data.list.length, sums.data.allSalesCount, list[0]!.commission].join()
  }
  await hire(company)
  await sell(company)
  expect(await seenBy(company)).toBe('1,159,7.95')
  // Those of the company, while working there.
  expect(await own()).toBe('166.95,1,1 159')
  expect(await heard()).toHaveLength(2)
  await company.post('/api/companyApi/deleteStaffUser', { staffId })
  expect(await own()).toBe('166.95,1,1 159')
  expect(await heard()).toMatchObject([{ message: 'seller的商品1' }])
  await moveClock(61_000)
  await hire(rival)
  expect(await seenBy(rival)).toBe('0,0,0')
  expect(await own()).toBe('166.95,0')
  await sell(rival)
  expect(await own()).toBe('174.9,1,1 159')
  // An older version counted the company's income.
  await countUp(db, [{ shopId: staffId, income: 15900 }])
  for (const _ of [1, 2]) await correctStaffIncome(db)
  expect(await own()).toBe('174.9,1,1 159')
  expect(await seenBy(rival)).toBe('1,159,7.95')
  // The first one knows them as before, whoever employs them now.
  expect(await seenBy(company, '3')).toBe('1,159,7.95')
})

test('a shop comes below a company by its owner’s code or an invitation, and leaves as it came', async () => {
  const { company, store, invited, leaving, partner, supplier } = await people({
    company: head,
    store: rich,
    invited: rich,
    leaving: {},
    supplier: { products: 1 },
    partner: {
      partnerOf: ['supplier'],
      account: { shopType: '2' },
    },
  })
  expect(supplier.products).toHaveLength(1)
  const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: company.id } } })
  await setLevels(company, '1', [
    ['一级', '5'],
    ['二级', '5.5'],
  ])
  const add = (phone: string, code = '') =>
    company.post('/api/companyApi/addSubordinateUser', { phone, code, level: '1.1' })
  expect((await add('13900000099')).data).toMatchObject({ state: true })
  expect((await add(store.phone)).msg).toBe('请输入验证码')
  await company.post('/api/loginApi/sendCode', { phone: store.phone, type: '4' })
  const code = await codeOf(store.phone)
  expect((await add(store.phone, code === '000000' ? '1' : '000000')).msg).toContain('验证码错误')
  expect((await add(store.phone, code)).data).toMatchObject({ state: false, levelStr: '一级' })

  const invitation = await staff.post('/api/companyApi/createInvitation', { sysLevel: '1.2' })
  const accept = (who: Person) =>
    who.post('/api/companyApi/acceptInvitation', { code: invitation.data.code })
  expect((await accept(partner)).msg).toBe('合伙人不能成为下级店铺')
  // The first answer may have been lost.
  for (const _ of [1, 2]) expect((await accept(invited)).code).toBe('0000000')
  expect((await accept(leaving)).code).toBe('0000000')
  // It is no store from then on, and not only once it is erased.
  const { token } = leaving.user
  await leaving.post('/api/loginApi/logOut', { userId: leaving.id, token, removeAccount: true })
  expect((await accept(store)).msg).toBe('已经是公司的下级店铺')
  expect((await accept(company)).msg).toBe('公司总部不能成为下级店铺')
  const stores = async (level: string) => {
    const path = '/api/companyApi/doGetSubordinateUserListByLevel'
    return (await company.get(path, { level })).data.list.map(({ id }) => id)
  }
  expect(await levelsOf(company, '1')).toEqual(['1.1 一级 1', '1.2 二级 1'])
  expect([await stores('1.1'), await stores('1.2')]).toEqual([[store.id], [invited.id]])
  const path = '/api/companyApi/doGetStaffInviterUserList'
  const brought = await staff.get(path, { queryKey: '', level: '1.2' })
  expect(brought.data.list).toMatchObject([{ id: invited.id, levelStr: '二级' }])
  // Those who work elsewhere by now have brought nobody there.
  for (const [companyId, num] of [
    [supplier.id, '0'],
    [company.id, '1'],
  ] as const) {
    await changeAccount(db, staff.id, { companyId })
    const { data } = await staff.get('/api/shoppingMall/doGetUserInfoByBuy')
    expect(data.subordinateUserNum).toBe(num)
  }

  // It buys at its level, until it stands below nobody.
  expect((await buy(store, company)).code).toBe('0000000')
  const price = async () => {
    const shopProductId = company.products[0]!.id
    const { data } = await store.get('/api/shoppingMall/doGetProductDetail', { shopProductId })
    return data.list[0]!.sizeList[0]!.price
  }
  expect(await price()).toBe('100')
  expect((await setLevels(company, '1', [['一级', '5']])).msg).toBe('二级还有下级店铺，请先调级')
  const release = (userId: string) => company.post('/api/companyApi/deleteUserLevel', { userId })
  await release(store.id)
  expect(await price()).toBe('159')
  expect((await release(store.id)).msg).toBe('该店铺已不是您的下级店铺')
  expect((await company.get('/api/userInfoApi/doGetMyLower', { queryKey: '' })).data).toMatchObject(
    {
      count: 1,
      nextPage: false,
      list: [
        {
          id: invited.id,
          orderNum: 0,
        },
      ],
    },
  )
})
