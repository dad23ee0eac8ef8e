import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { chatPhone, groupOf } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { db, origin, people } = await testServer()
const { notify } = await import('../../notices')
const { opinion } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { changeAccount } = await import('../accounts/accounts')
const { changeColleague } = await import('./members')
const { eraseRemovedAccounts } = await import('../accounts/removal')
const phoneOf = (one: Person) => chatPhone(one, Number(new URL(origin).port))
const talkOf = async (one: Person, other: Person): Promise<string> =>
  (await one.post('/api/chatApi/doGetChatObject', { needContactId: other.id })).data.chatObjectId

/** The one number, wherever it is shown. */
async function badgesOf(one: Person) {
  const [own, album] = await Promise.all([
    one.get('/api/shoppingMall/doGetShopTop', { shopUserId: one.id }),
    one.get('/api/userInfoApi/doGetMyNumberOfNotifications'),
  ])
  return [own.data.messageNum, album.data.messageNum]
}

test('what is unread is the same number everywhere, until it is read or taken off the list', async () => {
  const { anna, ben, cleo } = await people({ anna: {}, ben: { follows: ['anna'] }, cleo: {} })
  const [a, b, c] = await Promise.all([phoneOf(anna), phoneOf(ben), phoneOf(cleo)])
  const [talk, other] = [await talkOf(ben, anna), await talkOf(cleo, anna)]
  const group = await groupOf(anna, ben)
  b.say(talk, 'one')
  b.say(talk, 'two')
  await expect.poll(a.heard).toHaveLength(2)
  c.say(other, 'three')
  b.say(group, 'four')
  await expect.poll(() => a.heard().length).toBe(4)
  await transaction(db, (inside) =>
    notify(inside, anna.id, 'order', '您有一个新订单', { orderId: '1', buyerName: 'ben' }),
  )
  // That Ben came into the group is said there too, and was her own deed.
  expect(await badgesOf(anna)).toEqual([5, 5])
  const listed = async () => {
    const { data } = await anna.get('/api/chatApi/doGetMessageList')
    return data.list.map(({ username, lastText, readNum }) => [username, lastText, readNum])
  }
  expect(await listed()).toEqual([
    ['cleo', 'three', 1],
    ['ben', 'two', 2],
  ])

  a.send({ jsonType: 2, chatObjectId: talk, id: 2 })
  await expect.poll(() => badgesOf(anna)).toEqual([3, 3])
  await anna.post('/api/chatApi/deletedMessage', { chatObjectId: other })
  expect(await listed()).toEqual([['ben', 'two', 0]])
  expect(await badgesOf(anna)).toEqual([2, 2])
  c.say(other, 'five')
  await expect.poll(listed).toEqual([
    ['cleo', 'five', 1],
    ['ben', 'two', 0],
  ])
  // Nobody takes a talk off somebody else's list, or complains of one that they aren't in.
  for (const reply of [
    await ben.post('/api/chatApi/deletedMessage', { chatObjectId: other }),
    await ben.post('/api/chatApi/complaint', {
      needContactId: cleo.id,
      chatObjectId: other,
      text: 'rude',
    }),
  ])
    expect(reply.msg).toBe('您不在该聊天中')
})

test('a complaint that is sent again after a lost reply stands once', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  const chatId = await talkOf(ben, anna)
  const about = { needContactId: anna.id, chatObjectId: chatId, text: 'rude', requestId: 'lost' }
  for (const _ of [1, 2])
    expect((await ben.post('/api/chatApi/complaint', about)).code).toBe('0000000')
  expect(await db.$count(opinion, eq(opinion.chatId, chatId))).toBe(1)
})

test('what somebody wrote who has left stays to be read', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  const b = await phoneOf(ben)
  b.say(await talkOf(ben, anna), 'bye')
  await expect.poll(b.heard).toEqual(['bye'])
  await changeAccount(db, ben.id, { removalTime: new Date('2020-01-01') })
  await eraseRemovedAccounts(db)
  const { data } = await anna.get('/api/chatApi/doGetMessageList')
  expect(data.list).toMatchObject([{ username: '已注销用户', lastText: 'bye', readNum: 1 }])
  expect(await badgesOf(anna)).toEqual([1, 1])
})

