/*
 * Checks what people see of a shop's prices, and what else is theirs, as their ties to a company
 * change. The first tests build a company with hidden prices, give somebody a tie by writing to
 * the database or calling domain functions, and then read the price through the public product
 * list. The last one walks two people through a fixed story with `companyLife` and compares
 * everything they have after each step. Prices are compared as the strings the server sends, with
 * an empty one for hidden.
 */
import { expect, test } from 'vitest'
import { companyLife } from '../../../tests/belongings'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const server = await testServer()
const { db, people } = server
/**
 * Loaded with `await import` because static imports would be evaluated before `testServer` has
 * run; here the server stands first.
 */
const { companyLevel, partnership, priceApplication } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { changeAccount } = await import('../accounts/accounts')
const { become } = await import('../accounts/becoming')
const { creditGoodsMoney } = await import('../wallet/goodsMoney')
const { now } = await import('../../clock')
const { newId } = await import('../../ids')

/**
 * Hides only the first product, the one `seenBy` looks at. The message is checked so that a failed
 * preparation shows up here and not as a wrong price later.
 */
const hide = async ({ products, ...owner }: Person) => {
  const wish = { productIdList: products[0]!.id, hide: true }
  expect((await owner.post('/api/batchProductApi/batchUpdateProductHide', wish)).msg).toBe(
    '操作成功',
  )
}

/** A company that hides its prices, with 5 折 for customers and 4 折 for stores, and a store below it. */
async function company() {
  const { head, store } = await people({
    head: { account: { sysLevel: '0' }, products: 1 },
    store: { products: 1 },
  })
  // The head's own account also names itself as company and as shop. The store gets the same two
  // ids, and its level code '1.1' makes it a store below the company for `isStoreOf`.
  const companyId = head.id
  await changeAccount(db, companyId, { companyId, jumpShopId: companyId })
  await changeAccount(db, store.id, { companyId, jumpShopId: companyId, sysLevel: '1.1' })
  await db.insert(companyLevel).values([
    { companyId, side: 'customers', levelCode: '2.1', name: '老客', discount: '5' },
    { companyId, side: 'stores', levelCode: '1.1', name: '一级', discount: '4' },
  ])
  await hide(head)
  return { head, store }
}
type Company = Awaited<ReturnType<typeof company>>

/**
 * Writes a granted application straight away, without asking and deciding. Its level '2.1' must
 * match the customers' row inserted in `company`, because `levelDiscount` finds the discount by
 * that code.
 */
const letIn = ({ head }: Company, { id: userId }: Person) =>
  db.insert(priceApplication).values({
    id: newId(),
    companyId: head.id,
    userId,
    phone: '',
    name: '',
    address: '',
    message: '',
    state: 'granted',
    levelCode: '2.1',
    createTime: now(),
  })

/** What a shop's first product costs somebody; "" where its prices are hidden. */
async function seenBy(who: Person, shopId: string) {
  const { data } = await who.get('/api/shoppingMall/doGetProductList', { shopUserId: shopId })
  // The lower price wins where there is one. Only if both are empty is the result "", which is how
  // the cases below recognise hidden prices.
  const { price, lowerPrice } = data.list[0]!
  return lowerPrice || price
}

type Become = (who: Person, company: Company) => unknown
/**
 * A partner needs both halves: the account that shows the supplier's goods and a granted
 * partnership, which is what `sellsFor` looks for. With the default of 0 `cents` no goods money is
 * left to count after the partnership has ended.
 */
const partnerOf = async (who: Person, { id: supplierId }: Person, companyId: string, cents = 0) => {
  await changeAccount(db, who.id, { shopType: '2', jumpShopId: supplierId, companyId })
  const between = { partnerId: who.id, supplierId }
  await db
    .insert(partnership)
    .values({ ...between, id: newId(), credited: true, state: 'granted', createTime: now() })
  await creditGoodsMoney(db, { ...between, cents })
}
/**
 * Experts get no partnership row; the tie is in the account alone, through `jumpShopId`. Their
 * `sysLevel` becomes '3', so they are neither staff nor store of the company.
 */
