/*
 * Drives the map's routes on a test server as different people, and compares the replies with what
 * rights, dates and companies allow. A person made with mapOf rules the map of that company, the
 * others start without any right. Helpers build whole forms for stores and people, send them, and
 * boil the replies down to names or a message. The tests share one server and one clock, so each
 * takes company names of its own, and days are counted from the clock at the moment of the call.
 */
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { db, people, moveClock, codeOf } = await testServer()
const { dayText, now } = await import('../../clock')
const { addAdministrator, removeAdministrator } = await import('./companies')
const { transaction } = await import('../../db/transaction')

/**
 * Counts from the clock that moveClock shifts, so the same shift gives another day after a move;
 * day(0) is today.
 */
const day = (shift: number) => dayText(new Date(+now() + shift * 86_400_000))
const period = () => ({ startTime: day(0), endTime: day(30) })
const hangzhou = { address: '浙江省杭州市西湖区', longitude: 120.13, latitude: 30.26 }
const suzhou = { address: '江苏省苏州市姑苏区', longitude: 120.62, latitude: 31.31 }

/**
 * Fields take the place of hangzhou as a whole: whoever passes only a rank loses the address, so
 * such callers spread a place in too. All stores have the same phone, which is allowed.
 */
const store = (shopName: string, fields: object = hangzhou) => ({
  ...({ type: '1', shopName, name: '林小满', phone: '13800000001', rank: 'B' } as const),
  ...period(),
  ...fields,
})
/**
 * Somebody who may only look, at 浙江 alone, for 30 days; jurisdiction 2 makes an editor. Several
 * provinces go in one text, joined by commas.
 */
const person = (phone: string, fields: object = {}) => ({
  ...({
    type: '2',
    name: '小雅',
    phone,
    label: '代理',
    jurisdiction: '1',
  } as const),
  provinces: '浙江',
  ...period(),
  ...fields,
})

async function storesOf(viewer: Person, wish = {}) {
  const reply = await viewer.get('/api/regionUserApi/doGetUserList', { type: '1', ...wish })
  return reply.data ? reply.data.list : reply.msg
}
/**
 * Sorted, so a check on names says nothing of the roster's order; a refusal passes through as
 * text.
 */
const namesOf = async (viewer: Person, wish = {}) => {
  const stores = await storesOf(viewer, wish)
  return typeof stores === 'string' ? stores : stores.map(({ shopName }) => shopName).sort()
}
const add = async (by: Person, entry: ReturnType<typeof store> | ReturnType<typeof person>) =>
  (await by.post('/api/regionUserApi/addRegionUser', entry)).msg

/**
 * Signs in by code, which ties the viewer's session to the entry found for the phone. The reply
 * comes back whole, since tests read both its msg and its data.
 */
async function signIn(viewer: Person, phone = viewer.phone) {
  await viewer.post('/api/loginApi/sendCode', { phone, type: '4' })
  const code = await codeOf(phone)
  return viewer.post('/api/regionUserApi/login', { phone, password: '', code, loginType: '2' })
}
const entriesOf = async (admin: Person, type: '1' | '2') =>
  (await admin.get('/api/regionUserApi/doGetUserList', { type })).data.list

test('whoever is granted a province sees its stores, and nothing once they are stopped', async () => {
  const { admin, viewer } = await people({ admin: { mapOf: '云裳' }, viewer: {} })
  expect(await namesOf(viewer)).toBe('请先登录控货系统')
  expect((await signIn(viewer)).msg).toBe('该手机号没有控货系统的权限')
  expect(await add(admin, store('武林店'))).toBe('操作成功')
  expect(await add(admin, store('观前店', suzhou))).toBe('操作成功')
  await add(admin, person(viewer.phone))

  await moveClock(60_000)
  expect((await signIn(viewer)).data).toMatchObject({ company: '云裳', jurisdiction: '1' })
  expect(await namesOf(viewer)).toEqual(['武林店'])
  expect(await namesOf(viewer, { queryKey: '观前' })).toEqual([])
  // The id of a store in 江苏, which the viewer's own list doesn't give; asking for it directly must
  // bring no data either.
  const far = (await entriesOf(admin, '1')).find(({ shopName }) => shopName === '观前店')!
  const hidden = await viewer.get('/api/regionUserApi/doGetUserDetail', { id: far.id })
  expect(hidden.data).toBeNull()

  const { id } = (await entriesOf(admin, '2'))[0]!
  await admin.post('/api/regionUserApi/updateState', { id, state: '2' })
  // The stop works without a new sign-in, because viewerOf reads the entry afresh at each request.
  expect(await namesOf(viewer)).toBe('您的查询权限已停止')
  await moveClock(60_000)
  expect((await signIn(viewer)).msg).toBe('您的查询权限已停止')

  await admin.post('/api/regionUserApi/updateState', { id, state: '1' })
  expect(await namesOf(viewer)).toEqual(['武林店'])
  // The period runs to day 30, that day included; 31 days on, today is past it.
  await moveClock(31 * 86_400_000)
  expect(await namesOf(viewer)).toBe('您的查询权限已到期')
})

