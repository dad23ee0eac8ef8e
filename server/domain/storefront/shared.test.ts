/*
 * Calls the shared-link endpoint on a test server and checks what it gives to a guest, a friend
 * and the seller. Each test creates its own people, changes their goods or spaces through the API
 * and then reads the result through one GET route, where the kind decides whether the id means an
 * item, a saved list, a shop or a space. A null answer and a refusal with a message are separate
 * outcomes, and the tests keep them apart.
 */
import { expect, test } from 'vitest'
import { ask, type Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people, origin } = await testServer()

type Kind = 'goods' | 'front' | 'ranking' | 'album' | 'list' | 'space'
const path = '/api/shareApi/doGetShared'
/**
 * Goes out through no person, so the server sees a guest; `to` sends the same request as somebody
 * signed in.
 */
const toGuest = async (kind: Kind, id: string) =>
  (await ask(origin, 'GET', path, { kind, id })).data
const to = async (viewer: Person, kind: Kind, id: string) =>
  (await viewer.get(path, { kind, id })).data

test('a link shows a stranger what is public, at the public price, and nothing else', async () => {
  const { seller, friend } = await people({ seller: { products: 2, posts: 2 }, friend: {} })
  const [first, last] = seller.posts
  const product = seller.products[0]!
  const form = { content: '只给自己', images: ['/media/a.jpg'], marketPrice: 120 }
  // With this pair the product is null for a guest and missing from the friend's list, while the
  // seller still gets it.
  const visible = { type: 0, jurisdiction: '1' } as const
  const made = await seller.postJson('/api/productAlbumApi/addProduct', {
    ...form,
    ...visible,
    groupList: [],
    peopleList: [],
  })
  const hidden = made.data.productId
  // The hidden product stands between two visible ones, so the checks below also show that
  // dropping it leaves the order intact.
  const list = { list: [product.id, hidden, first!.id] }
  const { shareId } = (await seller.postJson('/api/shareApi/shareMyCollection', list)).data

  expect(await toGuest('goods', first!.id)).toMatchObject({
    ownerId: seller.id,
    goods: [{ isMall: false, text: first!.content, price: '199' }],
  })
  expect(await toGuest('goods', product.id)).toMatchObject({
    goods: [{ isMall: true, name: product.name, price: '159' }],
  })
  expect(await toGuest('goods', hidden)).toBeNull()
  const ids = async (kind: Kind, id: string) =>
    (await toGuest(kind, id)).goods.map((one: { id: string }) => one.id)
  expect(await ids('list', shareId)).toEqual([product.id, first!.id])
  expect(await ids('album', seller.id)).toEqual([last!.id, first!.id])
  // Only the set is compared here: sorting removes the front's own order, and relies on the seeded
  // products having ascending ids.
  expect((await ids('front', seller.id)).toSorted()).toEqual(seller.products.map(({ id }) => id))
  const popular = seller.products.map(({ id }) => id)
  await seller.postJson('/api/shopProductApi/updatePopularityProductSorting', { list: popular })
  expect(await ids('ranking', seller.id)).toEqual(popular)
  // The saved list keeps all three ids and is filtered for each reader: two for the friend, three
  // for the seller.
  expect((await to(friend, 'list', shareId))?.goods).toHaveLength(2)
  expect((await to(seller, 'list', shareId))?.goods).toHaveLength(3)
})

test('a guest is told that goods are gone, and asked to sign in for none of them', async () => {
  const { seller } = await people({ seller: { products: 1, posts: 1 } })
  const [post, product] = [seller.posts[0]!.id, seller.products[0]!.id]
  await seller.post('/api/productAlbumApi/deleteProductAlbum', { id: post })
  await seller.post('/api/batchProductApi/batchUpdateProductState', { productIdList: product })
  for (const id of [post, product])
    expect((await ask(origin, 'GET', path, { kind: 'goods', id })).msg).toBe('该商品已下架或不存在')
})

test('a stranger sees the door of a space, without its question, and none of a private one', async () => {
  const { seller } = await people({ seller: {} })
  const form = { cover: '/media/door.jpg', albumName: '新款预览', introduce: '', answer: '乔木' }
  const made = async (jurisdiction: '1' | '2') => {
    const wish = { ...form, spaceAlbumId: '', jurisdiction, question: '店名？' }
    await seller.post('/api/spaceAlbumApi/addSpaceAlbum', wish)
    const all = await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
    // Finding the space by its jurisdiction works because each value is used once in this test.
    return all.data.list.find((one) => one.jurisdiction === jurisdiction)!.spaceAlbumId
  }
  const door = await toGuest('space', await made('2'))
  expect(door).toMatchObject({
    ownerId: seller.id,
    goods: [{ name: '新款预览', pictures: ['/media/door.jpg'], price: '' }],
  })
  // Searching the whole answer as text catches the question or its answer under any field name.
  expect(JSON.stringify(door)).not.toMatch(/店名|乔木/)
  expect(await toGuest('space', await made('1'))).toBeNull()
})
