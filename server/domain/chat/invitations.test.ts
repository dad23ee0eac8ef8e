/*
 * Runs the invitation rules against a test server, mostly through the HTTP routes that phones use.
 * A card is the key that one member hands out for one group; the tests follow it through changed
 * rights, leaving, removal, dismissal from a company and barring. Success is often shown
 * indirectly: whoever gets a card of their own must be a member. The tests build their own people
 * and groups, and only the last steps of the dismissal test and the concurrent test touch the
 * database directly.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { groupOf, joinBy } from '../../../tests/chatPhone'
import { ask, type Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { chat, chatMember } from '../../db/schema'

const { people, origin, db, codeOf, concurrent } = await testServer()
/**
 * Static imports would be evaluated before testServer has run; these modules load after it.
 */
const { transaction } = await import('../../db/transaction')
const { endFormerSeats } = await import('./settings')
const ended = '该邀请已失效，请联系群主'

/** An owner and a member in a group, whose cards are `own` and `theirs`, and somebody outside. */
async function invited() {
  const all = await people({ anna: {}, ben: { follows: ['anna'] }, cleo: { follows: ['anna'] } })
  const { anna, ben } = all
  const teamId = await groupOf(anna, ben)
  // Gives undefined where the server refuses, which the tests use as a sign that somebody may not
  // invite.
  const cardOf = async (one: Person) =>
    (await one.get('/api/shareApi/doGetInvitation', { teamId })).data?.key
  // Somebody who is already a member also gets 'joined', as joinInvited returns early for them
  // without looking at the key.
  const join = async (one: Person, key = '') => {
    const { code, msg } = await one.post('/api/shareApi/joinGroup', { teamId, key })
    return code === '0000000' ? 'joined' : msg
  }
  const remove = (one: Person) =>
    anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: one.id })
  // With 1 ben loses the right to invite, with 0 he has it again.
  const rule = (invitationPermission: 0 | 1) =>
    anna.post('/api/teamApi/updateTeam', { teamId, invitationPermission })
  // The first request stores a key and later ones return the same, so these stay valid until
  // something ends them.
  const cards = { own: await cardOf(anna), theirs: await cardOf(ben) }
  return { ...all, ...cards, teamId, cardOf, join, remove, rule }
}

test('nobody comes in by knowing a group and its members, and a stranger learns no ids', async () => {
  const { anna, ben, cleo, own, teamId, cardOf, join } = await invited()
  // What a card said before it had a key.
  const old = { teamId, userId: anna.id } as never
  expect((await cleo.post('/api/shareApi/joinGroup', old)).msg).toBe(ended)
  expect(await cardOf(cleo)).toBeUndefined()
  // The last guess is a real key with one character too many: only an exact match counts.
  for (const guess of ['', 'null', anna.id, ben.id, `${own}0`])
    expect(await join(cleo, guess)).toBe(ended)
  // Asks without a token, as a stranger who merely opened the link.
  const look = async (key: string) =>
    (await ask(origin, 'GET', '/api/shareApi/doGetShared', { kind: 'team', id: teamId, key })).data
  expect(await look('')).toMatchObject({ members: 2, invited: false })
  expect(await look(own)).toMatchObject({ members: 2, invited: true })
  // A run of ten digits would be an id that slipped into the answer.
  expect(JSON.stringify(await look(own))).not.toMatch(/\d{10}/)

  // Cards that were made one after the other hold both.
  expect(await cardOf(anna)).toBe(own)
  expect(await join(cleo, own)).toBe('joined')
  // Each member has a separate key, so ending the invitations of one leaves those of the others
  // alone.
  expect(await cardOf(cleo)).not.toBe(own)
})

test('an invitation ends for good with its member’s right to invite, or their stay', async () => {
  const { ben, cleo, own, theirs, teamId, cardOf, join, rule } = await invited()
  await rule(1)
  expect(await join(cleo, theirs)).toBe(ended)
  expect(await cardOf(ben)).toBeUndefined()
  // Giving the right back must not revive the old key, which was erased and not just suspended;
  // ben gets a new one below.
  await rule(0)
  expect(await join(cleo, theirs)).toBe(ended)
  const anew = await cardOf(ben)
  await ben.post('/api/teamApi/exitTeam', { teamId })
  expect(await join(cleo, anew)).toBe(ended)
  // Who left by themselves may come back.
  expect(await join(ben, own)).toBe('joined')
  // Ben is a member again, but his new seat doesn't bring back the key of his former one.
  expect(await join(cleo, anew)).toBe(ended)
})

