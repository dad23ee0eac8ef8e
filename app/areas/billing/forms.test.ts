import { expect, test } from 'vitest'
import {
  billLacks,
  blankBill,
  blankCustomer,
  customerLacks,
  freightSent,
  freightShown,
  maskedAddress,
  sumsOf,
  type BillForm,
} from './forms'

const line = {
  productId: 'A',
  productCode: 'A',
  brand: '',
  type: '',
  mainImage: '',
  priceOne: '',
  priceTwo: '',
  priceThree: '',
  priceFour: '',
  selectColorList: [
    {
      colorName: '红',
      price: '50',
      retailPrice: '',
      allsizeList: [
        {
          sizeName: 'S',
          skuId: 's',
          num: 2,
          outStock: false,
        },
      ],
    },
  ],
}
const whole = {
  ...blankBill(),
  orderCode: '2701310001',
  staffName: '小周',
  lines: [line],
  buyer: {
    buyId: '',
    buyName: '阿芳',
    priceKey: '',
    priceType: '',
    rule: null,
  },
}
const shared = { ...whole, freightMethod: '寄付', freight: '0', logisticsName: '中通' }
const part = { ...shared.payment, expenseItem: '货款' }

const [red] = line.selectColorList
const emptied = {
  ...line,
  selectColorList: [{ ...red!, allsizeList: [{ ...red!.allsizeList[0]!, num: 0 }] }],
}
const agreed = {
  terms: { of: '', priceKey: '', rule: null },
  sizes: { s: { num: 1, price: null, weight: '', pieces: 1 } },
}

const unclear = { of: '四季青路9号', priceKey: '', rule: null, needsProvince: true }
const toAddress = { ...whole, address: '四季青路9号', addressTerms: unclear }

const cases: ['own' | 'company', BillForm, string][] = [
  ['own', whole, ''],
  ['own', blankBill(), '请添加单号'],
  ['own', { ...whole, freight: '-1' }, '运费金额异常'],
  ['own', { ...whole, lines: [] }, '请添加商品'],
  ['own', toAddress, '请在地址中写明省份或城市，或填写运费'],
  ['own', { ...toAddress, freightMethod: '自提' }, ''],
  ['own', { ...toAddress, freight: '0' }, ''],
  ['company', shared, ''],
  ['company', { ...shared, freight: '' }, '请添加运费'],
  ['company', { ...shared, logisticsName: '' }, '请添加快递公司'],
  ['company', { ...shared, freightMethod: '自提', freight: '', logisticsName: '' }, ''],
  ['company', { ...shared, freightMethod: '到付', freight: null }, ''],
  ['company', { ...shared, freight: '', lines: [], saved: true }, ''],
  ['company', { ...shared, payment: part }, '实收录入数据填写不全'],
]
test.each(cases)('a bill in a book of the kind %s, %#', (kind, form, words) => {
  expect(billLacks(kind, form)).toBe(words)
})

test.each([
  ['before the first goods', { lines: [] }, 0, '12'],
  ['with goods', {}, 12, '12'],
  ['alone, of goods without pieces', { lines: [emptied] }, 12, '12'],
  ['once all goods have come back', { lines: [emptied], saved: true, agreed }, 0, '12'],
  ['alone, noted later', { lines: [], saved: true, agreed: { ...agreed, sizes: {} } }, 12, '12'],
])('a typed freight %s', (_, said, cents, shown) => {
  const form = { ...whole, ...said, freight: '12' }
  expect(sumsOf('own', form).freight).toBe(cents * 100)
  expect(freightSent('own', form)).toEqual({ freight: String(cents), freightTyped: cents > 0 })
  expect(freightShown('own', form)).toBe(shown)
})

test('a seller needs no more of a customer than region and name', () => {
  const known = { ...blankCustomer(), region: '浙江', name: '阿芳' }
  expect(customerLacks('own', known)).toBe('')
  expect(customerLacks('own', { ...known, phone: '1380001' })).toBe('手机号格式异常')
  expect(customerLacks('company', known)).toBe('请选择所属类别')
})

test.each([
  ['', ''],
  ['北京朝阳', '北京朝阳'],
  [' 浙江省杭州市文三路1号 ', '浙江省杭州市*****'],
  ['义乌国际商贸城三区', '义乌国际商****'],
])('of the address "%s" a list shows "%s"', (address, shown) => {
  expect(maskedAddress(address)).toBe(shown)
})