test('notices stand in two lists; those of orders are read once they were listed', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  await transaction(db, async (inside) => {
    await notify(inside, anna.id, 'order', '新订单', { orderId: '7', message: '大衣' })
    await notify(inside, anna.id, 'news', '维护通知', { message: '今晚维护' })
    await notify(inside, anna.id, 'partnerRefused', '申请未通过', { aboutId: ben.id })
  })
  const heads = async () => {
    const { data } = await anna.get('/api/userInfoApi/doGetSystemMessageRead')
    return data.list.map(({ name, text, num }) => [name, text, num])
  }
  const mass = ['群发消息', '', 0]
  expect(await heads()).toEqual([['订单消息', '新订单', 1], ['系统消息', '申请未通过', 2], mass])
  const list = async (type: '1' | '2') =>
    (await anna.get('/api/userInfoApi/doGetSystemMessageList', { type })).data.list
  expect(await list('2')).toMatchObject([{ orderId: '7', message: '大衣', isRead: 0 }])
  const [refused, news] = await list('1')
  expect([refused, news]).toMatchObject([
    { category: '14', userId: ben.id, isRead: 0 },
    { category: '', isRead: 0 },
  ])
  const read = (one: Person) =>
    one.get('/api/userInfoApi/doGetSystemMessageDetail', { messageId: news!.id })
  expect((await read(ben)).msg).toBe('内容不存在或已被删除')
  expect((await read(anna)).data).toMatchObject({ title: '维护通知', message: '今晚维护' })
  expect(await heads()).toEqual([['订单消息', '新订单', 0], ['系统消息', '申请未通过', 1], mass])
})

test('a message to 300 fans arrives once with its pictures, and answers are not missed', async () => {
  const names = Array.from({ length: 300 }, (_, n) => `fan${n}`)
  const fans = Object.fromEntries(names.map((name) => [name, { follows: ['anna'] }]))
  const all: Record<string, Person> = await people({ anna: {}, stranger: {}, ...fans })
  const { anna, stranger, fan0, fan299 } = all
  // With one of them there is a talk already.
  const before = await phoneOf(fan0!)
  before.say(await talkOf(fan0!, anna!), 'hi')
  await expect.poll(before.heard).toEqual(['hi'])

  const friendIds = [...names.map((name) => all[name]!.id), fan0!.id, stranger!.id]
  const wish = { message: '上新', images: ['/media/a.jpg', '/media/b.jpg'], friendIds }
  const send = () => anna!.post('/api/chatApi/groupSendMessage', { ...wish, requestId: 'tapped' })
  const replies = await Promise.all([send(), send()])
  expect(replies.map(({ code }) => code)).toEqual(['0000000', '0000000'])
  await expect.poll(before.heard).toEqual(['hi', '上新', '/media/a.jpg', '/media/b.jpg'])

  const listOf = async (one: Person, type?: '2') => {
    const { data } = await one.get('/api/chatApi/doGetMessageList', { type, limit: 1000 })
    return data.list
  }
  expect(await listOf(fan299!)).toMatchObject([{ username: 'anna', lastType: 2, readNum: 3 }])
  expect(await listOf(stranger!)).toEqual([])
  expect(await listOf(anna!, '2')).toHaveLength(300)
  // Only the talk that stood there before.
  expect(await listOf(anna!)).toMatchObject([{ username: 'fan0', readNum: 1 }])
  const { data } = await fan299!.post('/api/chatApi/doGetChatObject', { needContactId: anna!.id })
  expect(data.list.map(({ message }) => message)).toEqual(['上新', '/media/a.jpg', '/media/b.jpg'])

  const answering = await phoneOf(fan299!)
  answering.say(data.chatObjectId, 'want one')
  await expect
    .poll(async () => (await listOf(anna!))[0])
    .toMatchObject({
      username: 'fan299',
      lastText: 'want one',
      readNum: 1,
    })

  const historyOf = async () => (await anna!.get('/api/chatApi/doGetGroupMessageList')).data.list
  const [record] = await historyOf()
  expect(record).toMatchObject({ message: '上新', imageList: wish.images })
  const forget = (one: Person, historyIds: string) =>
    one.post('/api/chatApi/deleteHistoryGroupMessage', { historyIds })
  await forget(anna!, '')
  await forget(fan0!, record!.historyId)
  expect(await historyOf()).toHaveLength(1)
  await forget(anna!, record!.historyId)
  expect(await historyOf()).toEqual([])
})

