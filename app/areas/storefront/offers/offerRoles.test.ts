/*
 * Checks the rights and buttons that offerView gives to each kind of viewer in a special-offer
 * zone, at home and elsewhere.
 */
import { expect, test } from 'vitest'
import type { AccountKind } from '@contract/rules/account'
import type { Situation } from '../mallRoles'
import { offerView } from './offerRoles'

/**
 * Holds only the fields that offerView reads; partner and companyShop stay undefined, and so count
 * as false, unless a case sets them. The cast hides the rest from the compiler.
 */
const at = (own: boolean, viewer: AccountKind, more: Partial<Situation> = {}) =>
  ({ own, viewer, shop: own ? viewer : 'seller', ...more }) as Situation
/**
 * Staff get edit before these as well, unlike on the cards of the mall home, where cardView takes
 * it from them.
 */
const owner = 'save pin unlist'
const guest = 'save like'

// prettier-ignore
test.each([
  ['a seller at home', at(true, 'seller'), 'choosing adding commission', `edit ${owner}`],
  ['staff', at(true, 'staff'), 'choosing commission', `edit ${owner}`],
  ['a partner at home', at(true, 'partner'), 'adding commission', owner],
  ['an expert at home', at(true, 'expert'), 'commission', ''],
  ['an approved partner', at(false, 'partner', { partner: true }), 'commission sellsFor', guest],
  ['any other partner', at(false, 'partner'), '', guest],
  ['a seller elsewhere', at(false, 'seller'), '', `${guest} copy`],
  ['a seller at a partner’s', at(false, 'seller', { shop: 'partner' }), '', guest],
  ['a company’s store at its company', at(false, 'store', { companyShop: true }), '', `${guest} copy`],
  ['a company’s store elsewhere', at(false, 'store'), '', guest],
  ['a buyer', at(false, 'buyer'), '', guest],
])('%s', (_, situation, may, buttons) => {
  const { buttons: shown, ...view } = offerView(situation)
  // Names of the rights that are on, in the order in which offerView returns them.
  const allowed = Object.entries(view).flatMap(([name, on]) => (on ? [name] : []))
  expect([allowed.join(' '), shown.join(' ')]).toEqual([may, buttons])
})
