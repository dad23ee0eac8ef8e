import { describe, expect, test } from 'vitest'
import { cardMoney, cardView, mallSections, type Situation } from './mallRoles'

const seller: Situation = {
  own: true,
  viewer: '1',
  front: 'seller',
  partner: false,
  expert: false,
  viewerExpert: false,
  level: '99',
  companyShop: false,
  discount: true,
  entrance: true,
  coupons: true,
  spaces: true,
}
const own = (viewer: string, more: Partial<Situation> = {}): Situation => ({
  ...seller,
  viewer,
  ...more,
})
const other = (viewer: string, more: Partial<Situation> = {}) =>
  own(viewer, { own: false, ...more })

const row = {
  lowerPrice: '',
  price: '90',
  marketPrice: '95',
  distributionPrice: '100',
  priceType: '2',
  commission: '8',
}

describe('the cards of the mall home', () => {
  const ownButtons = 'savepro zhiding updateProductState'
  const guest = 'savepro changeLike'
  // prettier-ignore
  test.each([
    ['a seller at home', own('1'), '90折', '8', 'sharepro', `editpro ${ownButtons}`],
    ['a seller who takes no partners', own('1', { entrance: false }), '90折', null, 'sharepro', `editpro ${ownButtons}`],
    ['staff', own('1', { level: '88' }), '90折', '8', 'sharepro', ownButtons],
    ['a company head', own('1', { level: '0' }), '90折', '8', 'sharepro', `editpro ${ownButtons} showPrice`],
    ['a partner at home', own('2', { front: 'partner' }), '100', '8', 'sharepro', ownButtons],
    ['a buyer at home', own('0', { front: 'none' }), '100', null, 'sharepro', ownButtons],
    ['an approved partner at the supplier’s', other('2', { partner: true }), '90折', '8', 'helpta', guest],
    ['the same, once the entrance is shut', other('2', { partner: true, entrance: false }), '90折', null, 'sharepro', guest],
    ['a partner elsewhere', other('2'), '90折', null, 'sharepro', guest],
    ['a seller elsewhere', other('1'), '100', '8', 'sharepro', guest],
    ['a seller at the company’s shop', other('1', { companyShop: true }), '100', '8', 'sharepro', `${guest} copypro`],
    ['a partner at the company’s shop', other('2', { companyShop: true }), '90折', null, 'sharepro', guest],
    ['a buyer elsewhere', other('0'), '100', null, 'sharepro', guest],
    ['anybody at an expert’s', other('0', { expert: true }), '100', null, 'sharepro', ''],
  ])('%s', (_, situation, price, commission, beside, buttons) => {
    const view = cardView(situation)
    const money = cardMoney(row, view)
    expect(money.price + (money.offer ? '折' : '')).toBe(price)
    expect(money.commission).toBe(commission)
    expect(view.beside).toBe(beside)
    expect(view.buttons.join(' ')).toBe(buttons)
  })

  test('a commission of 0 shows only to an approved partner', () => {
    const nothing = { ...row, commission: '0' }
    expect(cardMoney(nothing, cardView(own('1'))).commission).toBeNull()
    expect(cardMoney(nothing, cardView(other('2', { partner: true }))).commission).toBe('0')
  })

  test('the viewer’s own level price comes first', () => {
    expect(cardMoney({ ...row, lowerPrice: '70' }, cardView(other('0'))).price).toBe('70')
  })
})

describe('the sections of the mall home', () => {
  const shown = (situation: Situation) => {
    const all = Object.entries(mallSections(situation))
    return all
      .filter(([, is]) => is)
      .map(([name]) => name)
      .join(' ')
  }
  const home = 'messages visitors'
  const away = 'follow chat'
  // prettier-ignore
  test.each([
    ['own shop of a seller', own('1'), `${home} banners offers recruiting spaces coupons redPacket ranking`],
    ['own shop of a company head', own('1', { level: '0' }), `${home} banners offers recruiting spaces coupons redPacket ranking newCustomers`],
    ['own shop of staff', own('1', { level: '88' }), `${home} staffName banners offers recruiting spaces coupons redPacket ranking`],
    ['own shop of a partner', own('2', { front: 'partner', spaces: false, coupons: false }), `${home} groupChat offers inviting ranking`],
    ['own shop of a buyer', own('0', { front: 'none', spaces: false, coupons: false }), `${home} groupChat ranking`],
    ['another seller’s shop', other('0', { spaces: false }), `${away} groupChat banners offers recruiting coupons redPacket ranking backToMyShop`],
    ['a supplier’s shop', other('2', { partner: true, spaces: false }), `${away} groupChat banners offers coupons redPacket ranking backToMyShop`],
    ['a shop without offers', other('0', { discount: false, coupons: false }), `${away} banners spaces ranking backToMyShop`],
    ['another partner’s shop', other('1', { front: 'partner', spaces: false, coupons: false }), `${away} groupChat offers ranking backToMyShop`],
    ['an expert’s shop', other('0', { expert: true, spaces: false }), `${away} offers coupons backToMyShop`],
    ['a company head’s shop', other('1', { level: '0', companyShop: true }), `${away} banners offers recruiting spaces coupons redPacket ranking priceApplication batchCopy backToMyShop`],
    ['a level 3 store', other('0', { level: '3' }), `${away} banners offers recruiting spaces coupons redPacket backToMyShop`],
  ])('%s', (_, situation, names) => expect(shown(situation)).toBe(names))
})
