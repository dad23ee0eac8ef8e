import { expect, test } from 'vitest'
import { testServer } from '../../../../tests/server'
import type { Person } from '../../../../tests/people'
import { setCount, setPriceForAll } from '@/areas/products/draft'
import { buildPostForm, emptyPostForm, draftOfPost } from './postForm'

const { people } = await testServer()

const recordOf = async (person: Person, productAlbumId: string, addPrice = 0) =>
  (await person.get('/api/productAlbumApi/jumpUpdateProductAlbum', { productAlbumId, addPrice }))
    .data
type Record = Awaited<ReturnType<typeof recordOf>>
const mediaOf = ({ imageList: images, video }: Record) => ({ images, video, taskId: '' })
const formOf = ({ content }: Record) => ({ ...emptyPostForm(false), draftId: '1', content })

test('a post that was only looked at is sent back as it was; one change changes nothing else', async () => {
  const { seller } = await people({ seller: { posts: 1, pictures: ['/media/a.jpg'] } })
  const { id } = seller.posts[0]!
  const before = await recordOf(seller, id)
  const save = async (change = (_: ReturnType<typeof draftOfPost>) => {}) => {
    const record = await recordOf(seller, id)
    const product = draftOfPost(record, true)
    change(product)
    const sent = buildPostForm('edit', formOf(record), mediaOf(record), product)
    expect((await seller.postJson('/api/productAlbumApi/editProduct', { ...sent, id })).msg).toBe(
      '操作成功',
    )
    return recordOf(seller, id)
  }
  expect(before.sizeList2.map(({ type }) => type)).toContain(2)
  expect(await save()).toEqual(before)

  const after = await save((product) => {
    setPriceForAll(product, 'packing', '88.5')
    setCount(product.stock, { size: 'S', type: 1 }, '红', '7')
  })
  expect(after).toEqual({
    ...before,
    packagePrice: '88.5',
    skuPriceList: before.skuPriceList.map((row) => ({ ...row, packagePrice: '88.5' })),
    skuStockList: before.skuStockList.map((row) =>
      row.color === '红' && row.size === 'S' ? { ...row, skuStock: '7' } : row,
    ),
  })
})

test("a copy has the mark-up on every price, a stock of its own, and leaves its source's alone", async () => {
  const { seller, buyer } = await people({
    seller: { posts: 1, pictures: ['/media/a.jpg'] },
    buyer: { follows: ['seller'] },
  })
  const { id: sourceProductId } = seller.posts[0]!
  const before = await recordOf(seller, sourceProductId)
  const record = await recordOf(buyer, sourceProductId, 20)
  const product = draftOfPost(record, false)
  const sent = buildPostForm('copy', formOf(record), mediaOf(record), product)
  const reply = await buyer.postJson('/api/productAlbumApi/addProduct', {
    ...sent,
    sourceProductId,
  })
  const copy = await recordOf(buyer, reply.data.productId)
  expect(Number(copy.marketPrice)).toBe(Number(before.marketPrice) + 20)
  expect(copy.skuStockList.map(({ skuStock }) => skuStock)).toEqual(
    before.skuStockList.map(({ skuStock }) => skuStock),
  )
  expect(await recordOf(seller, sourceProductId)).toEqual(before)
})
