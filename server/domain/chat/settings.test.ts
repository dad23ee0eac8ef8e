/*
 * Drives a running server through its HTTP API as several people at once, and checks who may see,
 * change, join, leave or end group chats and teams. Tests build their own people and groups, so
 * they share one server and one database without reading each other's rows. Replies are judged by
 * `code` or `msg`; a refusal is an ordinary reply, not an exception. What open phones receive
 * comes apart from the reply, so frames are polled for rather than read once.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { chatTextOf } from '@contract/rules/chat'
import { chatPhone, groupOf, joinBy } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { db, origin, people } = await testServer()
/**
 * A static import would be evaluated before `testServer()` has run; this one waits until the
 * server stands.
 */
const { chatMember } = await import('../../db/schema')
const phoneOf = (one: Person) => chatPhone(one, Number(new URL(origin).port))

/** The words with which a phone was sent out of a group. */
const endOf = ({ frames }: Awaited<ReturnType<typeof phoneOf>>) =>
  frames.find(({ jsonType }) => jsonType === 5)?.message

/** An owner, an assistant and two members. */
async function groupOfFour() {
  // `fansAmong` drops whoever doesn't follow the one who adds them, so the three follow anna
  // before the group is made.
  const all = await people({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
    dora: { follows: ['anna'] },
  })
  const { anna, ben, cleo, dora } = all
  const teamId = await groupOf(anna, ben, cleo, dora)
  const promoted = { teamId, memberUserId: ben.id, role: '1' } as const
  // Checked here, so that a failed promotion shows at once and not as a puzzling list of rights
  // later on.
  expect((await anna.post('/api/teamApi/updateTeamMemberRole', promoted)).code).toBe('0000000')
  return { ...all, teamId }
}

test('who may change what in a group chat', async () => {
  const { anna, ben, cleo, dora, teamId } = await groupOfFour()
  // The order of the keys is the order in which the acts run. `close` must stay last, or the acts
  // after it would meet a group that has ended.
  const does = {
    notice: (one: Person) => one.post('/api/teamApi/updateTeam', { teamId, notice: 'soon' }),
    rule: (one: Person) =>
      one.post('/api/teamApi/updateTeam', {
        teamId,
        publishPermission: 0,
        invitationPermission: 1,
      }),
    muteAll: (one: Person) =>
      one.post('/api/teamChatApi/updateTeamChatNoTalking', { teamId, gag: 0 }),
    // The list is the full set of muted people, so an empty one mutes nobody and leaves the group
    // as it was for the next person.
    mute: (one: Person) => one.postJson('/api/teamChatApi/updateTeamChat', { teamId, list: [] }),
    role: (one: Person) =>
      one.post('/api/teamApi/updateTeamMemberRole', { teamId, memberUserId: dora.id, role: '0' }),
    remove: (one: Person) =>
      one.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: dora.id }),
    removeOwner: (one: Person) =>
      one.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: anna.id }),
    pin: (one: Person) => one.post('/api/teamApi/updateTeamTop', { teamId, isTop: 1 }),
    close: (one: Person) => one.post('/api/teamApi/closeTeam', { teamId }),
  }
  // Tries the acts one after another, since they change the same group, and collects the names of
  // those that were accepted.
  const allowed = async (one: Person) => {
    const done = []
    for (const [name, act] of Object.entries(does))
      if ((await act(one)).code === '0000000') done.push(name)
    return done
  }
  // The plain member goes first, while the group is whole: pinning concerns only their own list,
  // and nothing else is granted.
  expect(await allowed(cleo)).toEqual(['pin'])
  // `mayRemove` compares roles: ben with '1' stands above dora with '0', but not above the owner.
  // This run really removes dora.
  expect(await allowed(ben)).toEqual(['notice', 'rule', 'remove', 'pin'])
  // Dora is out by now, so even pinning, which cleo was allowed, is refused.
  expect(await allowed(dora)).toEqual([])
  expect((await anna.post('/api/teamApi/exitTeam', { teamId })).msg).toContain('群主不能退出')
  // Setting the role of dora and removing her still succeed though she is gone. The owner can't
  // remove herself, because `mayRemove` rejects one's own id.
  expect(await allowed(anna)).toEqual(Object.keys(does).filter((name) => name !== 'removeOwner'))
  const { data } = await ben.get('/api/teamChatApi/doGetMyCreateTeamChatList', {
    createUserId: anna.id,
  })
  expect(data.list).toEqual([])
})

