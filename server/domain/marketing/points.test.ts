/*
 * Plays one person's points through the HTTP routes, from an empty balance over daily sign-ins to
 * draws whose outcome is fixed. The steps build on one another: the expected balances follow from
 * the calls before them, so no step can move or drop out alone. The database is touched directly
 * only to set prizes and the balance and to read the moves.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'

const { people, db, moveClock } = await testServer()
const { pointBalance, pointMove } = await import('../../db/schema')
const { setPointPrizes } = await import('./points')

test('signing in brings points once a day; each draw costs some and brings its prize', async () => {
  const { anna } = await people({ anna: {} })
  const state = async () => (await anna.get('/api/taskRewardApi/doGetSignIn')).data
  const raffle = (fields = {}) => anna.post('/api/taskRewardApi/startRaffle', fields)
  expect(await state()).toEqual({ cumulative: 0, signIn: false, integral: 0 })

  // Without a type the route signs in instead of drawing; of three at once, one counts.
  const replies = await Promise.all([raffle(), raffle(), raffle()])
  expect(replies.filter(({ code }) => code === '0000000')).toHaveLength(1)
  expect(await state()).toEqual({ cumulative: 1, signIn: true, integral: 5 })
  expect((await raffle({ type: '1' })).msg).toBe('积分不足，满30积分可参与抽奖')
  await moveClock(24 * 3600_000)
  expect((await state()).signIn).toBe(false)
  await raffle()
  expect((await state()).integral).toBe(10)

  // Weight 0 leaves one possible prize, which makes the draws below predictable.
  await setPointPrizes(db, [
    { name: '谢谢惠顾', points: 0, weight: 0 },
    { name: '奖励5积分', points: 5, weight: 1 },
  ])
  await db.update(pointBalance).set({ points: 40 }).where(eq(pointBalance.userId, anna.id))
  const again = { type: '1', requestId: 'the same tap' }
  const [won, same] = [await raffle(again), await raffle(again)]
  expect(won.data.name).toBe('奖励5积分')
  expect(same.data).toEqual(won.data)
  // 40 - 10 + 5: the repeated requestId gets the first reply again and pays nothing.
  expect((await state()).integral).toBe(35)
  const draws = await Promise.all([1, 2, 3].map(() => raffle({ type: '1' })))
  // Each costs 10 and brings 5, so that the third finds 25.
  expect(draws.filter(({ code }) => code === '0000000')).toHaveLength(2)
  const moves = await db.select().from(pointMove).where(eq(pointMove.userId, anna.id))
  // Two sign-ins bring 10, three draws -15 together: the sum is -5, the balance 25.
  const sum = moves.reduce((all, { points }) => all + points, 0)
  // 30 were given by hand.
  expect((await state()).integral).toBe(sum + 30)
  const records = await anna.get('/api/taskRewardApi/doGetLuckyDrawOrExchangeRecords', {
    queryType: '2',
  })
  expect(records.data.list).toHaveLength(moves.length)
})
