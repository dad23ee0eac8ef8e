/*
 * Checks that the keys of directoryPlace, compared as plain strings, give the same order as
 * byInitial does in memory, and that the list read through the API, page by page, follows a
 * rename.
 */
import { expect, test } from 'vitest'
import { byInitial } from '@/platform/pinyin'
import { testServer } from '../../../tests/server'

const { people } = await testServer()
const { directoryPlace } = await import('./directory')

test('the database sorts names as the app does', () => {
  const names = ['林夕女装', '老周皮具', '林夕', 'Lily小铺', '李记', '步步鞋仓', '88号仓库']
  names.push('阿May', 'anna', '😀开心', '张三', '张三丰', '林夕女鞋', '')
  const sorted = names.toSorted((a, b) => (directoryPlace(a) < directoryPlace(b) ? -1 : 1))
  expect(sorted).toEqual(byInitial(names, (name) => name).flatMap(({ list }) => list))
})

test('a shop with another name moves in the directories of its followers', async () => {
  const shops = { 张三: {}, 李记: {}, 步步: {}, 买家: { account: { shopType: '0' } } }
  const made = await people({ ...shops, reader: { follows: Object.keys(shops) } })
  const names = async (offset: number) => {
    const page = { limit: 2, offset }
    const { data } = await made.reader.get('/api/shoppingMall/doGetMyFriendShopList', page)
    return data.list.map(({ name }) => name)
  }
  // The reader follows 买家 too, but with shopType '0' it isn't listed, so three shops fill one page
  // and a half.
  expect([await names(1), await names(2)]).toEqual([['步步', '李记'], ['张三']])
  await made.张三.post('/api/shoppingMall/updateName', { name: '阿三' })
  // 阿 moves the shop from Z to A, which pushes 李记 onto the second page.
  expect([await names(1), await names(2)]).toEqual([['阿三', '步步'], ['李记']])
})
