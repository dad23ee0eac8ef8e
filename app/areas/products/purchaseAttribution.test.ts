/*
 * Covers the three cases of crediting: a seller other than the shop means staff, otherwise the
 * owner sells, and a listed shop is named as expert too.
 */
import { expect, test } from 'vitest'
import { purchaseAttribution } from './purchaseAttribution'

test.each([
  ['an ordinary shop', 'S', 'S', { sellerId: 'owner', staffId: '', expertId: '' }],
  ['a staff shop', 'staff', 'company', { sellerId: 'company', staffId: 'staff', expertId: '' }],
  ["an expert's shop", 'E', 'E', { sellerId: 'owner', staffId: '', expertId: 'E' }],
])('a purchase in %s is credited', (_, shop, seller, credited) => {
  expect(purchaseAttribution({ shop, seller, experts: ['E'] }, 'owner')).toEqual(credited)
})
