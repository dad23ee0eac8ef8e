import { eq, sql } from 'drizzle-orm'
import { expect, test, vi } from 'vitest'
import type { ChatMessage } from '@contract/families/chatApi'
import { chatPhone, groupOf } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { ordered } from '../../../tests/trading'

const { db, origin, people, moveClock, concurrent } = await testServer()
const { transaction } = await import('../../db/transaction')
const { chat, chatMember } = await import('../../db/schema')
const { changeAccount } = await import('../accounts/accounts')
const { sendOut, tellChange } = await import('./members')
const { writeReads } = await import('./live')

const home = Number(new URL(origin).port)

const phoneOf = (one: Person, port = home) => chatPhone(one, port)

/** Runs what handlers of a group's administration do, with what follows the commit. */
async function administer(work: (context: Parameters<typeof tellChange>[0]) => Promise<unknown>) {
  const afterwards: (() => unknown)[] = []
  await transaction(db, (inside) => work({ db: inside, later: (one) => afterwards.push(one) }))
  for (const one of afterwards) await one()
}

const texts = (list: ChatMessage[]) => list.map(({ message }) => message)

test('three write at once, one of them is away for a while: all have the same, once', async () => {
  const { anna, ben, cleo } = await people({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
  })
  const group = await groupOf(anna, ben, cleo)
  const [a, b, c] = await Promise.all([phoneOf(anna), phoneOf(ben), phoneOf(cleo)])
  for (let n = 0; n < 10; n++)
    for (const phone of [a, b, c]) phone.say(group, `${n}${[a, b, c].indexOf(phone)}`)
  await expect.poll(() => [a, b, c].map((phone) => phone.heard().length)).toEqual([30, 30, 30])
  await c.close()
  b.say(group, 'missed')
  // Its answer was lost on the way, so it comes again.
  b.say(group, 'missed')
  await expect.poll(() => b.heard().filter((text) => text === 'missed').length).toBe(2)

  const after = Math.max(...c.frames.map(({ id }) => Number(id)))
  const missed = await cleo.get('/api/chatApi/doGetChatMessages', { chatObjectId: group, after })
  expect(texts(missed.data.list)).toEqual(['missed'])
  const { data } = await anna.get('/api/teamApi/doGetTeamChat', { teamId: group, limit: 100 })
  const inOrder = (frames: typeof a.frames) =>
    [
      ...new Map(
        frames
          .filter(({ id, sendUserId }) => id && sendUserId)
          .map((frame) => [Number(frame.id), frame.message]),
      ),
    ]
      .sort(([one], [other]) => one - other)
      .map(([, message]) => message)
  expect(data.list.map(({ id }) => Number(id))).toEqual(data.list.map((_, n) => n + 1))
  expect(inOrder(a.frames)).toEqual(texts(data.list.slice(1)))
  expect([...inOrder(c.frames), 'missed']).toEqual(inOrder(a.frames))
})

