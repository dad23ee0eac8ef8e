/*
 * Tests the category and size operations through one test server that all tests here share. Each
 * test makes its own seller, so its categories start out empty. What they chiefly pin down is the
 * numbering of siblings, which runs 1, 2, 3 without gaps after adding, moving and deleting, also
 * when requests arrive together.
 */
import { expect, test } from 'vitest'
import type { CategoryLabel } from '@contract/families/labelApi'
import type { Person } from '../../tests/people'
import { testServer } from '../../tests/server'

const { people } = await testServer()

const tree = async (of: Person) =>
  (await of.get('/api/labelApi/doGetLabelList', { userId: of.id })).data.labelList
/**
 * Position and name in one string, so that a single comparison checks both the order and the
 * numbers.
 */
const names = (labels: CategoryLabel[]) => labels.map((l) => `${l.sorting} ${l.labelName}`)

test('categories keep their order through adding, moving and deleting', async () => {
  const { seller, other } = await people({ seller: {}, other: {} })
  const add = (labelName: string, parentId?: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel: parentId ? 2 : 1, parentId })
  // The names hold &, %, # and a tag because they must come back exactly as sent. They are added
  // one after another, since the order of adding sets their positions.
  for (const name of ['季节', 'T恤&裤子 50%#1', '<img src=x>']) await add(name)
  const [season, shirts] = await tree(seller)
  for (const name of ['春', '夏', '秋', '冬']) await add(name, season!.labelId)
  // A name must be unique among its siblings only: 夏 is refused a second time under the first
  // category and accepted under the second.
  expect((await add('夏', season!.labelId)).msg).toBe('添加失败，已存在该分类')
  expect((await add('夏', shirts!.labelId)).code).toBe('0000000')

  const [spring, summer] = (await tree(seller))[0]!.labelList
  // The children stand as 春 夏 秋 冬. Moving 春 to 3 gives 夏 秋 春 冬, and deleting 夏 leaves 秋 春 冬,
  // numbered 1 to 3 again. For another person the category counts as deleted.
  const move = { labelId: spring!.labelId, newSorting: 3 }
  expect((await other.post('/api/labelApi/updateSortingById', move)).msg).toBe('该分类已被删除')
  await seller.post('/api/labelApi/updateSortingById', move)
  await seller.post('/api/labelApi/deleteLabel', { labelId: summer!.labelId })
  const after = await tree(seller)
  expect(names(after)).toEqual(['1 季节', '2 T恤&裤子 50%#1', '3 <img src=x>'])
  expect(names(after[0]!.labelList)).toEqual(['1 秋', '2 春', '3 冬'])

  await seller.post('/api/labelApi/deleteLabel', { labelId: season!.labelId })
  expect(names(await tree(seller))).toEqual(['1 T恤&裤子 50%#1', '2 <img src=x>'])
})

test('a new cover takes no new name back', async () => {
  const { seller } = await people({ seller: {} })
  await seller.post('/api/labelApi/addLabel', { labelName: '裙', labelLevel: 1 })
  const [{ labelId } = { labelId: '' }] = await tree(seller)
  await seller.post('/api/labelApi/updateLabel', { labelId, labelName: '半身裙' })
  // No labelName is sent here, and a missing field has to mean unchanged, not emptied.
  await seller.post('/api/labelApi/updateLabel', { labelId, image: '/static/skirt.jpg' })
  expect(await tree(seller)).toMatchObject([{ labelName: '半身裙', image: '/static/skirt.jpg' }])
})

test('the first categories may be added at once', async () => {
  const { seller } = await people({ seller: {} })
  const add = (labelName: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel: 1 })
  // Which of the two requests for 秋 wins is left open; three succeed, and no two of them may take
  // the same position.
  const replies = await Promise.all(['春', '夏', '秋', '秋'].map(add))
  expect(replies.filter(({ code }) => code === '0000000')).toHaveLength(3)
  expect(replies.map(({ msg }) => msg)).toContain('添加失败，已存在该分类')
  expect((await tree(seller)).map(({ sorting }) => sorting)).toEqual([1, 2, 3])
})

test('a size and a pack may share a name, two sizes may not', async () => {
  const { seller } = await people({ seller: {} })
  // Both requests send sizeTotal 5, but it counts for type 2 alone, hence 1 and 5 below.
  const add = (type: number) =>
    seller.post('/api/labelApi/addUserSize', { size: 'S-XL', type, sizeTotal: 5 })
  expect((await add(1)).code).toBe('0000000')
  expect((await add(2)).code).toBe('0000000')
  expect((await add(2)).msg).toBe('该尺码已存在')
  const { data } = await seller.get('/api/labelApi/doGetColorAndSize', {})
  expect(data.sizeList.at(-1)).toMatchObject({ size: 'S-XL', sizeTotal: 1 })
  expect(data.sizeListLM).toMatchObject([{ size: 'S-XL', sizeTotal: 5 }])
})
