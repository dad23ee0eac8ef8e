import { expect, test } from 'vitest'
import { accountOf } from './account'

// prettier-ignore
test.each([
  ['nobody yet', {}, 'buyer me'],
  ['who has no shop', { shopType: '0', sysLevel: '99' }, 'buyer me'],
  ['a seller alone', { shopType: '1', sysLevel: '99' }, 'seller me'],
  ['a head, who is above others', { shopType: '1', sysLevel: '0', companyId: 'me', jumpShopId: 'me' }, 'head me'],
  ['a lower store', { shopType: '1', sysLevel: '1.8', companyId: 'co', jumpShopId: 'co' }, 'store me co 1.8'],
  ['a lower store that sells for others', { shopType: '2', sysLevel: '2', companyId: 'co' }, 'partner me co 2'],
  ['a partner', { shopType: '2', sysLevel: '99', jumpShopId: 'up' }, 'partner me up'],
  ['an expert, who had a shop before', { shopType: '1', sysLevel: '3', jumpShopId: 'up', isExpert: true }, 'expert me up 3'],
  ['staff, whatever their own shop was', { shopType: '2', sysLevel: '88', companyId: 'co' }, 'staff co co'],
  ['staff whose company is gone', { shopType: '1', sysLevel: '88', companyId: '' }, 'staff me'],
])('%s', (_, codes, expected) => {
  const { kind, shopId, upperId, level } = accountOf({ userId: 'me', ...codes })
  expect([kind, shopId, upperId, level].filter(Boolean).join(' ')).toBe(expected)
})