test('who is muted, removed or never was in it neither speaks nor hears nor reads', async () => {
  const { anna, ben, cleo, eve } = await people({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
    eve: {},
  })
  // Eve is no fan, so nobody can draw her in.
  const group = await groupOf(anna, ben, cleo, eve)
  const [a, b, c, e] = await Promise.all([anna, ben, cleo, eve].map((one) => phoneOf(one)))
  await administer(async (context) => {
    await context.db.update(chatMember).set({ muted: true }).where(eq(chatMember.userId, ben.id))
    await tellChange(context, group)
    await sendOut(context, group, [cleo.id], '您已被移出群聊')
  })
  await expect
    .poll(() => b!.frames)
    .toMatchObject([{ jsonType: 'groupChanged' }, { jsonType: 'groupChanged' }])
  await expect
    .poll(() => c!.frames.at(-1))
    .toMatchObject({ jsonType: 5, message: '您已被移出群聊' })
  for (const phone of [b, c, e]) phone!.say(group, 'no')
  a!.say(group, 'forged', 'forged', { sendUserId: ben.id })
  a!.say(group, 'notice', 'notice', { messageType: 5 })
  a!.say(group, 'https://elsewhere.example/a.jpg', 'spy', { messageType: 2 })
  for (const phone of [a, b, c, e])
    await expect.poll(() => phone!.frames.at(-1)).toMatchObject({ jsonType: 'messageRefused' })
  a!.say(group, 'yes')
  await expect.poll(b!.heard).toEqual(['yes'])
  expect([c!.heard(), e!.heard()]).toEqual([[], []])

  await db.update(chat).set({ muted: true }).where(eq(chat.id, group))
  a!.say(group, 'still the owner')
  await expect.poll(b!.heard).toContain('still the owner')
  for (const outsider of [cleo, eve]) {
    const answers = await Promise.all([
      outsider.get('/api/teamApi/doGetTeamChat', { teamId: group }),
      outsider.get('/api/teamApi/doGetTeamPeopleList', { teamId: group }),
      outsider.get('/api/chatApi/doGetChatMessages', { chatObjectId: group }),
      outsider.postJson('/api/teamChatApi/addTeamChatPeople', { teamId: group, list: [] }),
    ])
    expect(answers.map(({ msg }) => msg)).toEqual(answers.map(() => '您不在该聊天中'))
  }
  const { data } = await ben.get('/api/teamApi/doGetTeamChat', { teamId: group })
  expect(data.gag).toBe(false)
})

test('a phone that sends faster than any person is stopped, and nobody else', async () => {
  const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
  const group = await groupOf(anna, ben)
  const [a, b] = await Promise.all([phoneOf(anna), phoneOf(ben)])
  for (let n = 0; n < 1000; n++) a.say(group, `flood ${n}`)
  const refused = () => a.frames.filter(({ jsonType }) => jsonType === 'messageRefused').length
  await expect.poll(() => refused() + a.heard().length, { timeout: 20_000 }).toBe(1000)
  expect(refused()).toBeGreaterThan(700)
  b.say(group, 'calm')
  await expect.poll(b.heard).toContain('calm')
})

test('two people have one conversation, and staff speak in it as their company', async () => {
  const { shop, buyer } = await people({ shop: { account: { sysLevel: '0' } }, buyer: {} })
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  const open = async (one: Person, other: Person, asShop = false) =>
    (await one.post('/api/chatApi/doGetChatObject', { needContactId: other.id, asShop })).data
  const [mine, theirs] = await Promise.all([open(buyer, shop), open(clerk, buyer, true)])
  expect(theirs).toMatchObject({
    chatObjectId: mine.chatObjectId,
    userId: shop.id,
    userName: 'shop',
  })
  const phones = await Promise.all([phoneOf(shop), phoneOf(clerk), phoneOf(buyer)])
  const long = '长'.repeat(5000)
  phones[1].say(mine.chatObjectId, long)
  for (const phone of phones) await expect.poll(phone.heard).toEqual([long])
  expect(phones[2].frames[0]).toMatchObject({
    chatType: 1,
    sendUserId: shop.id,
    sendUserName: 'shop',
  })

  const unread = async () => {
    const rows = await db.select().from(chatMember).where(eq(chatMember.chatId, mine.chatObjectId))
    const { lastPlace, readPlace } = rows.find(({ userId }) => userId === buyer.id)!
    return lastPlace - readPlace
  }
  expect(await unread()).toBe(1)
  // A phone can't have read what wasn't said yet.
  phones[2].send({ jsonType: '2', chatObjectId: mine.chatObjectId, id: 99 })
  await expect.poll(async () => (await writeReads(db), unread())).toBe(0)
})

