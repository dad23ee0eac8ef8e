import { expect, test } from 'vitest'
import type { AccountKind } from '@contract/rules/account'
import { cardMoney, type Situation } from '../mallRoles'
import { categoryCard } from './categoryCard'

const row = {
  lowerPrice: '60',
  price: '70',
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
  ['a seller at home', at(true, 'seller'), '8', 'share', `edit ${owner}`],
  ['a seller who takes no partners', at(true, 'seller', { entrance: false }), null, 'share', `edit ${owner}`],
  ['a partner at home', at(true, 'partner'), '8', 'share', owner],
  ['an expert at home', at(true, 'expert'), '8', 'share', ''],
  ['an approved partner', at(false, 'partner', { partner: true }), '8 or 0', 'sellFor', 'save'],
  ['any other partner', at(false, 'partner'), null, 'sellFor', 'save'],
  ['a partner where none are taken', at(false, 'partner', { partner: true, entrance: false }), null, 'share', 'save'],
  ['a seller elsewhere', at(false, 'seller'), '8', 'share', 'save'],
  ['a buyer', at(false, 'buyer'), null, 'share', 'save'],
  ['a buyer at an expert’s', at(false, 'buyer', { shop: 'expert' }), null, 'share', 'save'],
])('%s', (_, situation, commission, first, buttons) => {
  const view = categoryCard(situation)
  const earning = cardMoney({ ...row, commission: '8' }, view)
  expect(earning).toMatchObject({ price: '60', offer: true, commission: commission && '8' })
  const without = cardMoney(row, view).commission
  expect(without).toBe(commission === '8 or 0' ? '0' : null)
  expect([view.first, view.buttons.join(' ')]).toEqual([first, buttons])
})
