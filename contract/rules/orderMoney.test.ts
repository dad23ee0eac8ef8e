import { expect, test } from 'vitest'
import { freightFor, packageTotal, rebateOf, splitGoodsPayment } from './orderMoney'

const byWeight = {
  type: '2',
  firstNum: 100,
  firstFreight: 1000,
  continuousNum: 50,
  continuousFreight: 250,
}
const byPieces = {
  type: '1',
  firstNum: 300,
  firstFreight: 600,
  continuousNum: 200,
  continuousFreight: 100,
}

test.each([
  ['the first kilogram', byWeight, 1, 0.4, 1000],
  ['exactly one kilogram', byWeight, 9, 1, 1000],
  ['a begun further step', byWeight, 1, 1.01, 1250],
  ['three further steps', byWeight, 1, 2.5, 1750],
  ['no weight known', byWeight, 5, 0, 0],
  ['the first pieces', byPieces, 3, 9, 600],
  ['one piece more', byPieces, 4, 0, 700],
  ['four pieces more', byPieces, 7, 0, 800],
  ['steps of nothing', { ...byPieces, continuousNum: 0 }, 50, 0, 600],
  ['no rule for the province', undefined, 3, 1, 0],
])('freight: %s', (_, rule, pieces, kilograms, cents) => {
  expect(freightFor(rule, pieces, kilograms)).toBe(cents)
})

test.each([
  ['as listed', { goods: 31800, newPrice: null, coupon: 0, freight: 800 }, 32600],
  ['with a coupon', { goods: 31800, newPrice: null, coupon: 1800, freight: 0 }, 30000],
  [
    're-priced, then a coupon',
    { goods: 31800, newPrice: 20000, coupon: 1000, freight: 500 },
    19500,
  ],
  [
    'a coupon above the new price leaves the freight',
    { goods: 31800, newPrice: 500, coupon: 1000, freight: 500 },
    500,
  ],
  ['given away', { goods: 31800, newPrice: 0, coupon: 0, freight: 0 }, 0],
])('total: %s', (_, pack, cents) => {
  expect(packageTotal(pack)).toBe(cents)
  expect(rebateOf({ ...pack, rebate: 4000 })).toBeLessThanOrEqual(cents)
})

test.each([
  [10000, 10000, 0, { kind: 'enough', fromGoodsMoney: 10000, fromWallet: 0 }],
  [10001, 10000, 1, { kind: 'mixed', fromGoodsMoney: 10000, fromWallet: 1 }],
  [10002, 10000, 1, { kind: 'short', toTopUp: 2 }],
  [10000, 0, 10000, { kind: 'mixed', fromGoodsMoney: 0, fromWallet: 10000 }],
])('%i cents from %i goods money and %i in the wallet', (total, goodsMoney, wallet, split) => {
  expect(splitGoodsPayment(total, goodsMoney, wallet)).toEqual(split)
})
