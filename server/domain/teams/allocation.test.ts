import { inArray } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { groupOf } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people, db, moveClock } = await testServer()
const { day, minute } = await import('../../clock')
const { allocation } = await import('../../db/schema')
const { askRemoval } = await import('../accounts/removal')

const api = '/api/demandGoodsOrderApi'
const ok = { code: '0000000' }
const goods = { images: ['/media/demo/a.jpg'], proCode: 'A-1', num: '2', orderPrice: '12345.60' }
const receiving = {
  receivingId: '7',
  receivingName: '林小满',
  receivingPhone: '13800000001',
  receivingAddress: '浙江省杭州市文三路1号',
}
const supplier = { supplierId: '8', supplierName: '老周', supplierPhone: '13800000002' }

const four = async () => {
  const fan = { follows: ['anna'] }
  const all = await people({ anna: {}, ben: fan, cleo: fan, dora: fan, eve: {} })
  return { ...all, teamId: await groupOf(all.anna!, all.ben!, all.cleo!, all.dora!) }
}
async function post(who: Person, teamId: string, type: '1' | '2' = '1', requestId?: string) {
  const own = type === '1' ? receiving : supplier
  const reply = await who.post(`${api}/addDemandGoodsOrder`, {
    teamId,
    type,
    requestId,
    ...goods,
    ...own,
  })
  expect(reply).toMatchObject(ok)
  return reply.data.id
}
const detail = async (who: Person, id: string) =>
  (await who.get(`${api}/doGetOrderDetail`, { id })).data?.obj

test('goods that somebody seeks: answered, assigned, shipped and received', async () => {
  const { anna, ben, cleo, dora, eve, teamId } = await four()
  const orderId = await post(ben, teamId)
  const members = await dora.get('/api/teamApi/doGetTeamPeopleList', { teamId })
  expect(members.data.list.find(({ userId }) => userId === ben.id)).toMatchObject({
    demandGoods: 1,
  })
  const square = await dora.get(`${api}/doGetOrderList`, { teamId, type: '1', isMe: '0' })
  expect(square.data.list).toMatchObject([{ id: orderId, orderPrice: '12345.60', state: '1' }])
  expect(await eve.get(`${api}/doGetOrderDetail`, { id: orderId })).not.toMatchObject(ok)

  const early = await ben.post(`${api}/assignOrder`, { orderId, receiverId: cleo.id })
  expect(early.msg).toBe('只能指派给留言的成员')
  await cleo.post(`${api}/launchComments`, { orderId, content: '我有货' })
  const { data } = await ben.get(`${api}/doGetOrderCommentById`, { orderId })
  const answer = {
    demandGoodsOrderId: orderId,
    commentsInfoId: data.list[0]!.id,
    content: '几时发',
  }
  expect(await ben.post(`${api}/addCommentsInfo`, answer)).toMatchObject(ok)
  expect(await cleo.post(`${api}/assignOrder`, { orderId, receiverId: cleo.id })).not.toMatchObject(
    ok,
  )
  expect(await ben.post(`${api}/assignOrder`, { orderId, receiverId: cleo.id })).toMatchObject(ok)
  const late = await anna.get(`${api}/doGetUserDemandGoodsOrder`, { teamId, userId: ben.id })
  expect(late.data.obj).toEqual({ id: orderId, state: '2' })

  const numbers = async (who: Person) =>
    Object.values((await who.get(`${api}/doGetDemandGoodsOrderNum`, { teamId })).data)
  expect(await Promise.all([ben, cleo, dora].map(numbers))).toEqual([
    [0, 1, 0],
    [0, 0, 1],
    [0, 0, 0],
  ])
  const days = { startTime: '2020-01-01 00:00:00', endTime: '2099-12-31 23:59:59' }
  const asked = { teamId, type: '2', category: '1', state: '2', queryKey: 'a-1', ...days } as const
  const taken = await cleo.get(`${api}/doGetMyOrderList`, asked)
  expect(taken.data.list).toMatchObject([{ id: orderId, receiverId: cleo.id }])

  const parcel = { orderId, logisticsCompany: '顺丰', logisticsCode: 'sf', logisticsNumber: '12' }
  expect(await ben.post(`${api}/confirmDeliverGoods`, parcel)).not.toMatchObject(ok)
  expect(await ben.post(`${api}/confirmReceipt`, { orderId })).not.toMatchObject(ok)
  expect(await cleo.post(`${api}/confirmDeliverGoods`, parcel)).toMatchObject(ok)
  expect(await cleo.post(`${api}/cancelOrderGrabbing`, { orderId })).not.toMatchObject(ok)
  expect(await ben.post(`${api}/confirmReceipt`, { orderId })).toMatchObject(ok)
  expect(await detail(cleo, orderId)).toMatchObject({ state: '3', commentNum: 1 })
  expect(await detail(dora, orderId)).toMatchObject({ state: '3', logisticsNumber: '' })

  const again = await ben.post(`${api}/publishAgain`, {
    id: orderId,
    teamId,
    type: '1',
    ...goods,
    ...receiving,
  })
  expect(again.data.id).not.toBe(orderId)
  await ben.post(`${api}/deleteOrder`, { orderId })
  expect(await detail(ben, orderId)).toBeUndefined()
  expect(await detail(cleo, orderId)).toMatchObject({ state: '3' })
})

