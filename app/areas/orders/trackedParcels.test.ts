import { expect, test } from 'vitest'
import { trackedParcels } from './trackedParcels'

const goods = [
  { mainImage: 'a.png', num: '2' },
  { mainImage: 'b.png', num: 1 },
]
const parcel = { logisticsCode: 'sf', logisticsNumber: '1', logisticsCompany: '顺丰', list: goods }

test.each([
  [
    'packages with one address',
    'many',
    [parcel, { ...parcel, logisticsName: '顺丰快运' }],
    '杭州',
    [
      ['顺丰', 'a.png', 3, '杭州'],
      ['顺丰快运', 'a.png', 3, '杭州'],
    ],
  ],
  [
    'a seller’s order',
    'many',
    [{ ...parcel, receivingAddress: '上海' }],
    undefined,
    [['顺丰', 'a.png', 3, '上海']],
  ],
  [
    'team goods without lines',
    'many',
    [{ images: 'x.png,y.png', logisticsCompany: '中通' }],
    undefined,
    [['中通', 'x.png', 1, '']],
  ],
  [
    'all packages of an order',
    'order',
    [parcel, parcel],
    '北京',
    [
      ['顺丰', 'a.png', 3, '北京'],
      ['顺丰', 'a.png', 3, '北京'],
    ],
  ],
  ['one package', 'one', [parcel], '苏州', [['顺丰', 'a.png', 3, '苏州']]],
  [
    'an after-sale case',
    'one',
    [{ logisticsCompany: '圆通', skuImage: 's.png', num: '4', receivingAddress: '广州' }],
    undefined,
    [['圆通', 's.png', 4, '广州']],
  ],
] as const)('%s', (_, form, records, address, expected) => {
  const parcels = trackedParcels(form, records as never, address)
  expect(parcels.map((one) => [one.carrier, one.picture, one.pieces, one.address])).toEqual(
    expected,
  )
})
