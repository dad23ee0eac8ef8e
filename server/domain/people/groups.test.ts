import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'

const { people } = await testServer()

test('a group holds those who were put there, and the default one all the others', async () => {
  const follows = { follows: ['seller'] }
  const made = await people({ seller: {}, a: follows, b: follows, c: follows, stranger: {} })
  const { seller, a, b, c } = made
  const friendIds = [b.id, made.stranger.id]
  const form = { groupName: '老客户', type: '2', friendIds, pricePermissions: '1' } as const
  await seller.postJson('/api/friendsApi/addGroupNameJson', form)
  const { data } = await seller.get('/api/friendsApi/doGetMyFriendList', { type: '2' })
  const groups = data.list.map(({ list }) =>
    list.map(({ followUserId }) => followUserId).toSorted(),
  )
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
    expect(all.data.list).toHaveLength(3)
    const marked = all.data.list.flatMap(({ userId, select }) => (select ? userId : []))
    expect(marked.toSorted()).toEqual([...here].toSorted())
  }
})