test('whoever joins while a group ends is in no group afterwards', async () => {
  const guests = Array.from({ length: 12 }, (_, n) => [`guest${n}`, {}])
  const { anna, ...others } = await people({ anna: {}, ...Object.fromEntries(guests) })
  const teamId = await groupOf(anna!)
  const { key } = (await anna!.get('/api/shareApi/doGetInvitation', { teamId })).data
  // The replies to joining are not checked: a guest may come before the end or after it, and both
  // are fine as long as no seat remains.
  const join = (one: Person) => one.post('/api/shareApi/joinGroup', { teamId, key })
  const all = Object.values(others)
  // All thirteen requests are under way together. `takeIn` waits for its turn in `oneByOne` before
  // it looks at the group, which keeps a late guest from getting a seat in a group that is ending.
  const [ended] = await Promise.all([
    anna!.post('/api/teamApi/closeTeam', { teamId }),
    ...all.map(join),
  ])
  expect(ended.code).toBe('0000000')
  // Counted in the table itself, because a leftover seat in an ended group need not show in any
  // reply.
  expect(await db.$count(chatMember, eq(chatMember.chatId, teamId))).toBe(0)
})

test('muting names everybody who is muted; an open room hears of it, and of its end', async () => {
  const { anna, ben, cleo, dora, teamId } = await groupOfFour()
  const [c, d] = await Promise.all([phoneOf(cleo), phoneOf(dora)])
  const mute = (...list: string[]) =>
    anna.postJson('/api/teamChatApi/updateTeamChat', { teamId, list })
  const muted = async () => {
    const { data } = await anna.get('/api/teamApi/doGetTeamPeopleList', { teamId })
    // `gag` is the reverse of its name: `membersOf` sends `!member.muted`, so false marks a muted
    // person.
    return data.list.filter(({ gag }) => !gag).map(({ userId }) => userId)
  }
  await mute(anna.id, ben.id, cleo.id)
  // Anna was named too but isn't muted, being the owner. Both sides are sorted because members
  // come by role and time of joining, not by id.
  expect((await muted()).sort()).toEqual([ben.id, cleo.id].sort())
  await mute(cleo.id)
  // The new list replaces the old one: ben, who is no longer named, may speak again.
  expect(await muted()).toEqual([cleo.id])
  await expect.poll(() => c.frames.at(-1)).toMatchObject({ jsonType: 'groupChanged' })

  await anna.post('/api/teamChatApi/updateTeamChatNoTalking', { teamId, gag: 1 })
  const gagOf = async (one: Person) =>
    (await one.get('/api/teamApi/doGetTeamChat', { teamId })).data.gag
  // With the whole group muted, `storeMessage` still lets through those whose role isn't '0'. So
  // anna and ben keep their voice, and dora loses hers without being muted by name.
  expect([await gagOf(anna), await gagOf(ben), await gagOf(dora)]).toEqual([true, true, false])

  // Dora leaves by herself before the group ends, so `sendOut` should have no reason to show her
  // and she is no member when the end is announced.
  await dora.post('/api/teamApi/exitTeam', { teamId })
  await anna.post('/api/teamApi/closeTeam', { teamId })
  await expect.poll(() => endOf(c)).toBe('该群聊已解散')
  // Looked at only after cleo's frame has come; checked earlier, an empty list would prove little.
  expect(d.frames.filter(({ jsonType }) => jsonType === 5)).toEqual([])
})

test('a group ends with the account of its owner, and an open room hears of it', async () => {
  const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
  await groupOf(anna, ben)
  // The phone has to be open before the account goes, since frames reach open phones only.
  const b = await phoneOf(ben)
  await anna.post('/api/loginApi/logOut', {
    userId: anna.id,
    token: anna.user.token,
    removeAccount: true,
  })
  await expect.poll(() => endOf(b)).toBe('该群聊已解散')
})