test('who was removed stays out until a member adds them or the owner grants it', async () => {
  const { anna, ben, cleo, own, theirs, teamId, cardOf, join, remove } = await invited()
  expect(await join(cleo, own)).toBe('joined')
  const kept = await cardOf(cleo)
  await remove(cleo)
  // The cards of anna and ben still work for others. What stops cleo is the record of her removal,
  // which letsIn checks besides the key.
  for (const key of [own, theirs, kept]) expect(await join(cleo, key)).toBe(ended)
  expect(
    await cleo.get('/api/shareApi/doGetShared', { kind: 'group', id: teamId, key: own }),
  ).toMatchObject({ data: { joined: false, invited: false } })

  // Applying alone changes nothing; the removal holds until the owner grants the application.
  const application = { friendUserId: anna.id, remark: 'sorry' }
  await cleo.post('/api/teamChatApi/applyJoinGroup', application)
  expect(await join(cleo, own)).toBe(ended)
  const grant = { id: cleo.id, teamId, state: '2' } as const
  await anna.post('/api/teamChatApi/examineApplyJoinGroup', grant)
  expect(await cardOf(cleo)).toBeTruthy()
  // Leaving by oneself is no removal, so the card that was refused before the grant works now.
  await cleo.post('/api/teamApi/exitTeam', { teamId })
  expect(await join(cleo, own)).toBe('joined')

  await remove(ben)
  expect(await join(ben, own)).toBe(ended)
  // Being added by a member lifts a removal just as the owner's grant does.
  const list = [{ id: ben.id, name: 'ben' }]
  await anna.postJson('/api/teamChatApi/addTeamChatPeople', { teamId, list })
  expect(await cardOf(ben)).toBeTruthy()
})

test('staff don’t bring a removed company back by its card', async () => {
  const { anna, shop } = await people({
    anna: {},
    shop: { account: { sysLevel: '0' }, follows: ['anna'] },
  })
  // Made in a second call because the clerk's account needs the id of the shop.
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  const teamId = await groupOf(anna, shop)
  await anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: shop.id })
  // The clerk was never removed in person; the removal of the company counts for its staff too.
  expect((await joinBy(anna, clerk, teamId)).msg).toBe(ended)
})