test('whoever is hired keeps their own talks, and what a company writes to one of its people is for those two', async () => {
  const made = await people({
    boss: { account: { sysLevel: '0' } },
    seller: {},
    buyer: {},
    mary: { account: { shopType: '0' } },
  })
  const { boss, seller, buyer, mary } = made
  const { tom } = await people({ tom: { account: { sysLevel: '88', companyId: boss.id } } })
  const [own, withBoss] = [await talkOf(mary, seller), await talkOf(mary, boss)]
  const customers = await talkOf(buyer, boss)
  const phones = await Promise.all([boss, seller, buyer, tom].map(phoneOf))
  const [b, s, c, t] = phones as [
    (typeof phones)[0],
    (typeof phones)[0],
    (typeof phones)[0],
    (typeof phones)[0],
  ]
  c.say(customers, '有货吗')
  // A process knows who hears this talk from before she was hired.
  b.say(withBoss, '欢迎')
  await expect.poll(() => t.heard().toSorted()).toEqual(['有货吗', '欢迎'].toSorted())

  const hired = { shopType: '1', sysLevel: '88', companyId: boss.id, jumpShopId: boss.id }
  await changeAccount(db, mary.id, hired)
  await changeColleague(db, boss.id, mary.id)
  const m = await phoneOf(mary)
  s.say(own, '已发货')
  b.say(withBoss, '你的工资这个月扣500')
  await expect.poll(m.heard).toHaveLength(2)
  const listOf = async (one: Person) => {
    const { data } = await one.get('/api/chatApi/doGetMessageList')
    return data.list
      .map(({ username, lastText, readNum, asCompany }) => [username, lastText, readNum, asCompany])
      .sort()
  }
  const customersTalk = ['buyer', '有货吗', 1, true]
  expect(await listOf(mary)).toEqual([
    ['boss', '你的工资这个月扣500', 2, false],
    customersTalk,
    ['seller', '已发货', 1, false],
  ])
  expect(await badgesOf(mary)).toEqual([4, 4])
  expect(await listOf(tom)).toEqual([customersTalk])
  expect(await badgesOf(tom)).toEqual([1, 1])
  expect(t.heard().toSorted()).toEqual(['有货吗', '欢迎'].toSorted())
  const read = await tom.get('/api/chatApi/doGetChatMessages', { chatObjectId: withBoss })
  expect(read.msg).toBe('您不在该聊天中')

  // She answers each as who she is there.
  for (const chatObjectId of [own, withBoss, customers]) m.say(chatObjectId, '好的')
  const answered = () =>
    b.frames
      .filter(({ message }) => message === '好的')
      .map(({ chatObjectId, sendUserId }) => [chatObjectId, sendUserId])
  await expect.poll(answered).toEqual([
    [withBoss, mary.id],
    [customers, boss.id],
  ])
  await expect.poll(() => s.frames.at(-1)).toMatchObject({ message: '好的', sendUserId: mary.id })
  // What she has read the boss hasn't.
  m.send({ jsonType: 2, chatObjectId: withBoss, id: 3, receiveUserId: mary.id })
  await expect.poll(async () => (await listOf(mary))[0]).toEqual(['boss', '好的', 0, false])
  expect(await listOf(boss)).toContainEqual(['mary', '好的', 1, false])

  // It stays so once she has left.
  await boss.post('/api/companyApi/deleteStaffUser', { staffId: mary.id })
  expect((await listOf(tom)).map(([name]) => name)).toEqual(['buyer'])
  const later = await tom.get('/api/chatApi/doGetChatMessages', { chatObjectId: withBoss })
  expect(later.msg).toBe('您不在该聊天中')
})

test('what staff write to many fans no colleague gets, who would take it for a word of the head', async () => {
  const fan = { follows: ['ann'] }
  const { boss, ann, tom, buyer } = await people({
    boss: { ...fan, account: { sysLevel: '0' } },
    ann: {},
    tom: fan,
    buyer: fan,
  })
  for (const { id } of [ann, tom])
    await changeAccount(db, id, { sysLevel: '88', companyId: boss.id })
  const friendIds = [boss.id, tom.id, buyer.id]
  const sent = await ann.post('/api/chatApi/groupSendMessage', {
    message: '上新',
    images: [],
    friendIds,
  })
  expect(sent.msg).toBe('操作成功')
  const heard = async (one: Person) =>
    (await one.get('/api/chatApi/doGetMessageList')).data.list.map(({ lastText }) => lastText)
  expect([await heard(tom), await heard(buyer)]).toEqual([[], ['上新']])
})
