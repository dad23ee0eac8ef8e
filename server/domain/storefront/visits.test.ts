/*
 * Checks how visits add up over periods and what a shop learns about its visitors. Visits are
 * either written directly, with a moment of choice, or made through the API as of now; counters,
 * lists and an exported spreadsheet are then read back as the shop. Two questions run through the
 * later tests: whose shop a visitor came through, and whether the phone is masked, whole or taken
 * from a parcel.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { callerOf, ordered, payFromWallet, ship } from '../../../tests/trading'

const { people, db, origin } = await testServer()
/**
 * Dynamic imports run where they stand, so these modules are first asked for here once the test
 * server is up; static imports would be evaluated before it.
 */
const { countVisit, visitorCounters } = await import('./visits')
const { at, dayText, now } = await import('../../clock')
const { readSpreadsheet } = await import('../../spreadsheet/read')
const day = 24 * 3600_000
/**
 * The offset makes this the same instant on every machine. In the middle of a week and a month,
 * some earlier days fall inside the running period and others before it.
 */
const wednesday = new Date('2099-06-17T12:00:00+08:00')

test('who comes again is one visitor, in every period', async () => {
  const { shop, fan, other } = await people({
    shop: { products: 1, balance: 0 },
    fan: { follows: ['shop'] },
    other: {},
  })
  const came = (who: string, days: number, side: 'album' | 'mall' = 'mall') =>
    countVisit(db, { shopId: shop.id, visitorId: who, side }, new Date(+wednesday - days * day))
  // Reads the counters with the clock set to that Wednesday, as each period is reckoned from the
  // current time.
  const counted = (side: 'album' | 'mall' = 'mall') =>
    at(wednesday, () => visitorCounters(db, callerOf(shop), side))
  // Seen from Wednesday 17 June, two visits are today, the one 2 days ago is on Monday, and the
  // one 5 days ago is in this month but last week. That gives 2, 3 and 4; those 20 and 40 days ago
  // fall in May and count only in the total, which the other visitor raises to 7.
  for (const days of [40, 20, 5, 2, 0, 0]) await came(fan.id, days)
  await came(other.id, 20)
  // The album is counted apart from the mall, so this visit leaves the mall's total at 7.
  await came(other.id, 1, 'album')
  expect(await counted()).toMatchObject({
    dayVisitorNum: 1,
    weekVisitorNum: 1,
    monVisitorNum: 1,
    visitorNum: 2,
    dayPopularity: 2,
    weekPopularity: 3,
    monPopularity: 4,
    popularity: 7,
    dayFansNum: 0,
    fansNum: 1,
    fansOrderNum: 0,
    followNum: 0,
  })
  expect((await counted('album')).visitorNum).toBe(1)

  // Eight visits at once by one newcomer must add one visitor and eight visits, from 1 to 2 and
  // from 2 to 10. Counting that read first and wrote later could lose some of them or count the
  // person twice.
  await Promise.all(Array.from({ length: 8 }, () => came('newcomer', 0)))
  const { dayVisitorNum, dayPopularity } = await counted()
  expect([dayVisitorNum, dayPopularity]).toEqual([2, 10])
})

const today = () => ({
  startTime: `${dayText(now())} 00:00:00`,
  endTime: `${dayText(now())} 23:59:59`,
})

