/*
 * Tests fan lists through the API, with people made afresh for each test. The first test follows
 * one group through the friend list, the group's own views and its editor, which must agree on the
 * members. The second compares what two shops see of the same four fans, who differ in whether
 * they have a note, a sent parcel or a name of their own.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { ordered, payFromWallet, ship } from '../../../tests/trading'

const { people } = await testServer()

test('a group holds those who were put there, and the default one all the others', async () => {
  const follows = { follows: ['seller'] }
  const made = await people({ seller: {}, a: follows, b: follows, c: follows, stranger: {} })
  const { seller, a, b, c } = made
  // The stranger is put into the group without following the seller, and must not turn up in any
  // of the lists below.
  const friendIds = [b.id, made.stranger.id]
  const form = { groupName: '老客户', type: '2', friendIds, pricePermissions: '1' } as const
  await seller.postJson('/api/friendsApi/addGroupNameJson', form)
  const { data } = await seller.get('/api/friendsApi/doGetMyFriendList', { type: '2' })
  const groups = data.list.map(({ list }) =>
    list.map(({ followUserId }) => followUserId).toSorted(),
  )
  // The default group comes first and holds the two fans whom nobody sorted.
  expect(groups).toEqual([[a.id, c.id].toSorted(), [b.id]])

  const [first, second] = data.list.map(({ groupId }) => groupId) as [string, string]
  for (const [groupId, here] of [
    [first, [a.id, c.id]],
    [second, [b.id]],
  ] as const) {
    const asked = { groupId, type: '2' } as const
    const inGroup = await seller.get('/api/friendsApi/doGetGroupUser', { groupId })
    expect(inGroup.data.list.map(({ userId }) => userId).toSorted()).toEqual([...here].toSorted())
    const setting = await seller.get('/api/friendsApi/jumpGroupSetting', asked)
    expect(setting.data.list).toHaveLength(here.length)
    const all = await seller.get('/api/friendsApi/jumpGroupAddUser', asked)
    // The editor offers all three fans whichever group is open; only the marks differ.
    expect(all.data.list).toHaveLength(3)
    const marked = all.data.list.flatMap(({ userId, select }) => (select ? userId : []))
    expect(marked.toSorted()).toEqual([...here].toSorted())
  }
})

test('a shop knows its customers by its own note or the name on a parcel, and nobody else does', async () => {
  const rich = { canSpend: 1000 }
  const fan = (name: string) => ({ ...rich, follows: ['seller', 'other'], account: { name } })
  const { seller, other, ...fans } = await people({
    seller: { products: 1 },
    other: {},
    noted: fan('用户0001'),
    buyer: fan('用户0002'),
    waiting: fan('用户0003'),
    named: fan('苏苏'),
  })
  // The buyer's parcel is sent, while the waiting one has paid but has no parcel on its way yet.
  // The third gets a parcel too, but has a chosen name, which a parcel's name must not replace.
  for (const one of [fans.buyer, fans.waiting, fans.named]) {
    const orderId = await ordered(one, seller)
    await payFromWallet(one, orderId)
    if (one !== fans.waiting) await ship(seller, orderId)
  }
  const note = { friendId: fans.noted.id, note: '张姐' }
  await seller.post('/api/friendsApi/updateFriendNote', note)
  const namesFor = async (shop: typeof seller, queryName = '') => {
    const { data } = await shop.get('/api/friendsApi/doGetMyFriendList', { type: '2', queryName })
    return data.list.flatMap(({ list }) => list.map(({ name }) => name)).toSorted()
  }
  // The note wins for the first fan, the parcel's name for the second; the third keeps the name
  // made from the phone until something is sent.
  expect(await namesFor(seller)).toEqual(['张姐', '林小满', '用户0003', '苏苏'].toSorted())
  // The search has to find the name shown here, although the account itself is called 用户0002.
  expect(await namesFor(seller, '小满')).toEqual(['林小满'])
  // The other shop has the same fans but neither note nor parcel, so it sees the account names.
  expect(await namesFor(other)).toEqual(['用户0001', '用户0002', '用户0003', '苏苏'].toSorted())
})
