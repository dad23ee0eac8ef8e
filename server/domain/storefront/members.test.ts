/*
 * Checks the member list of a shop through the API, against a test server with its own people: who
 * is listed, in what order, and how phone numbers appear.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { account, shop } from '../../db/schema'

const { people, db } = await testServer()
const { dayText, now } = await import('../../clock')

test('a shop sees who follows it and whose birthday it is, and phones only where it may', async () => {
  const { seller, ...fans } = await people({
    seller: {},
    a: { follows: ['seller'], account: { telephone: '13812345678' } },
    b: { follows: ['seller'] },
    c: {},
  })
  // Takes month and day from today, so the test holds on whatever day it runs: on 2027-03-08 it
  // gives 1999-03-08.
  const birthday = `1999${dayText(now()).slice(4)}`
  // The third person has the birthday too but doesn't follow the shop, so a total of 1 below
  // proves that both conditions count.
  for (const { id } of [fans.a, fans.c])
    await db.update(account).set({ birthday }).where(eq(account.id, id))
  const members = async (type: '1' | '2') =>
    (await seller.get('/api/shoppingMall/doGetMyShopMember', { type })).data
  expect(await members('1')).toMatchObject({
    total: 1,
    list: [{ name: 'a', birthday, phone: '138xxxx5678' }],
  })
  expect(await members('2')).toMatchObject({ total: 2, list: [{ name: 'b' }, { name: 'a' }] })
  await db.update(shop).set({ showVisitorPhone: true }).where(eq(shop.userId, seller.id))
  expect((await members('1')).list[0]!.phone).toBe('13812345678')
})