test('each right allows what it says, on the server too', async () => {
  const { admin, look, edit } = await people({ admin: { mapOf: '青禾' }, look: {}, edit: {} })
  await add(admin, store('武林店'))
  await add(admin, person(look.phone))
  await add(admin, person(edit.phone, { jurisdiction: '2' }))
  await signIn(look)
  await signIn(edit)
  const { id } = (await entriesOf(admin, '1'))[0]!
  const ranks = (await admin.get('/api/regionUserApi/doGetRank')).data.list
  // Tries eight deeds and gives the names of those that succeeded, in the order written here. They
  // are real: an allowed add leaves another 新店 behind, while the other writes repeat present
  // values.
  const allowed = async (by: Person) => {
    const replies = {
      look: await by.get('/api/regionUserApi/doGetUserList', { type: '1' }),
      people: await by.get('/api/regionUserApi/doGetUserList', { type: '2' }),
      add: await by.post('/api/regionUserApi/addRegionUser', store('新店')),
      change: await by.post('/api/regionUserApi/updateRegionUser', { id, ...store('武林店') }),
      period: await by.post('/api/regionUserApi/updateTime', { id, ...period() }),
      stop: await by.post('/api/regionUserApi/updateState', { id, state: '1' }),
      name: await by.post('/api/regionUserApi/updateCompany', { company: '青禾' }),
      ranks: await by.postJson('/api/regionUserApi/updateRegionRank', { list: ranks }),
    }
    return Object.entries(replies).flatMap(([deed, { code }]) => (code === '0000000' ? deed : []))
  }
  // An editor's stop succeeds because the id is a store's; with a person's it is refused further
  // down.
  const editing = ['look', 'people', 'add', 'change', 'period', 'stop', 'name']
  expect(await allowed(look)).toEqual(['look'])
  expect(await allowed(edit)).toEqual(editing)
  expect(await allowed(admin)).toEqual([...editing, 'ranks'])

  // An editor lets people in, but can't stop, delete or bring back any.
  const looking = (await entriesOf(admin, '2')).find(({ phone }) => phone === look.phone)!
  const settle = async (by: Person, state: '1' | '2') =>
    (await by.post('/api/regionUserApi/updateState', { id: looking.id, state })).msg
  expect(await settle(edit, '2')).toBe('暂无此权限')
  const deleted = await edit.post('/api/regionUserApi/deletedById', { id: looking.id })
  expect(deleted.msg).toBe('暂无此权限')
  // This phone still gets in, so neither the refused stop nor the refused delete took effect.
  expect(await namesOf(look)).toContain('武林店')
  await settle(admin, '2')
  // Saving the form opens a stopped person again if the administrator sends it; from an editor the
  // stop remains.
  const again = { id: looking.id, ...person(look.phone) }
  await edit.post('/api/regionUserApi/updateRegionUser', again)
  expect(await namesOf(look)).toBe('您的查询权限已停止')
  await admin.post('/api/regionUserApi/updateRegionUser', again)
  expect(await namesOf(look)).toContain('武林店')

  // Nobody gives away more than they have, nor reaches beyond it.
  expect(await add(edit, store('观前店', suzhou))).toBe('您没有江苏的权限')
  const friend = person('13800000009', { provinces: '浙江,江苏' })
  expect(await add(edit, friend)).toBe('您没有江苏的权限')
  expect(await add(admin, friend)).toBe('操作成功')
  expect(await add(admin, friend)).toBe('该手机号已有查询权限')

  // Nor by giving another phone what somebody has; the phone before is signed out.
  const { id: friendId } = (await entriesOf(admin, '2')).find(
    ({ phone }) => phone === friend.phone,
  )!
  // With its phone kept, the editor could save this entry, 江苏 included, as that was granted
  // before; for a new phone the grant counts anew.
  const moved = { id: friendId, ...friend, phone: '13800000008' }
  const taking = await edit.post('/api/regionUserApi/updateRegionUser', moved)
  expect(taking.msg).toBe('您没有江苏的权限')
  const handed = { id: looking.id, ...person('13800000007') }
  await admin.post('/api/regionUserApi/updateRegionUser', handed)
  // The entry lives on under the new phone, but the old phone's session no longer leads to it.
  expect(await namesOf(look)).toBe('请先登录控货系统')
})