test('staff find the groups of their company and those that they joined themselves', async () => {
  const { shop, eve } = await people({ shop: { account: { sysLevel: '0' } }, eve: {} })
  // Made by a second call, because the clerk's account needs the id that the shop got in the
  // first.
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  const [own, foreign] = await Promise.all([groupOf(shop), groupOf(eve)])
  const listed = async () => {
    const { data } = await clerk.get('/api/teamChatApi/doGetMyTeamChatList')
    return data.list.map(({ teamId }) => teamId).sort()
  }
  // The clerk has no seat in this group; it is listed because the company has one.
  expect(await listed()).toEqual([own])
  expect((await joinBy(eve, clerk, foreign)).code).toBe('0000000')
  expect(await listed()).toEqual([own, foreign].sort())
  const phone = await phoneOf(eve)
  phone.say(foreign, 'welcome')
  // Once the message is back on eve's phone it is stored, so the count below can't run ahead of
  // it.
  await expect.poll(phone.heard).toEqual(['welcome'])
  // That they came in is no news to them.
  const path = '/api/userInfoApi/doGetMyNumberOfNotifications'
  // If the group stood at place n, `takeIn` seats the clerk with `readPlace` n. The notice of
  // joining takes n + 1, and `say` moves along whoever had read up to n. The welcome takes n + 2
  // and is the single unread message.
  expect((await clerk.get(path)).data.messageNum).toBe(1)

  // An invitation names whoever is a member: the company.
  const whose = async (teamId: string) =>
    (await clerk.get('/api/teamApi/doGetMyTeamDetail', { teamId })).data.userId
  expect([await whose(own), await whose(foreign)]).toEqual([shop.id, clerk.id])
})

test('staff keep the groups of their company by its role, and only its head ends or leaves them', async () => {
  const { shop, eve } = await people({
    shop: { account: { sysLevel: '0' }, follows: ['eve'] },
    eve: {},
  })
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  // The clerk follows the shop, and the shop follows eve, so that each can be added to the other's
  // group below.
  await clerk.post('/api/friendsApi/followUser', { friendUserId: shop.id })
  // She was a member before she was hired.
  const own = await groupOf(shop, clerk)
  const foreign = await groupOf(eve, shop)
  const rename = { teamId: own, teamName: '老客群' }
  // The clerk's own seat is that of a plain member; the right to rename comes from the company's
  // role as owner.
  expect((await clerk.post('/api/teamApi/updateTeam', rename)).code).toBe('0000000')
  expect((await clerk.post('/api/teamApi/closeTeam', { teamId: own })).msg).toBe(
    '您没有权限进行此操作',
  )

  const members = async (teamId: string) =>
    (await shop.get('/api/teamApi/doGetTeamPeopleList', { teamId })).data.list.length
  await joinBy(eve, clerk, foreign)
  const leave = (teamId: string) => clerk.post('/api/teamApi/exitTeam', { teamId })
  // The answer was lost, so she taps again.
  for (const _ of [1, 2]) await leave(foreign)
  for (const _ of [1, 2]) await leave(own)
  // Leaving gives up the clerk's own seat and never the company's, even when asked twice. In `own`
  // the shop remains, which makes 1; in `foreign` eve and the shop remain, which makes 2.
  expect([await members(own), await members(foreign)]).toEqual([1, 2])
  const sync = { teamId: foreign, isSync: true } as const
  expect((await clerk.post('/api/teamApi/updateTeamSync', sync)).msg).toMatch('员工不能修改')
})

