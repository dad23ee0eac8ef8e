import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'

const { people, db } = await testServer()
const { countVisit, visitorCounters } = await import('./visits')
const { at } = await import('../../clock')
const day = 24 * 3600_000
const wednesday = new Date('2099-06-17T12:00:00+08:00')

test('who comes again is one visitor, in every period', async () => {
  const { shop, fan, other } = await people({
    shop: { products: 1, balance: 0 },
    fan: { follows: ['shop'] },
    other: {},
  })
  const came = (who: string, days: number, side: 'album' | 'mall' = 'mall') =>
    countVisit(db, { shopId: shop.id, visitorId: who, side }, new Date(+wednesday - days * day))
  const counted = (side: 'album' | 'mall' = 'mall') =>
    at(wednesday, () => visitorCounters(db, shop.id, side))
  for (const days of [40, 20, 5, 2, 0, 0]) await came(fan.id, days)
  await came(other.id, 20)
  await came(other.id, 1, 'album')
  expect(await counted()).toMatchObject({
    ...{ dayVisitorNum: 1, weekVisitorNum: 1, monVisitorNum: 1, visitorNum: 2 },
    ...{ dayPopularity: 2, weekPopularity: 3, monPopularity: 4, popularity: 7 },
    ...{ dayFansNum: 0, fansNum: 1, fansOrderNum: 0, followNum: 0 },
  })
  expect((await counted('album')).visitorNum).toBe(1)

  await Promise.all(Array.from({ length: 8 }, () => came('newcomer', 0)))
  const { dayVisitorNum, dayPopularity } = await counted()
  expect([dayVisitorNum, dayPopularity]).toEqual([2, 10])
})
