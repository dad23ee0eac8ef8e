import { expect, test } from 'vitest'
import { billSums, type SaidBill } from './billSums'

const rule = {
  type: '1',
  firstNum: '5',
  firstFreight: '8',
  continuousNum: '1',
  continuousFreight: '2',
} as const
const [zhejiang, jiangsu] = ['浙江', '江苏'].map((of) => {
  return { of, priceKey: '', rule: of === '浙江' ? rule : null }
}) as [SaidBill['terms'], SaidBill['terms']]
const prices = { priceOne: '100', priceTwo: '12.8', priceThree: '0.8', priceFour: '159' }

/** A bill of so many pieces of K1. */
const bill = (num: number, said: Partial<SaidBill> = {}, price: string | null = null) => ({
  byLevel: false,
  terms: zhejiang,
  freightMethod: '寄付',
  freight: null,
  goods: num ? [{ skuId: 's', sizes: ['s'], num, price, prices }] : [],
  ...said,
})
const level = (priceKey: string) => ({ byLevel: true, terms: { ...jiangsu, priceKey } })

test.each<[string, SaidBill, goods: number, freight: number]>([
  ['the rule of the province', bill(3), 477, 8],
  ['each piece beyond the first', bill(9), 1431, 16],
  ['a province without a rule', bill(3, { terms: jiangsu }), 477, 0],
  ['goods that are picked up', bill(3, { freightMethod: '自提' }), 477, 0],
  ['freight that the buyer pays', bill(3, { freightMethod: '到付' }), 477, 0],
  ['freight that was typed', bill(3, { freightMethod: '自提', freight: '12' }), 477, 12],
  ['an emptied freight', bill(3, { freight: '' }), 477, 0],
  ['typed freight without pieces', bill(0, { freight: '12' }), 0, 12],
  ['no pieces', bill(0), 0, 0],
  ['a typed price', bill(2, {}, '40.5'), 81, 8],
  ['an emptied price', bill(2, {}, ''), 318, 8],
  ['a price of nothing', bill(2, {}, '0'), 0, 8],
  ['the first level', bill(3, level('1')), 300, 0],
  ['a level without its decimals', bill(1, level('2')), 12, 0],
  ['a level below one yuan', bill(100, level('3')), 80, 0],
  ['a customer without a level', bill(1, level('')), 159, 0],
])('%s', (_, said, goods, freight) => {
  const sums = billSums(said)
  expect([sums.goods / 100, sums.freight / 100]).toEqual([goods, freight])
  expect(sums.total).toBe(sums.goods + sums.freight)
})

test('a saved bill holds to what was agreed, until another customer is chosen', () => {
  const dearer = { ...rule, firstFreight: '20' }
  const agreed = {
    terms: zhejiang,
    sizes: { s: { num: 3, price: '150', weight: '', pieces: 2 } },
  }
  const now = (of: string, num = 3) => {
    const terms = { ...zhejiang, of, rule: dearer }
    const { goods, freight } = billSums(bill(num, { terms, agreed }))
    return [goods / 100, freight / 100]
  }
  expect(now('浙江')).toEqual([450, 8 + 2])
  expect(now('浙江', 4)).toEqual([600, 8 + 6])
  expect(now('广东')).toEqual([450, 20 + 2])
  const other = bill(3, { ...level('1'), agreed })
  expect(billSums(other).goods).toBe(30_000)
})