test('a search finds what was typed and never its markup', async () => {
  const { anna } = await people({ anna: {} })
  const group = await groupOf(anna)
  const phone = await phoneOf(anna)
  const typed = ['100%[微笑]wide', '<div>a_b</div>', 'Hello style']
  // The typed text also serves as the message's key, so the searches below can name their hits in
  // plain words.
  for (const text of typed) phone.say(group, chatTextOf(text, origin), text)
  // The die has the same message type as the picture after it; only the path in its body tells
  // them apart.
  phone.say(group, `${origin}/static/chat/emoji/touzi1.gif?1767283200000`, 'die', {
    messageType: 2,
  })
  phone.say(group, '/media/a.jpg', 'picture', { messageType: 2 })
  await expect.poll(() => phone.heard().length).toBe(5)
  const found = async (queryKey: string) => {
    const { data } = await anna.get('/api/teamApi/doGetTeamChat', { teamId: group, queryKey })
    return data.list.map(({ key }) => key)
  }
  // A hit must match both the stored body and the text with its markup taken out, so a word that
  // stands only in markup finds nothing.
  expect(await found('div')).toEqual(['<div>a_b</div>'])
  expect(await found('style')).toEqual(['Hello style'])
  expect(await found('hello')).toEqual(['Hello style'])
  expect(await found('a_b')).toEqual(['<div>a_b</div>'])
  // `messagesOf` escapes the wildcards of LIKE: '0%' becomes the pattern `%0\%%`. Unescaped, the
  // sign would match anything that follows a 0.
  expect(await found('0%')).toEqual(['100%[微笑]wide'])
  // The word stands in the die's path, but a search looks only at messages of the type
  // `messageTypes.text`.
  expect(await found('emoji')).toEqual([])

  const { data } = await anna.get('/api/teamApi/doGetTeamChatByImage', { teamId: group })
  expect(data.list.map(({ key }) => key)).toEqual(['picture'])
})

test('an applicant is admitted into one of the own groups, once', async () => {
  const { anna, ben, cleo, eve } = await people({ anna: {}, ben: {}, cleo: {}, eve: {} })
  const [group, foreign] = await Promise.all([groupOf(anna), groupOf(eve)])
  // One after the other, so that ben's application is the older one and the order of the list
  // below is certain.
  for (const one of [ben, cleo])
    await one.post('/api/teamChatApi/applyJoinGroup', { friendUserId: anna.id, remark: 'please' })
  const decide = (one: Person, id: string, teamId: string, state: '2' | '3') =>
    one.post('/api/teamChatApi/examineApplyJoinGroup', { id, teamId, state, shopRemark: 'full' })
  const { data } = await anna.get('/api/teamChatApi/doGetMyApplyJoinGroupList', { limit: 15 })
  expect(data.list).toMatchObject([{ id: ben.id, name: 'ben', remark: 'please' }, { id: cleo.id }])
  expect((await decide(eve, ben.id, foreign, '2')).msg).toBe('该申请已处理')
  // A refused choice of group leaves the application open, which the next line relies on.
  expect((await decide(anna, ben.id, foreign, '2')).msg).toBe('请选择您创建的群聊')
  expect((await decide(anna, ben.id, group, '2')).code).toBe('0000000')
  // Ben's application was settled by the line before, so a second decision can't turn his
  // admission into a refusal.
  expect((await decide(anna, ben.id, '', '3')).msg).toBe('该申请已处理')
  expect((await decide(anna, cleo.id, '', '3')).code).toBe('0000000')
  const asked = { friendUserId: anna.id }
  const answered = await cleo.get('/api/teamChatApi/doGetFriendGroupChatList', asked)
  expect(answered.data).toEqual({ state: '3', shopRemark: 'full' })
  const groupsFor = async (one: Person) => {
    const groups = await one.get('/api/teamChatApi/doGetMyCreateTeamChatList', {
      createUserId: anna.id,
    })
    return groups.data.list.map(({ teamId }) => teamId)
  }
  expect([await groupsFor(ben), await groupsFor(cleo)]).toEqual([[group], []])
  expect((await anna.get('/api/teamChatApi/doGetMyApplyJoinGroupTotal')).data.num).toBe(0)
})

