import { expect, test } from 'vitest'
import { joinBy } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people } = await testServer()

async function found(captain: Person, member: Person, teamName: string) {
  await captain.post('/api/teamApi/addTeam', {
    head: '/media/a.jpg',
    teamName,
    description: '一起卖好货',
    publishPermission: 0,
    invitationPermission: 1,
  })
  const { data } = await captain.get('/api/teamApi/doGetMyTeamList', { type: '1' })
  const { teamId } = data.list.find((team) => team.teamName === teamName)!
  await joinBy(captain, member, teamId)
  return teamId
}

/** 红 in S, five pieces. */
const size = { color: '红', size: 'S', sizeType: '1', sizeTotal: 1, skuStock: '5' } as const
const goods = {
  content: '羊毛大衣',
  type: 0 as const,
  images: '/media/a.jpg',
  marketPrice: 199,
  skuStockList: [size],
}

async function publish(who: Person, fields: object = {}) {
  const wish = { ...goods, ...fields }
  const reply = await who.postJson('/api/productAlbumApi/addProduct', wish)
  expect(reply).toMatchObject({ code: '0000000' })
  return reply.data.productId
}
const albumOf = async (viewer: Person, owner: Person) => {
  const asked = { friendUserId: owner.id }
  const { data } = await viewer.get('/api/productAlbumApi/doGetUseProductAlbumList', asked)
  return data.list.map(({ id }) => id)
}
const teamPosts = async (viewer: Person, teamId: string) =>
  (await viewer.get('/api/teamApi/doGetTeamProductList', { teamId, queryType: '0' })).data.list

test('an own post goes into teams itself: customers have one offer, however often it is synced', async () => {
  const { seller, ben, fan } = await people({ seller: {}, ben: {}, fan: { follows: ['seller'] } })
  const [one, two] = [await found(seller, ben, '杭州'), await found(seller, ben, '广州')]
  await ben.post('/api/teamApi/updateTeamSync', { teamId: one, isSync: '1' })
  const id = await publish(seller)
  await seller.post('/api/teamApi/addTeamLabel', { teamId: one, labelName: '大衣' })
  const labels = () => seller.get('/api/teamApi/doGetTeamLabelList', { teamId: one })
  const { teamLabelId } = (await labels()).data.list[0]!

  // What an editor that knew no better sends along changes nothing.
  const synced = { sourceProductId: id, content: '改过', marketPrice: 1 }
  expect(await publish(seller, { ...synced, teamIds: [one] })).toBe(id)
  await publish(seller, { ...synced, teamIds: [one, two] })
  await publish(seller, { ...synced, teamIds: [one], teamLabelId })
  expect(await albumOf(fan, seller)).toEqual([id])
  for (const teamId of [one, two])
    expect(await teamPosts(ben, teamId)).toMatchObject([{ id, content: '羊毛大衣' }])
  expect((await labels()).data.list).toMatchObject([{ num: 1 }])
  expect(await albumOf(ben, ben)).toHaveLength(1)

  await seller.post('/api/productAlbumApi/updateAlbumState', { id, state: '0' })
  const wish = { ...goods, sourceProductId: id, teamIds: [two] }
  const late = await seller.postJson('/api/productAlbumApi/addProduct', wish)
  expect(late.msg).toBe('请先重新上架')
})