test('an editor lets nobody in for longer than themselves, and takes no day from anybody', async () => {
  const { admin, edit } = await people({ admin: { mapOf: '山田' }, edit: {} })
  await add(admin, person(edit.phone, { jurisdiction: '2' }))
  await add(admin, person('13800000021', { endTime: day(90) }))
  await add(admin, person('13800000022', { endTime: day(9) }))
  await add(admin, store('武林店'))
  await signIn(edit)
  const beyond = `授权时间不能超过您自己的期限（${day(30)}）`
  const shorter = '您不能缩短已授权的时间'
  // The order of the checks shows: 900 days for oneself are too long before they are one's own.
  // 13800000021 may keep day 90, though the editor ends on day 30, but may neither go to 91 nor
  // back to 30. The last case is the store, which an editor may date freely.
  const cases: [phone: string, start: number, end: number, msg: string][] = [
    [edit.phone, 0, 29, '您不能修改自己的授权时间'],
    [edit.phone, 0, 900, beyond],
    ['13800000021', 0, 91, beyond],
    ['13800000021', 0, 30, shorter],
    ['13800000021', 1, 90, shorter],
    ['13800000021', 0, 90, '操作成功'],
    ['13800000022', 0, 8, shorter],
    ['13800000022', 0, 30, '操作成功'],
    ['13800000001', 1, 900, '操作成功'],
  ]
  const entries = [...(await entriesOf(admin, '1')), ...(await entriesOf(admin, '2'))]
  for (const [phone, start, end, msg] of cases) {
    const entry = entries.find((one) => one.phone === phone)!
    const days = { startTime: day(start), endTime: day(end) }
    const { id } = entry
    expect((await edit.post('/api/regionUserApi/updateTime', { id, ...days })).msg).toBe(msg)
    if (entry.type !== '2') continue
    // The whole form must be judged as the dates alone are; after an accepted case it repeats the
    // same days, so it is accepted too.
    const form = { id, ...person(phone, { ...days, jurisdiction: entry.jurisdiction }) }
    expect((await edit.post('/api/regionUserApi/updateRegionUser', form)).msg).toBe(msg)
  }
  expect(await add(edit, person('13800000023', { endTime: day(31) }))).toBe(beyond)
  // Succeeds only if the refused attempt before left no entry with this phone.
  expect(await add(edit, person('13800000023'))).toBe('操作成功')
})

test('companies know nothing of each other, and a phone chooses among its own', async () => {
  const { one, other } = await people({ one: { mapOf: '甲' }, other: { mapOf: '乙' } })
  await add(one, store('甲店'))
  const { id } = (await entriesOf(one, '1'))[0]!
  expect(await namesOf(other)).toEqual([])
  await other.post('/api/regionUserApi/deletedById', { id })
  await other.post('/api/regionUserApi/updateState', { id, state: '2' })
  // The replies to the delete and the stop don't matter: what counts is that 甲店 is still there and
  // open.
  expect(await namesOf(one, { state: '1' })).toEqual(['甲店'])

  await add(one, person(other.phone, { startTime: day(5) }))
  const { list } = (
    await other.get('/api/regionUserApi/doGetUserListByPhone', { phone: other.phone })
  ).data
  // The order is that of creation: the administrator's entry at 乙 came before the one that 甲
  // added, so list[1] is 甲.
  expect(list.map(({ company }) => company)).toEqual(['乙', '甲'])
  const { companyId } = list[1]!
  const login = { phone: other.phone, password: 'secret-of-a', code: '', loginType: '1' } as const
  const enter = async () =>
    (await other.post('/api/regionUserApi/login', { ...login, companyId })).msg
  expect(await enter()).toBe('手机号或密码错误')
})