test('a phone that stands open while its user is hired comes back to speak for the company', async () => {
  const { shop, buyer, clerk } = await people({
    shop: { account: { sysLevel: '0' } },
    buyer: {},
    clerk: {},
  })
  const { data } = await buyer.post('/api/chatApi/doGetChatObject', { needContactId: shop.id })
  const phone = await phoneOf(clerk)
  // What else becomes of them leaves the line as it is.
  await changeAccount(db, clerk.id, { name: '小雅' })
  await expect.poll(() => phone.frames).toHaveLength(1)
  expect(phone.isClosed()).toBe(false)
  await changeAccount(db, clerk.id, { sysLevel: '88', companyId: shop.id })
  await expect.poll(phone.isClosed).toBe(true)
  expect(phone.frames.at(-1)).toMatchObject({ jsonType: 'account', companyId: shop.id })
  const [again, customer] = await Promise.all([phoneOf(clerk), phoneOf(buyer)])
  again.say(data.chatObjectId, '您好')
  await expect.poll(customer.heard).toEqual(['您好'])
})

test('whoever was barred reaches nobody any more by messages or new groups, and orders go on', async () => {
  const { seller, fan } = await people({
    seller: { products: 1, follows: ['fan'] },
    fan: { follows: ['seller'], canSpend: 500 },
  })
  const open = async (one: Person, needContactId: string) =>
    (await one.post('/api/chatApi/doGetChatObject', { needContactId })).data.chatObjectId
  const talk = await open(fan, seller.id)
  const common = await groupOf(seller, fan)
  const phones = await Promise.all([phoneOf(seller), phoneOf(fan)])
  phones[1].say(talk, '在吗')
  await expect.poll(phones[0].heard).toEqual(['在吗'])

  await seller.post('/api/friendsApi/addBlacklist', { friendId: fan.id })
  phones[1].say(talk, '为什么不回')
  await expect
    .poll(() => phones[1].frames.map(({ message }) => message))
    .toContain('对方未接收该消息')
  await fan.postJson('/api/teamChatApi/addTeamChat', { list: seller.id })
  const groups = await seller.get('/api/teamChatApi/doGetMyTeamChatList')
  expect(groups.data.list.map(({ teamId }) => teamId)).toEqual([common])
  phones[1].say(common, '群里好')
  await expect.poll(phones[0].heard).toEqual(['在吗', '群里好'])
  expect(await ordered(fan, seller)).toBeTruthy()
  phones[0].say(talk, '订单已发')
  await expect.poll(phones[1].heard).toContain('订单已发')
})

test('whoever has given up the account is reached no more, and what was said stays', async () => {
  const { shop, fan } = await people({ shop: {}, fan: {} })
  const asked = await fan.post('/api/chatApi/doGetChatObject', { needContactId: shop.id })
  const { chatObjectId } = asked.data
  const phone = await phoneOf(fan)
  phone.say(chatObjectId, '在吗')
  await expect.poll(phone.heard).toEqual(['在吗'])
  await shop.post('/api/loginApi/logOut', { userId: '', token: '', removeAccount: true })
  const refused = () => phone.frames.filter(({ message }) => message === '该用户已注销').length
  phone.say(chatObjectId, '还在吗')
  await expect.poll(refused).toBe(1)
  await moveClock(6 * 24 * 3600_000)
  phone.say(chatObjectId, '人呢')
  await expect.poll(refused).toBe(2)
  const { data } = await fan.post('/api/chatApi/doGetChatObject', { chatObjectId })
  expect(data.list.map(({ message }) => message)).toEqual(['在吗'])
})

test('whom staff bar reaches their company no more, until its head lifts that', async () => {
  const { shop, fan } = await people({ shop: { account: { sysLevel: '0' } }, fan: {} })
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  const asked = await fan.post('/api/chatApi/doGetChatObject', { needContactId: shop.id })
  const [phone, boss] = await Promise.all([phoneOf(fan), phoneOf(shop)])
  await clerk.post('/api/friendsApi/addBlacklist', { friendId: fan.id })
  phone.say(asked.data.chatObjectId, '骗子')
  await expect.poll(() => phone.frames.at(-1)?.message).toBe('对方未接收该消息')
  const { data } = await shop.get('/api/friendsApi/doGetMyFriendList', { type: '2' })
  expect(data.blacklist.map(({ followUserId }) => followUserId)).toEqual([fan.id])
  await shop.post('/api/friendsApi/deleteBlacklist', { friendId: fan.id })
  phone.say(asked.data.chatObjectId, '对不起')
  await expect.poll(boss.heard).toEqual(['对不起'])
})

