import { expect, test } from 'vitest'
import type { AccountKind } from '@contract/rules/account'
import { cardMoney, type Situation } from '../mallRoles'
import { categoryCard } from './categoryCard'

const row = {
  lowerPrice: '60',
  price: '70',
  marketPrice: '90',
  distributionPrice: '80',
  priceType: 'offer' as const,
  commission: '0',
}
const at = (own: boolean, viewer: AccountKind, more: Partial<Situation> = {}) =>
  ({
    own,
    viewer,
    entrance: true,
    partner: false,
    shop: own ? viewer : 'seller',
    ...more,
  }) as Situation
const owner = 'save pin unlist'

// prettier-ignore
test.each([
  ['a seller at home', at(true, 'seller'), '90', '8', 'share', `edit ${owner}`],
  ['a seller who takes no partners', at(true, 'seller', { entrance: false }), '90', null, 'share', `edit ${owner}`],
  ['a partner at home', at(true, 'partner'), '80', '8', 'share', owner],
  ['an expert at home', at(true, 'expert'), '80', '8', 'share', ''],
  ['an approved partner', at(false, 'partner', { partner: true }), '90', '8 or 0', 'sellFor', 'save'],
  ['any other partner', at(false, 'partner'), '90', null, 'sellFor', 'save'],
  ['a partner where none are taken', at(false, 'partner', { partner: true, entrance: false }), '90', null, 'share', 'save'],
  ['a seller elsewhere', at(false, 'seller'), '80', '8', 'share', 'save'],
  ['a buyer', at(false, 'buyer'), '80', null, 'share', 'save'],
  ['a buyer at an expert’s', at(false, 'buyer', { shop: 'expert' }), '80', null, 'share', 'save'],
])('%s', (_, situation, price, commission, first, buttons) => {
  const view = categoryCard(situation)
  const earning = cardMoney({ ...row, commission: '8' }, view)
  expect(earning).toMatchObject({ price, offer: true, commission: commission && '8' })
  const without = cardMoney(row, view).commission
  expect(without).toBe(commission === '8 or 0' ? '0' : null)
  expect([view.first, view.buttons.join(' ')]).toEqual([first, buttons])
})
