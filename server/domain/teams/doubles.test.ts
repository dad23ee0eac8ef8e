import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { joinBy } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { db, people } = await testServer()
const { countOldRows } = await import('../../start')
const { post, sku } = await import('../../db/schema')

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
const stockOf = async (productId: string) =>
  (await db.select().from(sku).where(eq(sku.productId, productId))).map(({ stock }) => stock)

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

test('doubles that teams got once leave the shelf, and all that hangs on them goes over', async () => {
  const { seller, ben, fan } = await people({ seller: {}, ben: {}, fan: { follows: ['seller'] } })
  const [one, two] = [await found(seller, ben, '杭州'), await found(seller, ben, '广州')]
  await ben.post('/api/teamApi/updateTeamSync', { teamId: one, isSync: '1' })
  const id = await publish(seller)
  const double = async (sourceProductId: string, teamIds: string[]) => {
    const copy = await publish(seller, { teamIds })
    const source = { sourceUserId: seller.id, sourceProductId }
    await db.update(post).set(source).where(eq(post.id, copy))
    return copy
  }
  const first = await double(id, [one, two])
  // Of the copy, and into a team that has one.
  const second = await double(first, [one])
  const [last] = await teamPosts(ben, one)
  const { teamProductRecordId } = last!
  await ben.post('/api/teamApi/updateTeamProductLike', { teamProductRecordId, isLike: '1' })
  const said = { teamProductRecordId, type: '1', content: '好看' } as const
  await ben.post('/api/teamApi/addCommentsInfo', said)
  const sizes = { productId: first, list: [{ size: 'S', price: '150' }] }
  await seller.postJson('/api/shoppingMall/addShopProductA', sizes)
  const [bought] = await db.select().from(sku).where(eq(sku.productId, id))
  await db.update(sku).set({ stock: 3 }).where(eq(sku.id, bought!.id))
  // Of this pair only the copy is on the shelf: that is the one offer.
  const resting = await publish(seller)
  const alone = await double(resting, [two])
  await seller.post('/api/productAlbumApi/updateAlbumState', { id: resting, state: '0' })
  expect(await albumOf(fan, seller)).toEqual([alone, second, first, id])

  await Promise.all([countOldRows(db), countOldRows(db)])
  expect(await albumOf(fan, seller)).toEqual([alone, id])
  expect(await teamPosts(ben, one)).toMatchObject([{ id, likeNum: 1, commentsNum: 1 }])
  expect((await teamPosts(ben, two)).map((shown) => shown.id)).toEqual([alone, id])
  // Whoever received the copy has this post, and the mall sells from its stock.
  expect((await teamPosts(ben, one))[0]!.newProductId).not.toBe('')
  const mall = await fan.get('/api/shoppingMall/doGetProductList', { shopUserId: seller.id })
  const { shopProductId } = mall.data.list[0]!
  expect(await stockOf(shopProductId)).toEqual([3])
  const counted = [{ id: bought!.id, skuStock: '2', loadedStock: '3' }]
  await seller.postJson('/api/batchProductApi/updateProductSkuStockBySkuList', { list: counted })
  expect(await stockOf(shopProductId)).toEqual([2])

  // Nothing is gone, and what its seller puts back stays there from then on.
  const removed = await seller.get('/api/productAlbumApi/doGetRemovalOfProducts', {})
  expect(removed.data.list.map((gone) => gone.id)).toEqual([resting, second, first])
  await seller.post('/api/productAlbumApi/updateAlbumState', { id: first, state: '1' })
  await countOldRows(db)
  expect(await albumOf(fan, seller)).toEqual([alone, first, id])
  const off = sql`select from audience where owner_id = ${seller.id} and posts = 3`
  expect(await db.execute(off)).toMatchObject({ rows: [{}] })
})