test('an administrator who is removed sees nothing more, and the last one stays', async () => {
  const { admin } = await people({ admin: { mapOf: '林夕' } })
  const { companyId, regionUserId } = admin.region!
  const remove = (id: string) => transaction(db, (tx) => removeAdministrator(tx, id))
  await expect(remove(regionUserId)).rejects.toThrow('请先添加另一位管理员')
  expect(await namesOf(admin)).toEqual([])
  await addAdministrator(db, companyId, { name: '王二', phone: '13800000003' })
  // The same call that failed above goes through now, since 王二 stays as administrator.
  await remove(regionUserId)
  expect(await namesOf(admin)).toBe('请先登录控货系统')
})

test('a password is the own one, and changes by the old one', async () => {
  const { admin } = await people({ admin: { mapOf: '拾光' } })
  const change = async (oldPwd: string, newPwd: string, phone = admin.phone) =>
    (await admin.post('/api/regionUserApi/updatePassword', { phone, oldPwd, newPwd })).msg
  const enter = async (password: string) => {
    const how = { phone: admin.phone, code: '', loginType: '1' } as const
    return (await admin.post('/api/regionUserApi/login', { ...how, password })).msg
  }
  expect(await enter('')).toBe('手机号或密码错误')
  expect(await change('', 'dealers-88', '13800000002')).toBe('请输入当前登录的手机号')
  expect(await change('', 'dealers-88')).toBe('操作成功')
  // The steps build on each other: the change before went through, so the same old password no
  // longer fits.
  expect(await change('', 'dealers-99')).toBe('原密码错误')
  expect(await change('dealers-88', 'dealers-99')).toBe('操作成功')
  expect(await enter('dealers-88')).toBe('手机号或密码错误')
  expect(await enter('dealers-99')).toBe('操作成功')
})

test('nobody is let in until a day before the first one', async () => {
  const { admin } = await people({ admin: { mapOf: '初晴' } })
  const wrong = { startTime: day(2), endTime: day(1) }
  const refusal = '结束时间不能早于开始时间'
  expect(await add(admin, store('武林店', { ...hangzhou, ...wrong }))).toBe(refusal)
  expect(await add(admin, person('13800000004', wrong))).toBe(refusal)
  // The last day counts whole, so a start and an end on the same day make a valid period.
  const oneDay = { startTime: day(1), endTime: day(1) }
  expect(await add(admin, store('武林店', { ...hangzhou, ...oneDay }))).toBe('操作成功')
  const { id } = (await entriesOf(admin, '1'))[0]!
  const changed = await admin.post('/api/regionUserApi/updateTime', { id, ...wrong })
  expect(changed.msg).toBe(refusal)
  expect((await entriesOf(admin, '1'))[0]).toMatchObject(oneDay)
})

test('the roster comes by pages, and is searched by rank and words', async () => {
  const { admin } = await people({ admin: { mapOf: '步步' } })
  const near = { ...hangzhou, longitude: 120.14 }
  await add(admin, store('武林店', { ...near, rank: 'A' }))
  await add(admin, store('观前店', suzhou))
  await add(admin, store('西湖店'))
  // Ranks match in either case, and words inside a name or a phone; 江苏 finds nothing, although the
  // address of 观前店 begins with it. Page 2 of two rows skips 西湖店 and 观前店, the newest.
  const cases: [object, string[]][] = [
    [{ rank: 'a' }, ['武林店']],
    [{ queryKey: '前店' }, ['观前店']],
    [{ queryKey: '138000' }, ['武林店', '西湖店', '观前店'].sort()],
    [{ queryKey: '江苏' }, []],
    [{ limit: 2, offset: 2 }, ['武林店']],
  ]
  for (const [wish, names] of cases) expect(await namesOf(admin, wish)).toEqual(names)
  // The form sent only the letter B; detail and diameter come from the company's ranks.
  expect(await storesOf(admin, { queryKey: '湖' })).toMatchObject([
    { shopName: '西湖店', rank: 'B', rankDetail: '5000', rankDiameter: '8' },
  ])
})