test('goods that somebody offers: nobody but the two learns where the taker lives', async () => {
  const { ben, cleo, dora, teamId } = await four()
  const orderId = await post(ben, teamId, '2')
  await cleo.post(`${api}/launchComments`, { orderId, content: '我需要' })
  await ben.post(`${api}/assignOrder`, { orderId, receiverId: cleo.id })
  expect(await cleo.post(`${api}/confirmReceipt`, { orderId })).not.toMatchObject(ok)
  expect(
    await ben.post(`${api}/updateReceivingAddress`, { orderId, ...receiving }),
  ).not.toMatchObject(ok)
  expect(await cleo.post(`${api}/updateReceivingAddress`, { orderId, ...receiving })).toMatchObject(
    ok,
  )
  for (const who of [ben, cleo]) expect(await detail(who, orderId)).toMatchObject(receiving)
  const told = await dora.get(`${api}/doGetOrderList`, { teamId, type: '2' })
  expect(told.data.list).toMatchObject([{ supplierName: '老周', receiverId: cleo.id }])
  const seen = JSON.stringify([told, await detail(dora, orderId)])
  for (const secret of ['林小满', '13800000001', '文三路']) expect(seen).not.toContain(secret)
  expect(await cleo.post(`${api}/confirmReceipt`, { orderId })).toMatchObject(ok)
})

test('who reads on finds the next post, also when one before it has gone', async () => {
  const { ben, dora, teamId } = await four()
  const posts = [await post(ben, teamId), await post(ben, teamId), await post(ben, teamId)]
  const read = async (page: { offset: number; after?: string }) => {
    const wish = { teamId, type: '1', limit: 2, ...page } as const
    return (await dora.get(`${api}/doGetOrderList`, wish)).data.list.map(({ id }) => id)
  }
  expect(await read({ offset: 1 })).toEqual([posts[2], posts[1]])
  await ben.post(`${api}/deleteOrder`, { orderId: posts[2]! })
  expect(await read({ offset: 2, after: posts[1]! })).toEqual([posts[0]])
})

test('of two assignments in the same moment one holds', async () => {
  const { ben, cleo, dora, teamId } = await four()
  const orderId = await post(ben, teamId)
  for (const who of [cleo, dora])
    await who.post(`${api}/launchComments`, { orderId, content: '有' })
  const replies = await Promise.all(
    [cleo, dora].map(({ id: receiverId }) =>
      ben.post(`${api}/assignOrder`, { orderId, receiverId }),
    ),
  )
  expect(replies.map(({ msg }) => msg).toSorted()).toEqual(['操作成功', '该信息已被接单'])
  // Whoever didn't hear the answer asks again, and hears the same.
  const again = [cleo, dora].map(({ id: receiverId }) =>
    ben.post(`${api}/assignOrder`, { orderId, receiverId }),
  )
  expect((await Promise.all(again)).map(({ msg }) => msg)).toEqual(replies.map(({ msg }) => msg))
})

test('what is published again after a lost answer stands there once, until it is withdrawn', async () => {
  const { ben, teamId } = await four()
  const publish = () => post(ben, teamId, '1', 'lost')
  const other = await post(ben, teamId)
  let orderId = await publish()
  await ben.post(`${api}/closeOrder`, { orderId: other })
  expect(await publish()).toBe(orderId)
  for (const end of ['closeOrder', 'deleteOrder'] as const) {
    expect(await ben.post(`${api}/${end}`, { orderId })).toMatchObject(ok)
    const next = await publish()
    expect(next).not.toBe(orderId)
    orderId = next
  }
})

