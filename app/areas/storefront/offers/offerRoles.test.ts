import { expect, test } from 'vitest'
import type { Situation } from '../mallRoles'
import { offerView } from './offerRoles'

const at = (own: boolean, viewer: string, more: Partial<Situation> = {}) =>
  ({ own, viewer, front: 'seller', level: '99', ...more }) as Situation
const owner = 'savepro zhiding updateProductState'
const guest = 'savepro changeLike'

// prettier-ignore
test.each([
  ['a seller at home', at(true, '1'), false, 'choosing adding commission', `editpro ${owner}`],
  ['staff', at(true, '1', { level: '88' }), true, 'choosing commission', `editpro ${owner}`],
  ['a partner at home', at(true, '2'), false, 'adding commission', owner],
  ['an expert at home', at(true, '2', { expert: true, viewerExpert: true }), false, 'commission', ''],
  ['an approved partner', at(false, '2', { partner: true }), false, 'commission sellsFor', guest],
  ['any other partner', at(false, '2'), false, '', guest],
  ['a seller elsewhere', at(false, '1'), false, '', `${guest} copypro`],
  ['a seller at a partner’s', at(false, '1', { front: 'partner' }), false, '', guest],
  ['a company’s store at its company', at(false, '1', { companyShop: true }), true, '', `${guest} copypro`],
  ['a company’s store elsewhere', at(false, '1'), true, '', guest],
  ['a buyer', at(false, '0'), false, '', guest],
])('%s', (_, situation, inCompany, may, buttons) => {
  const { buttons: shown, ...view } = offerView(situation, inCompany)
  const allowed = Object.entries(view).flatMap(([name, on]) => (on ? [name] : []))
  expect([allowed.join(' '), shown.join(' ')]).toEqual([may, buttons])
})