test('a team is its captain’s to keep, and lists tell each what they may do there', async () => {
  const { anna, ben } = await people({ anna: {}, ben: { follows: ['anna'] } })
  const wish = { head: '/media/a.jpg', teamName: '秋装', description: '一起卖' }
  const rules = { publishPermission: 2, invitationPermission: 0 }
  await anna.post('/api/teamApi/addTeam', { ...wish, ...rules })
  const teamsOf = async (one: Person, which: object = {}) =>
    (await one.get('/api/teamApi/doGetMyTeamList', which)).data.list
  const [made] = await teamsOf(anna)
  const { teamId } = made!
  // The same name means two things: in the request `publishPermission` is the team's rule, here 2,
  // while in the list it says whether this person may publish, 1 for the owner.
  expect(made).toMatchObject({ teamName: '秋装', role: '2', publishPermission: 1, peopleNum: 1 })
  const list = [{ id: ben.id, name: 'ben' }]
  await anna.postJson('/api/teamChatApi/addTeamChatPeople', { teamId, list })
  await ben.post('/api/teamApi/updateTeamSync', { teamId, isSync: 1 })
  expect(await teamsOf(ben)).toMatchObject([
    { role: '0', isSync: 1, publishPermission: 0, invitationPermission: 1, peopleNum: 2 },
  ])
  // Into these a post can be put, and these stand in the list of group chats.
  expect(await teamsOf(ben, { type: '2' })).toEqual([])
  expect((await ben.get('/api/teamChatApi/doGetMyTeamChatList')).data.list).toEqual([])
  await anna.post('/api/teamApi/updateTeamMemberRole', { teamId, memberUserId: ben.id, role: '1' })
  // As an assistant ben now satisfies the publishing rule that shut him out as a plain member.
  expect(await teamsOf(ben, { type: '2' })).toHaveLength(1)
  // In a group chat an assistant may change such settings; in a team this stays with the captain.
  const renaming = await ben.post('/api/teamApi/updateTeam', { teamId, teamName: '冬装' })
  expect(renaming.msg).toBe('您没有权限进行此操作')
})

test('whoever is in a seller’s group needs no application; whoever is out may ask again', async () => {
  const { anna, ben, cleo } = await people({ anna: {}, ben: { follows: ['anna'] }, cleo: {} })
  const stands = async (one: Person) => {
    const path = '/api/teamChatApi/doGetFriendGroupChatList'
    // Joins state and remark into one string, so '3,满了' is a refusal with its reason and '2,' is
    // membership without a remark. It relies on the order of the fields in the reply.
    return Object.values((await one.get(path, { friendUserId: anna.id })).data).join()
  }
  const apply = (one: Person, remark: string) =>
    one.post('/api/teamChatApi/applyJoinGroup', { friendUserId: anna.id, remark })
  const waiting = async () => {
    const path = '/api/teamChatApi/doGetMyApplyJoinGroupList'
    return (await anna.get(path, {})).data.list.map(({ id, remark }) => [id, remark])
  }
  const decide = (one: Person, teamId: string, state: '2' | '3') =>
    anna.post('/api/teamChatApi/examineApplyJoinGroup', {
      id: one.id,
      teamId,
      state,
      shopRemark: '满了',
    })
  const teamId = await groupOf(anna, ben)
  // Ben never applied: his seat alone gives state 2.
  expect([await stands(ben), await stands(cleo)]).toEqual(['2,', '0,'])

  await apply(cleo, 'first')
  await decide(cleo, '', '3')
  expect(await stands(cleo)).toBe('3,满了')
  await apply(cleo, 'second')
  await apply(cleo, 'twice')
  // After a refusal one may apply anew, but a further application while one is waiting changes
  // nothing: 'second' stays, and 'twice' is not listed.
  expect([await stands(cleo), await waiting()]).toEqual(['1,', [[cleo.id, 'second']]])
  await decide(cleo, teamId, '2')
  expect(await stands(cleo)).toBe('2,')

  await anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: cleo.id })
  await ben.post('/api/teamApi/exitTeam', { teamId })
  // Being removed and leaving by oneself both lead back to state 0, also for cleo, whose
  // application had been accepted.
  expect([await stands(ben), await stands(cleo)]).toEqual(['0,', '0,'])
  await apply(cleo, 'third')
  await decide(cleo, teamId, '2')
  await anna.post('/api/teamApi/closeTeam', { teamId })
  expect(await stands(cleo)).toBe('0,')
})

test('whoever asks again after a lost reply has left a group, or ended it', async () => {
  const { anna, dora, teamId } = await groupOfFour()
  // Dora has to leave before anna ends the group. Within a pair the second request starts only
  // after the first was answered, as when a phone repeats itself.
  for (const ask of [
    () => dora.post('/api/teamApi/exitTeam', { teamId }),
    () => anna.post('/api/teamApi/closeTeam', { teamId }),
  ])
    expect([(await ask()).code, (await ask()).code]).toEqual(['0000000', '0000000'])
})