/** A trade in a group: ben seeks the goods, cleo sends them. */
async function begun(ben: Person, cleo: Person, teamId: string) {
  const orderId = await post(ben, teamId)
  await cleo.post(`${api}/launchComments`, { orderId, content: '有' })
  expect(await ben.post(`${api}/assignOrder`, { orderId, receiverId: cleo.id })).toMatchObject(ok)
  return orderId
}
const parcelOf = (orderId: string) => ({
  orderId,
  logisticsCompany: '顺丰',
  logisticsCode: 'sf',
  logisticsNumber: '12',
})

test('a running trade outlives its group, and neither side can go before it is over', async () => {
  const { anna, ben, cleo, teamId } = await four()
  const orderId = await begun(ben, cleo, teamId)
  const running = async (...members: Person[]) => {
    const memberUserIds = members.length ? members.map(({ id }) => id) : undefined
    return (await anna.get(`${api}/doGetRunningOrderNum`, { teamId, memberUserIds })).data.num
  }
  expect([await running(), await running(anna), await running(ben, cleo)]).toEqual([1, 0, 1])
  /** The trades of groups that somebody has left, on one side. */
  const kept = async (who: Person, type: '1' | '2') => {
    const which = { teamId: '', type, state: '0' } as const
    return (await who.get(`${api}/doGetMyOrderList`, which)).data.list.map(({ id }) => id)
  }
  const counted = async (who: Person) =>
    Object.values((await who.get(`${api}/doGetDemandGoodsOrderNum`, { teamId: '' })).data)

  await cleo.post('/api/teamApi/exitTeam', { teamId })
  expect([await kept(cleo, '2'), await kept(ben, '1')]).toEqual([[orderId], []])
  await anna.post('/api/teamApi/closeTeam', { teamId })
  expect([await kept(cleo, '2'), await kept(ben, '1')]).toEqual([[orderId], [orderId]])
  expect([await counted(ben), await counted(cleo), await counted(anna)]).toEqual([
    [0, 1, 0],
    [0, 0, 1],
    [0, 0, 0],
  ])
  for (const { id } of [ben, cleo])
    await expect(askRemoval(db, id)).rejects.toThrow('您还有未完成的调配订单')

  const { receivingAddress, inTeam } = await detail(cleo, orderId)
  expect([receivingAddress, inTeam]).toEqual([receiving.receivingAddress, false])
  expect(await cleo.post(`${api}/confirmDeliverGoods`, parcelOf(orderId))).toMatchObject(ok)
  expect(await ben.post(`${api}/confirmReceipt`, { orderId })).toMatchObject(ok)
  expect([await kept(cleo, '2'), await kept(ben, '1'), await counted(ben)]).toEqual([
    [],
    [],
    [0, 0, 0],
  ])
})

test('a receiver who never says that the goods came doesn’t tie their sender', async () => {
  const { ben, cleo, teamId } = await four()
  const [sent, waiting] = [await begun(ben, cleo, teamId), await begun(ben, cleo, teamId)]
  await cleo.post(`${api}/confirmDeliverGoods`, parcelOf(sent))
  await moveClock(14 * day)
  expect((await detail(cleo, sent)).state).toBe('2')
  await moveClock(day + minute)
  expect([(await detail(cleo, sent)).state, (await detail(cleo, waiting)).state]).toEqual([
    '3',
    '2',
  ])
  for (const one of [ben, cleo]) {
    const told = await one.get('/api/userInfoApi/doGetSystemMessageList', { type: '1' })
    expect(told.data.list[0]!.title).toBe('调配订单超时未确认，已自动确认收货')
  }
})

test('whoever leaves a group takes their open posts along, there and in no other', async () => {
  const { anna, ben, cleo, dora, teamId } = await four()
  const other = await groupOf(anna, ben, cleo)
  const elsewhere = await post(ben, other)
  const posts = [await post(ben, teamId), await post(cleo, teamId), await post(dora, teamId)]
  const states = async (...ids: string[]) => {
    const rows = await db.select().from(allocation).where(inArray(allocation.id, ids))
    return ids.map((id) => rows.find((row) => row.id === id)!.state)
  }
  await ben.post('/api/teamApi/exitTeam', { teamId })
  await anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: cleo.id })
  expect(await states(...posts, elsewhere)).toEqual(['cancelled', 'cancelled', 'open', 'open'])
  // It doesn't come back by an edit either.
  const again = { id: posts[0]!, teamId, type: '1', ...goods, ...receiving } as const
  expect((await ben.post(`${api}/publishAgain`, again)).msg).toBe('您不在该聊天中')

  await anna.post('/api/teamApi/closeTeam', { teamId })
  expect(await states(...posts, elsewhere)).toEqual(['cancelled', 'cancelled', 'cancelled', 'open'])
})