test('who was dismissed is out of the company’s groups, and no card of its own lets them back', async () => {
  const { shop, anna, cleo } = await people({
    shop: { account: { sysLevel: '0' }, follows: ['anna'] },
    anna: { follows: ['shop'] },
    cleo: {},
  })
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  await clerk.post('/api/friendsApi/followUser', { friendUserId: shop.id })
  const cardOf = async (one: Person, teamId: string) =>
    (await one.get('/api/shareApi/doGetInvitation', { teamId })).data.key
  /** Where the clerk is a member, where only the company is, and where it is a guest. */
  const groups = [
    await groupOf(shop, anna, clerk),
    await groupOf(shop, anna),
    await groupOf(anna, shop),
  ]
  // Fetched while the clerk still works there. In the second and third group the clerk has no
  // seat, so these are cards of the company's seat.
  const cards = await Promise.all(groups.map((teamId) => cardOf(clerk, teamId)))
  await shop.post('/api/companyApi/deleteStaffUser', { staffId: clerk.id })

  // A fresh login after the dismissal, so that the refusals below don't come from an outdated
  // session.
  const { phone } = clerk
  await ask(origin, 'POST', '/api/loginApi/sendCode', { phone, type: '3' })
  const proof = { phone, code: await codeOf(phone), loginType: '2' }
  const { token } = (await ask(origin, 'POST', '/api/loginApi/appLogin', proof)).data
  // Here place is an index into groups and cards, and who is a token.
  const enters = async (who: string, place: number, key: string) =>
    (
      await ask(
        origin,
        'POST',
        '/api/shareApi/joinGroup',
        { teamId: groups[place], key },
        { token: who },
      )
    ).msg
  for (const [place, teamId] of groups.entries()) {
    const talk = await ask(origin, 'GET', '/api/teamApi/doGetTeamChat', { teamId }, { token })
    expect(talk.msg).toBe('您不在该聊天中')
    // Whoever got it from the clerk doesn't come in either.
    for (const who of [token, cleo.user.token])
      expect(await enters(who, place, cards[place]!)).toBe(ended)
    // One of a company that somebody has left isn't for them, whenever it was made.
    expect(await enters(token, place, await cardOf(shop, teamId))).toBe(ended)
  }
  // The second group belongs to the company, so even the card of anna, who never employed the
  // clerk, is refused. In the third the company is only a guest, and there her card lets the clerk
  // in.
  expect(await enters(token, 1, await cardOf(anna, groups[1]!))).toBe(ended)
  expect(await enters(token, 2, await cardOf(anna, groups[2]!))).toBe('操作成功')

  // An older version left them there; whom the company has let in since stays.
  const seat = { userId: clerk.id, readPlace: 0 }
  // Put in by hand, since the routes no longer leave such seats. Only joinTime tells them apart:
  // the first lies before the dismissal, the second after it.
  await db.insert(chatMember).values([
    { ...seat, chatId: groups[0]!, joinTime: new Date(0) },
    { ...seat, chatId: groups[1]!, joinTime: new Date() },
  ])
  await transaction(db, endFormerSeats)
  const seats = await db.select().from(chatMember).where(eq(chatMember.userId, clerk.id))
  // The second seat was inserted above and the third came from joining by anna's card. Both sides
  // are sorted because the query sets no order.
  expect(seats.map(({ chatId }) => chatId).toSorted()).toEqual(groups.slice(1).toSorted())
})

test.runIf(concurrent)('nobody slips back in while being removed', async () => {
  const { ben, own, teamId, join, remove } = await invited()
  const moment = () => new Promise((over) => setTimeout(over, 300))
  // Whatever counts the members waits until this ends: the removal stands still halfway.
  const { removed, joined } = await db.transaction(async (held) => {
    // Holds the group's row, so the removal gets stuck on it. It must not be awaited in here, or
    // both would wait forever.
    await held.select().from(chat).where(eq(chat.id, teamId)).for('update')
    const removal = remove(ben)
    // Lets the removal reach the lock first, so that the join queues behind it.
    await moment()
    const joining = join(ben, own)
    await moment()
    // Wrapped in an object, because a bare promise returned from an async function is awaited, and
    // the transaction would never end.
    return { removed: removal, joined: joining }
  })
  expect((await removed).code).toBe('0000000')
  // This needs joinInvited to queue before it looks for a seat: otherwise it would still find
  // ben's and report success.
  expect(await joined).toBe(ended)
})

test('neither somebody who was barred nor somebody who was muted comes back by a friend’s invitation', async () => {
  const { anna, ben, eve, dora } = await people({
    anna: {},
    ben: { follows: ['anna'] },
    eve: {},
    dora: { follows: ['anna'] },
  })
  const group = await groupOf(anna, ben, dora)
  await anna.post('/api/friendsApi/addBlacklist', { friendId: eve.id })
  // The owner's bar is checked before the key, hence another answer than for an ended card.
  expect((await joinBy(ben, eve, group)).msg).toBe('对方未接收您的申请')
  const wish = { friendUserId: anna.id, remark: '骗子店铺' }
  expect((await eve.post('/api/teamChatApi/applyJoinGroup', wish)).msg).toBe('对方未接收您的申请')

  const muted = { teamId: group, list: [dora.id] }
  await anna.postJson('/api/teamChatApi/updateTeamChat', muted)
  // Dora leaves by herself, so no removal stands against her; being muted must be enough to keep
  // her out.
  await dora.post('/api/teamApi/exitTeam', { teamId: group })
  expect((await joinBy(ben, dora, group)).code).not.toBe('0000000')
})
