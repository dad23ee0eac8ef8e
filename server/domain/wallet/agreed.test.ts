import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { db, people } = await testServer()
const { userCoupon } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { bookPayment } = await import('./payments')
const { balanceOf } = await import('./wallet')

const payPassword = '123456'
const buyer = { account: { shopType: '0' } }
const person = { name: '林小满', phone: '13800000001', address: '杭州文三路1号' }

const balances = (...whom: Person[]) =>
  Promise.all(whom.map(async ({ id }) => (await balanceOf(db, id)) / 100))

/** A provider says that a payment was made. */
const arrives = (key = '') => transaction(db, (tx) => bookPayment(tx, key))

const setProgramme = (owner: Person, fee: number, reward: number, givesCoupons: boolean) =>
  owner.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: fee,
    invitationReward: reward,
    commissionRate: 10,
    couponNum: 0,
    isPush: givesCoupons,
  })

const becomeExpert = (who: Person, owner: Person, price: number, inviter?: Person) =>
  who.post('/api/expertApi/becomeExpert', {
    ...person,
    shopId: owner.id,
    price,
    payType: inviter ? '2' : '4',
    payPassword,
    inviteUserId: inviter?.id,
  })

/** Somebody pays the fee by WeChat, and the owner changes the programme before the money is there. */
async function feeOnItsWay(
  before: [fee: number, reward: number, givesCoupons: boolean],
  after: typeof before,
) {
  const { owner, inviter, expert } = await people({
    owner: {},
    inviter: { ...buyer, balance: 0, payPassword: true },
    expert: buyer,
  })
  await setProgramme(owner, 0, 0, false)
  await becomeExpert(inviter, owner, 0)
  await setProgramme(owner, ...before)
  const { data } = await becomeExpert(expert, owner, before[0], inviter)
  await setProgramme(owner, ...after)
  await arrives(data.wxpay)
  const coupons = await db.$count(userCoupon, eq(userCoupon.userId, expert.id))
  return [coupons, ...(await balances(owner, inviter))]
}

/** What was agreed, how it is played, and what it comes to: whatever changed between, in yuan. */
const agreements: [string, () => Promise<unknown>, unknown][] = [
  [
    'an expert gets the coupons for which the fee was paid, not those of a dearer programme',
    () => feeOnItsWay([20, 5, true], [2000, 2000, true]),
    [1, 15, 5],
  ],
  [
    'an expert gets the coupons for which the fee was paid, also where there are none any more',
    () => feeOnItsWay([2000, 100, true], [2000, 0, false]),
    [100, 1900, 100],
  ],
]

test.each(agreements)('%s', async (_, play, comesTo) => {
  expect(await play()).toEqual(comesTo)
  expect(await faultsInBooks(db)).toEqual([])
})