test('a shop hears who came in a period, with phones only where it may see them', async () => {
  const telephone = '13812345678'
  const { shop, great, fan, other } = await people({
    shop: {},
    great: { shop: { showVisitorPhone: true } },
    fan: { account: { telephone } },
    other: {},
  })
  const visit = (who: typeof fan, interviewee: string) =>
    who.post('/api/friendsApi/addPopularity', { interviewee, type: '2' })
  for (const { id } of [shop, great]) {
    // Written directly because a visit through the API is booked at the current time, and this one
    // has to lie three days back.
    await countVisit(
      db,
      { shopId: id, visitorId: fan.id, side: 'mall' },
      new Date(+now() - 3 * day),
    )
    await visit(fan, id)
    await visit(other, id)
  }
  // Blocked only after the visits: the fan stays in the list and is marked there.
  await shop.post('/api/friendsApi/addBlacklist', { friendId: fan.id })

  const wish = { type: '2', ...today() } as const
  const month = { ...wish, startTime: `${dayText(new Date(+now() - 30 * day))} 00:00:00` }
  const seen = await shop.get('/api/shopDataApi/doGetVisitor', month)
  // The latest visitor comes first, and the fan has one row for two visits. The masked phone keeps
  // the first three and the last four digits, so 13812345678 becomes 138xxxx5678.
  expect(seen.data.list).toMatchObject([
    { userId: other.id, telephone: '', isBlack: false },
    { userId: fan.id, telephone: '138xxxx5678', isBlack: true },
  ])
  // This period ends yesterday, which leaves the visit of three days ago and so the fan alone.
  const before = { ...month, endTime: `${dayText(new Date(+now() - day))} 23:59:59` }
  const earlier = await shop.get('/api/shopDataApi/doGetVisitor', before)
  expect(earlier.data.list.map(({ userId }) => userId)).toEqual([fan.id])

  const exported = async ({ user }: typeof shop) => {
    // The offset lies beyond the two visitors there are, yet the fan is in the file: the export
    // isn't cut into pages.
    const query = new URLSearchParams({ ...wish, limit: '15', offset: '7' })
    const headers = { token: user.token }
    const reply = await fetch(`${origin}/api/shoppingMall/exportVisitor?${query}`, { headers })
    const rows = await readSpreadsheet(Buffer.from(await reply.arrayBuffer()))
    return rows.map(([name, phone]) => [name, phone])
  }
  expect(await exported(shop)).toContainEqual(['fan', '138xxxx5678'])
  expect(await exported(great)).toContainEqual(['fan', telephone])
})

test('a company sees through whose shop somebody came', async () => {
  const { head, stranger } = await people({
    head: { account: { shopType: '1', sysLevel: '0' } },
    stranger: { account: { shopType: '1', sysLevel: '0' } },
  })
  const staff = { sysLevel: '88', companyId: head.id, shopType: '1' }
  const { amy, ben, guest, buyer } = await people({
    amy: { account: { ...staff, staffName: 'A01' } },
    ben: { account: { ...staff, staffName: 'B02' } },
    guest: {},
    buyer: {},
  })
  await guest.post('/api/friendsApi/addPopularity', { interviewee: amy.id, type: '2' })
  await buyer.post('/api/friendsApi/addPopularity', { interviewee: head.id, type: '2' })
  const list = async (staffId = '', who = head) => {
    const wish = { queryType: '1', staffId, ...today() }
    const { data } = await who.get('/api/shoppingMall/doGetVisitorByCompany', wish)
    return data?.list.map(({ userId, staffName }) => [userId, staffName])
  }
  // The guest came through Amy's shop and carries her staff name. The buyer came to the company
  // directly, so the name is empty.
  expect(await list()).toEqual([
    [buyer.id, ''],
    [guest.id, 'A01'],
  ])
  expect([await list(amy.id), await list(ben.id)]).toEqual([[[guest.id, 'A01']], []])
  // Neither another company asking about Amy nor Amy asking for herself gets any data, which is
  // different from the empty list for Ben.
  expect([await list(amy.id, stranger), await list('', amy)]).toEqual([undefined, undefined])
})

test('a visitor without a contact phone is reached by that of a parcel, in the shop that sent it', async () => {
  const sees = { products: 1, shop: { showVisitorPhone: true } }
  const { shop, rival, buyer } = await people({
    shop: sees,
    rival: sees,
    buyer: { canSpend: 1000 },
  })
  // Books a visit at the given shop first, since the phone is read from that shop's list of
  // visitors. The buyer is the only one there, so the first entry is theirs.
  const phoneAt = async ({ id, get }: typeof shop) => {
    await countVisit(db, { shopId: id, visitorId: buyer.id, side: 'mall' })
    const { data } = await get('/api/shopDataApi/doGetVisitor', { type: '2', ...today() })
    return data.list[0]!.telephone
  }
  const orderId = await ordered(buyer, shop)
  await payFromWallet(buyer, orderId)
  // Ordering and paying reveal no phone yet; it appears once the parcel has been sent.
  expect(await phoneAt(shop)).toBe('')
  await ship(shop, orderId)
  expect(await phoneAt(shop)).toBe('13800000001')
  // The rival has the same setting and the same visitor but sent no parcel, so the phone stays
  // empty there.
  expect(await phoneAt(rival)).toBe('')
})
