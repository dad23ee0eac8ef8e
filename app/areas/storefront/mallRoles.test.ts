/*
 * Checks what the mall home shows to each kind of viewer, both on product cards and in the
 * sections around them. The cases start from one full situation and change only the viewer, the
 * shop or a few switches. For cards, the situation passes through cardView, whose result cardMoney
 * then applies to a product row. For sections, the conditions that hold are joined into a string
 * of names, so that a whole page is compared at once.
 */
import { describe, expect, test } from 'vitest'
import type { AccountKind } from '@contract/rules/account'
import { cardMoney, cardView, mallSections, type Situation } from './mallRoles'

/**
 * The base of all cases: a seller in the own shop with the shop's switches on. Only partner,
 * lowest and companyShop are off, so a case has to turn them on itself.
 */
const seller: Situation = {
  own: true,
  viewer: 'seller',
  shop: 'seller',
  supplied: true,
  partner: false,
  lowest: false,
  companyShop: false,
  discount: true,
  stocked: true,
  entrance: true,
  programme: true,
  coupons: true,
  teamPacket: true,
  spaces: true,
}
/**
 * Shop and viewer are the same kind here, unless more says otherwise, since it is spread last.
 */
const own = (viewer: AccountKind, more: Partial<Situation> = {}): Situation => ({
  ...seller,
  viewer,
  shop: viewer,
  ...more,
})
/**
 * The shop is a seller's by default, but more can replace that too, as the cases at an expert's or
 * a company head's do.
 */
const other = (viewer: AccountKind, more: Partial<Situation> = {}) =>
  own(viewer, { own: false, shop: 'seller', ...more })

/**
 * An offer without a level price, so that the price is 90 in all the table's cases and the mark 折
 * depends on the viewer's rule alone.
 */
const row = {
  lowerPrice: '',
  price: '90',
  priceType: 'offer' as const,
  commission: '8',
}

describe('the cards of the mall home', () => {
  // In the order of the card rules, as the buttons are compared as one string; edit goes before
  // these and showPrice after them.
  const ownButtons = 'save pin unlist'
  const guest = 'save like'
  // prettier-ignore
  test.each([
    ['a seller at home', own('seller'), '90折', '8', 'share', `edit ${ownButtons}`],
    ['a seller who takes no partners', own('seller', { entrance: false }), '90折', null, 'share', `edit ${ownButtons}`],
    ['staff', own('staff'), '90折', '8', 'share', ownButtons],
    ['a company head', own('head'), '90折', '8', 'share', `edit ${ownButtons} showPrice`],
    ['a partner at home', own('partner'), '90', '8', 'share', ownButtons],
    ['a buyer at home', own('buyer'), '90', null, 'share', ownButtons],
    ['an approved partner at the supplier’s', other('partner', { partner: true }), '90折', '8', 'sellFor', guest],
    ['the same, once the entrance is shut', other('partner', { partner: true, entrance: false }), '90折', null, 'share', guest],
    ['a partner elsewhere', other('partner'), '90折', null, 'share', guest],
    ['a seller elsewhere', other('seller'), '90', null, 'share', guest],
    ['a seller at the company’s shop', other('seller', { companyShop: true }), '90', null, 'share', `${guest} copy`],
    ['a partner at the company’s shop', other('partner', { companyShop: true }), '90折', null, 'share', guest],
    ['a buyer elsewhere', other('buyer'), '90', null, 'share', guest],
    ['anybody at an expert’s', other('buyer', { shop: 'expert' }), '90', null, 'share', ''],
  ])('%s', (_, situation, price, commission, first, buttons) => {
    // The view depends on the situation alone; the product comes in only with cardMoney, which
    // takes the offer mark and the commission rule from the view.
    const view = cardView(situation)
    const money = cardMoney(row, view)
    expect(money.price + (money.offer ? '折' : '')).toBe(price)
    expect(money.commission).toBe(commission)
    // The way of passing a product on is kept apart from the buttons: at an expert's the buttons
    // are gone, yet first is still share.
    expect(view.first).toBe(first)
    expect(view.buttons.join(' ')).toBe(buttons)
  })

  test('a commission of 0 shows only to an approved partner', () => {
    // The text "0" counts as no commission under the rule "worth", which a seller at home has, and
    // gives null. An approved partner has the rule "always", so the same "0" comes through as it
    // is.
    const nothing = { ...row, commission: '0' }
    expect(cardMoney(nothing, cardView(own('seller'))).commission).toBeNull()
    expect(cardMoney(nothing, cardView(other('partner', { partner: true }))).commission).toBe('0')
  })

  test('the viewer’s own level price comes first', () => {
    // The 70 wins over the price of 90; an empty lowerPrice would fall back to the 90.
    expect(cardMoney({ ...row, lowerPrice: '70' }, cardView(other('buyer'))).price).toBe('70')
  })
})