test('a colleague whom staff bar still reaches the boss', async () => {
  const { shop } = await people({ shop: { account: { sysLevel: '0' } } })
  const employee = { account: { sysLevel: '88', companyId: shop.id } }
  const { clerk, other } = await people({ clerk: employee, other: employee })
  const asked = await other.post('/api/chatApi/doGetChatObject', { needContactId: shop.id })
  const [phone, boss] = await Promise.all([phoneOf(other), phoneOf(shop)])
  await clerk.post('/api/friendsApi/addBlacklist', { friendId: other.id })
  phone.say(asked.data.chatObjectId, '我明天请假')
  await expect.poll(boss.heard).toEqual(['我明天请假'])
})

test('the list of groups tells the last message and what is unread', async () => {
  const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
  const group = await groupOf(anna, ben)
  const phone = await phoneOf(anna)
  phone.say(group, 'hello')
  await expect.poll(phone.heard).toEqual(['hello'])
  const { data } = await ben.get('/api/teamChatApi/doGetMyCreateTeamChatList', {
    createUserId: anna.id,
  })
  const row = { teamId: group, teamName: 'anna的群聊', num: 2, readNum: 1 }
  expect(data.list).toMatchObject([{ ...row, sendName: 'anna', lastMessage: 'hello', lastType: 1 }])
  expect((await anna.get('/api/teamChatApi/doGetMyTeamChatList')).data.list[0]!.readNum).toBe(0)
})

/** From now on the database fails at "never", and the first time at "once". */
async function breakDatabase() {
  // A sequence keeps counting when its transaction is undone.
  await db.execute(sql`create sequence tries`)
  await db.execute(sql`create function fail() returns trigger language plpgsql as $$ begin
    if new.body = 'never' or (new.body = 'once' and nextval('tries') = 1) then
      raise exception 'broken';
    end if;
    return new;
  end $$`)
  await db.execute(
    sql`create trigger fails before insert on message for each row execute function fail()`,
  )
}

test('after an error nothing overtakes: the phone comes back with all of it, until one message is given up', async () => {
  const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
  const group = await groupOf(anna, ben)
  const b = await phoneOf(ben)
  await breakDatabase()
  const lines = ['first', 'once', 'second', 'never', 'third']
  /** As phones do: whatever wasn't answered goes out again on each new connection, in its order. */
  const unanswered = new Set(lines)
  const refused: string[] = []
  let connections = 0
  while (unanswered.size) {
    expect(++connections).toBeLessThan(9)
    const a = await phoneOf(anna)
    for (const line of unanswered) a.say(group, line)
    await expect.poll(() => a.isClosed() || a.frames.length >= unanswered.size).toBe(true)
    for (const { jsonType, key } of a.frames) {
      unanswered.delete(key)
      if (jsonType === 'messageRefused') refused.push(key)
    }
  }
  await expect.poll(b.heard).toContain('third')
  expect([...new Set(b.heard())]).toEqual(['first', 'once', 'second', 'third'])
  expect(refused).toEqual(['never'])
})

test('what a phone said just before it left is stored', async () => {
  const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
  const group = await groupOf(anna, ben)
  const [a, b] = await Promise.all([phoneOf(anna), phoneOf(ben)])
  const lines = Array.from({ length: 20 }, (_, n) => `bye ${n}`)
  for (const line of lines) a.say(group, line)
  await a.close()
  await expect.poll(b.heard).toEqual(lines)
})

// The embedded database belongs to one process.
test.skipIf(!concurrent)('a message reaches phones at another process', async () => {
  vi.resetModules()
  const { startServer } = await import('../../start')
  const second = await startServer()
  try {
    const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
    const group = await groupOf(anna, ben)
    const [a, b] = await Promise.all([phoneOf(anna), phoneOf(ben, second.port)])
    a.say(group, 'there')
    b.say(group, 'and back')
    for (const phone of [a, b])
      await expect.poll(() => phone.heard().sort()).toEqual(['and back', 'there'])
  } finally {
    await second.stop()
  }
})