const expertOf = (who: Person, { id: jumpShopId }: Person, companyId: string) =>
  changeAccount(db, who.id, { isExpert: true, sysLevel: '3', jumpShopId, companyId })
/** Sells goods of their own from now on. */
const leave = (who: Person) => transaction(db, (tx) => become(tx, who.id, 'seller'))

// Each row names somebody, the price expected and how they came to it. A granted level beats being
// partner or expert, so those cases expect '100' and not '159'. Ties to the lower store open
// nothing at the head, although the account carries the head's `companyId` there too.
test.each<[string, string, Become]>([
  ['a visitor', '', () => {}],
  ['a customer who was let in at 5 折', '100', (who, one) => letIn(one, who)],
  [
    'such a customer who is a partner too',
    '100',
    async (who, one) => {
      await letIn(one, who)
      await partnerOf(who, one.head, one.head.id)
    },
  ],
  [
    'such a customer who is an expert too',
    '100',
    async (who, one) => {
      await letIn(one, who)
      await expertOf(who, one.head, one.head.id)
    },
  ],
  [
    'a partner who is let in at a level afterwards',
    '100',
    async (who, one) => {
      // The same two ties as in the earlier case, in reverse order: the price must not depend on
      // which came first.
      await partnerOf(who, one.head, one.head.id)
      await letIn(one, who)
    },
  ],
  ['a partner', '159', (who, one) => partnerOf(who, one.head, one.head.id)],
  ['an expert', '159', (who, one) => expertOf(who, one.head, one.head.id)],
  ['a partner of a lower store', '', (who, one) => partnerOf(who, one.store, one.head.id)],
  ['an expert of a lower store', '', (who, one) => expertOf(who, one.store, one.head.id)],
  [
    'a former partner who has nothing left there',
    '',
    async (who, one) => {
      await partnerOf(who, one.head, one.head.id)
      await leave(who)
    },
  ],
  [
    'a former partner who has goods money left there',
    '159',
    async (who, one) => {
      // The 10,000 cents paid ahead are all that differs from the case before. `isPartnerOf` still
      // holds while that balance is above zero, so the price stays '159' after they have left.
      await partnerOf(who, one.head, one.head.id, 10_000)
      await leave(who)
    },
  ],
])('%s sees of a company that hides its prices: %s', async (_, price, begin) => {
  const one = await company()
  // Everybody starts without a shop of their own, as `shopType` '0', so any price they see comes
  // from `begin`.
  const { who } = await people({ who: { account: { shopType: '0' } } })
  await begin(who, one)
  expect(await seenBy(who, one.head.id)).toBe(price)
})

test('a store buys at its own level, and its company’s staff see the prices', async () => {
  const one = await company()
  // The code '88' together with the company's id is what makes an account staff in `isStaffOf`;
  // either alone would not do.
  const account = { sysLevel: '88', companyId: one.head.id, jumpShopId: one.head.id }
  const { clerk } = await people({ clerk: { account } })
  expect(await Promise.all([one.store, clerk].map((who) => seenBy(who, one.head.id)))).toEqual([
    '80',
    '159',
  ])
})

test('an expert sees the prices of whatever the shop above sells', async () => {
  // Two experts at different heights: `own` stands below the shop that makes the goods, `others`
  // below a partner who only resells them. Both look at their own front, and the partner must have
  // listed the product before `others` can find it there.
  const { seller, partner, own, others } = await people({
    seller: { products: 1 },
    partner: { partnerOf: ['seller'] },
    own: { account: { shopType: '0' } },
    others: { account: { shopType: '0' } },
  })
  await hide(seller)
  const listed = { shopUserId: seller.id, list: [seller.products[0]!.id] }
  await partner.postJson('/api/shoppingMall/batchAddAgentProduct', listed)
  await expertOf(own, seller, '')
  await expertOf(others, partner, '')
  expect([await seenBy(own, own.id), await seenBy(others, others.id)]).toEqual(['159', '159'])
})