describe('the sections of the mall home', () => {
  // Names come out in the order in which mallSections declares them, so moving a section there
  // breaks these strings even if its condition stays the same. Without discount and coupons, for
  // example, a seller's shop loses offers, recruiting, coupons and redPacket, as the last needs
  // coupons as well as a team packet.
  const shown = (situation: Situation) => {
    const all = Object.entries(mallSections(situation))
    return all
      .filter(([, is]) => is)
      .map(([name]) => name)
      .join(' ')
  }
  const home = 'messages visitors'
  // Every visitor also gets backToMyShop, but as the last section, so the cases write it at their
  // end.
  const away = 'follow chat'
  // prettier-ignore
  test.each([
    ['own shop of a seller', own('seller'), `${home} banners offers recruiting spaces coupons redPacket ranking`],
    ['own shop of a seller who takes no partners yet', own('seller', { programme: false }), `${home} banners offers recruiting spaces coupons redPacket ranking`],
    ['another shop that takes no partners', other('seller', { programme: false, spaces: false }), `${away} groupChat banners offers coupons redPacket ranking backToMyShop`],
    ['another shop with an empty zone', other('buyer', { stocked: false }), `${away} banners recruiting spaces coupons redPacket ranking backToMyShop`],
    ['own shop of a company head', own('head'), `${home} banners offers recruiting spaces coupons redPacket ranking newCustomers`],
    ['own shop of staff', own('staff'), `${home} staffName banners offers spaces coupons redPacket ranking`],
    ['own shop of a partner', own('partner', { spaces: false, coupons: false }), `${home} groupChat offers inviting ranking`],
    ['the same, once nobody supplies it', own('partner', { supplied: false, spaces: false, coupons: false }), `${home} groupChat offers ranking`],
    ['own shop of a buyer', own('buyer', { spaces: false, coupons: false }), `${home} groupChat ranking`],
    ['another seller’s shop', other('buyer', { spaces: false }), `${away} groupChat banners offers recruiting coupons redPacket ranking backToMyShop`],
    ['a supplier’s shop', other('partner', { partner: true, spaces: false }), `${away} groupChat banners offers coupons redPacket ranking backToMyShop`],
    ['a shop that promises teams nothing', other('buyer', { spaces: false, teamPacket: false }), `${away} groupChat banners offers recruiting coupons ranking backToMyShop`],
    ['a shop without offers', other('buyer', { discount: false, coupons: false }), `${away} banners spaces ranking backToMyShop`],
    ['another partner’s shop', other('seller', { shop: 'partner', spaces: false, coupons: false }), `${away} groupChat offers ranking backToMyShop`],
    ['an expert’s shop', other('buyer', { shop: 'expert', spaces: false, coupons: false }), `${away} offers backToMyShop`],
    ['another seller’s shop for staff', other('staff', { spaces: false }), `${away} groupChat banners offers coupons redPacket ranking backToMyShop`],
    ['a company head’s shop', other('seller', { shop: 'head', companyShop: true }), `${away} banners offers recruiting spaces coupons redPacket ranking priceApplication batchCopy backToMyShop`],
    ['a level 3 store', other('buyer', { shop: 'store', lowest: true }), `${away} banners offers recruiting spaces coupons redPacket backToMyShop`],
  ])('%s', (_, situation, names) => expect(shown(situation)).toBe(names))
})
