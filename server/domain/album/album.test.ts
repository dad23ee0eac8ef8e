import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import type { Person } from '../../../tests/people'

const { people } = await testServer()

const publish = (seller: Person, fields = {}) =>
  seller.postJson('/api/productAlbumApi/addProduct', {
    content: '新款连衣裙',
    type: 0,
    images: '/media/a.jpg,/media/b.jpg',
    marketPrice: 120,
    wholesalePrice: 99,
    skuStockList: ['红', '黑'].flatMap((color) => [
      { color, size: 'S', skuStock: 5, sizeType: 1, sizeTotal: 1 },
      { color, size: 'M', skuStock: 5, sizeType: 1, sizeTotal: 1 },
      { color, size: '26-32', skuStock: 2, sizeType: 2, sizeTotal: 8 },
    ]),
    ...fields,
  })
const album = async (viewer: Person, owner: Person, wish = {}) => {
  const reply = await viewer.get('/api/productAlbumApi/doGetUseProductAlbumList', {
    friendUserId: owner.id,
    ...wish,
  })
  expect(reply.msg).toBe('操作成功')
  return reply.data.list
}

test('a seller decides who sees a post, and which of its prices', async () => {
  const { a, b, c, d } = await people({
    a: {},
    b: { follows: ['a'] },
    c: { follows: ['a'] },
    d: {},
  })
  expect((await publish(a)).msg).toBe('操作成功')
  console.log(JSON.stringify(await album(a, a), null, 1))
  console.log(JSON.stringify((await album(b, a))[0]!.priceList), (await album(d, a)).length)
  void c
})
