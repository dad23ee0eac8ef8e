/*
 * Follows mall goods from draft to request: which editor rows open and what they still lack, how
 * an offer's prices are sent, and which stock rows of loaded goods keep their sku. Each test
 * changes one draft step by step, so the order of its lines matters.
 */
import { expect, test } from 'vitest'
import type { MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import { changeSize, emptyDraft, setCount, setPrice, setPriceForAll, type SizeEntry } from './draft'
import { sentNewProduct, draftOfProduct, sentProduct, type MallForm } from './mallForm'
import { mallColumns } from './mallPrices'
import { mallRows } from './mallRows'

const size = (name: string): SizeEntry => ({ size: name, totle: 1, type: 1 })
const info = { name: '针织衫', article_number: '7', zhonglinag: '0.4', remark: '' }
const form: MallForm = {
  draftId: '77',
  id: '',
  content: '秋冬新款',
  hide: false,
  unit: '件',
  spaceAlbumId: '',
}
const media = { images: ['/a.jpg'], moreImages: [], video: '', taskId: '' }

test('the rows of the editor ask for what must be there first, and tell what is missing', () => {
  const product = emptyDraft(mallColumns('regular'))
  const asked = (described = true) => mallRows(product, described).map(({ first }) => first)
  // The first row in the editor's order that lacks something and has words for it. The info row
  // has no such words, so a missing name would not show up here.
  const wanted = () => mallRows(product, true).find((row) => row.missing && row.wanted)?.wanted
  const [noText, noInfo, noColour, noSize] = [
    '请先添加商品描述和图片',
    '请先添加商品信息',
    '请先添加颜色选项',
    '请先添加尺码',
  ]
  // Prices and stock both wait for info, colours and sizes, so the last request stands twice.
  expect(asked(false)).toEqual([noText, noInfo, noColour, noSize, noSize])
  product.info = info
  expect(asked()).toEqual(['', '', noColour, noSize, noSize])
  expect(wanted()).toBe('请填写商品颜色')
  product.colours = ['红']
  expect(asked()).toEqual(['', '', '', noSize, noSize])
  expect(wanted()).toBe('请填写尺码')
  product.sizes = [size('S')]
  expect(asked()).toEqual(['', '', '', '', ''])
  expect(wanted()).toBe('请填写价格')
  // Regular goods need only the tag price; the discounted one may stay empty.
  setPriceForAll(product, 'tag', '199')
  expect(wanted()).toBe(undefined)
})

test('an offer is sent with its four prices, each size at what its table shows', () => {
  const product = {
    ...emptyDraft(mallColumns('offer')),
    colours: ['红'],
    sizes: [size('S'), size('L')],
  }
  for (const [kind, price] of [
    ['tag', '199'],
    ['discounted', '159.'],
    ['offer', '99'],
  ] as const)
    setPriceForAll(product, kind, price)
  setPrice(product, size('L'), 'offer', '109')
  const sent = sentNewProduct(form, media, product)
  // The typed '159.' loses its dot on the way through cents and back. The offer price of the
  // product travels as discountPrice, while the size rows below keep it as price.
  expect(sent).toMatchObject({ priceType: '2', marketPrice: '159', discountPrice: '99' })
  const shared = { sizeType: 1, tagPrice: '199', marketPrice: '159', partnerPrice: '' }
  expect(sent.skuPriceList).toEqual([
    { ...shared, size: 'S', price: '99' },
    { ...shared, size: 'L', price: '109' },
  ])
})

test('of loaded goods only what was touched differs, whatever became of their sizes meanwhile', () => {
  const cell = {
    color: '红',
    skuStock: '5',
    tagPrice: '199',
    marketPrice: '159',
    price: '',
    partnerPrice: '',
  }
  const product = draftOfProduct({
    ...({
      id: '1',
      priceType: '1',
      specs: '',
      statement: '',
      labelList: [],
    } as object),
    tagPrice: '199',
    marketPrice: '159',
    price: '',
    partnerPrice: '',
    skuStockList2: ['S', 'M'].map((name) => ({
      size: name,
      list: [
        {
          ...cell,
          size: name,
          skuId: `sku ${name}`,
        },
      ],
    })),
  } as MallProductEditRecord)
  // Size, sku, count as loaded, count now; a size that was not loaded leaves the middle two empty.
  const stock = () =>
    sentProduct(form, media, product).skuStockList.map((row) =>
      [row.size, row.skuId, row.loadedStock, row.skuStock].join(),
    )
  // This drops M from the list but not from product.stock, so M finds its sku again when it is
  // pushed back below.
  product.sizes = [size('S')]
  // The new name takes the loaded sku and count along. The S pushed afterwards is therefore a new
  // size, without a sku and with stock 0.
  changeSize(product, size('S'), size('小码'))
  product.sizes.push(size('M'), size('S'))
  setCount(product.stock, size('M'), '红', '9')
  expect(stock()).toEqual(['小码,sku S,5,5', 'M,sku M,5,9', 'S,,,0'])
})