test('who sees, changes and gets what follows all that becomes of somebody', async () => {
  const life = await companyLife(server)
  type Has = Awaited<ReturnType<typeof life.has>>
  // The state of somebody without any tie. It is also what a dismissal or release must lead back
  // to, so those steps use it whole and overwrite every key.
  const nothing = {
    company: '',
    store: '',
    album: '199',
    changes: false,
    team: false as const,
    customers: 0,
    visitors: 0,
  }
  // Holds what each should have by now. A step lists only what differs, so an empty object claims
  // that nothing changed: becoming a partner leaves anna at '100', because her level comes first.
  const has: Record<'anna' | 'ben', Has> = { anna: nothing, ben: nothing }
  /** What happens to somebody, and what is otherwise for them from then on. */
  const deeds: [what: string, who: 'anna' | 'ben', deed: () => unknown, then: Partial<Has>][] = [
    ['asks for prices', 'anna', () => life.asksForPrices('anna'), {}],
    ['is let in', 'anna', () => life.decide('anna', '2', '2.1'), { company: '119', album: '119' }],
    ['is shut out', 'anna', () => life.decide('anna', '3'), { company: '', album: '199' }],
    ['is raised', 'anna', () => life.decide('anna', '2', '2.2'), { company: '100', album: '100' }],
    ['becomes its partner', 'anna', () => life.becomesPartner('anna', 'company'), {}],
    ['and the store’s', 'anna', () => life.becomesPartner('anna', 'store'), { store: '159' }],
    ['joins the team', 'anna', () => life.joins('anna'), { team: [] }],
    ['shows a post there', 'anna', () => life.publishes('anna', '春装', '1'), { team: ['春装'] }],
    ['has left the shops', 'anna', () => life.turns('anna', '1'), { store: '' }],
    ['has no level', 'anna', () => life.decide('anna', '3'), { company: '', album: '199' }],
    ['sells for others again', 'anna', () => life.turns('anna', '2'), {}],
    [
      'is its partner anew',
      'anna',
      () => life.becomesPartner('anna', 'company'),
      { company: '159' },
    ],
    [
      'is hired',
      'ben',
      () => life.isHired('ben'),
      { company: '159', changes: true, team: ['春装'] },
    ],
    ['sells', 'ben', () => life.sellsFor('ben', 'anna'), { customers: 1, visitors: 1 }],
    ['is dismissed', 'ben', () => life.isDismissed('ben'), nothing],
    ['can’t come back', 'ben', () => life.joins('ben'), {}],
    [
      'is taken on again',
      'ben',
      () => life.isHired('ben'),
      // The company kept those to whom they had sold for it.
      { company: '159', changes: true, team: ['春装'], customers: 1, visitors: 1 },
    ],
    ['is removed from the team', 'anna', () => life.isRemoved('anna'), { team: false }],
    ['finds it empty', 'ben', () => {}, { team: [] }],
    ['is dismissed again', 'ben', () => life.isDismissed('ben'), nothing],
    ['comes below', 'ben', () => life.comesBelow('ben'), { company: '80', album: '80' }],
    ['is let go', 'ben', () => life.isReleased('ben'), nothing],
  ]
  // Only the person named in a step is compared. An effect on the other is seen at their next
  // step, which is why ben has one that does nothing: it finds anna's post gone after her removal.
  for (const [what, who, deed, then] of deeds) {
    await deed()
    has[who] = { ...has[who], ...then }
    expect(await life.has(who), `${who} ${what}`).toEqual(has[who])
  }
  // Drawn in once before the bar, to show that the later refusal comes from the bar and not from
  // the story above.
  expect(await life.drawsIn('anna')).toBe(true)
  await life.bars('anna', true)
  expect(await life.drawsIn('anna')).toBe(false)
})
