import { expect, test } from 'vitest'
import { setPrice, setPriceForAll, type SizeEntry } from '@/areas/products/draft'
import { newProduct } from './postForm'
import { modeOf, type PostMode } from './postModes'
import { postRows } from './postRows'

test.each<[Parameters<typeof modeOf>[0], PostMode]>([
  [{ isMe: true }, 'edit'],
  [{ isMe: false }, 'copy'],
  [{ isMe: false, raise: 0 }, 'share'],
  [{ isMe: true, isTeam: 1 }, 'sync'],
  [{ isMe: false, isTeam: 1, raise: 5 }, 'sync'],
])('%j is opened to %s', (query, mode) => expect(modeOf(query)).toBe(mode))

test('the rows ask for what must be there first, and tell the lowest price of a kind', () => {
  const product = newProduct()
  const rows = (mode: PostMode, described = true) =>
    postRows(product, mode, { described, isVideo: true })
  const asked = (mode: PostMode, described?: boolean) =>
    rows(mode, described).map(({ first }) => first)
  const noInfo = '请先添加商品信息'
  const noSizes = '请先添加尺码'
  expect(asked('new', false)).toEqual([
    '请先添加想法和视频',
    noInfo,
    '请先添加颜色选项',
    noSizes,
    noSizes,
  ])
  expect(asked('copy')).toEqual(['', noInfo, '请先添加商品信息以及颜色选项', noInfo, noInfo])

  const pack: SizeEntry = { size: 'S', totle: 4, type: 2 }
  product.info = { name: '童裤', article_number: '', zhonglinag: '', remark: '' }
  product.colours = ['红']
  product.sizes = [{ size: 'S', totle: 1, type: 1 }, pack]
  expect(asked('new')).toEqual(['', '', '', '', ''])
  setPriceForAll(product, 'tag', '120')
  setPrice(product, pack, 'wholesale', '90')
  expect(rows('new').find(({ part }) => part === 'sizes')!.lines).toEqual(['单码：S', '整首：S'])
  expect(rows('new').find(({ part }) => part === 'prices')!.lines).toMatchObject([
    '吊牌价:120',
    '折后价:未设置',
    '代理价:未设置',
    '批发价:90',
    '打包价:未设置',
    '代发价:未设置',
    '特殊价:未设置',
  ])
})
