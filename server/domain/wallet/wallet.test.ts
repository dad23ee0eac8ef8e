import { eq, sum } from 'drizzle-orm'
import { describe, expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import type { Caller } from '../../context'

const { db, people } = await testServer()
// Only now, because the settings are read with the first import.
const { transaction } = await import('../../db/transaction')
const { balanceRecord } = await import('../../db/schema')
const { newId } = await import('../../ids')
const { bookPayment } = await import('./payments')
const wallet = await import('./wallet')
const { balanceOf, moveMoney, moneyOnItsWay, refundPayment, takeBackMoney } = wallet

const records = async (userId: string) => {
  const [row] = await db
    .select({ cents: sum(balanceRecord.cents).mapWith(Number) })
    .from(balanceRecord)
    .where(eq(balanceRecord.userId, userId))
  return row!.cents ?? 0
}
const outcomes = async (work: Promise<unknown>[]) =>
  (await Promise.allSettled(work)).map((result) => result.status)

test('many payments at once never spend more than there is, and the records agree', async () => {
  const { a, b } = await people({ a: {}, b: {} })
  const about = { category: 2, title: '购物' }
  await moveMoney(db, { userId: a.id, cents: 1000, ...about })
  await moveMoney(db, { userId: b.id, cents: 1000, ...about })
  // Both directions at once, so that transactions also wait for each other's wallets.
  const pay = (from: string, to: string) =>
    transaction(db, async (tx) => {
      await moveMoney(tx, { userId: from, cents: -300, ...about })
      await moveMoney(tx, { userId: to, cents: 300, ...about })
    })
  const toThird = newId()
  const results = await outcomes([
    ...Array.from({ length: 3 }, () => pay(a.id, b.id)),
    ...Array.from({ length: 3 }, () => pay(b.id, a.id)),
    ...Array.from({ length: 20 }, () => pay(a.id, toThird)),
  ])
  expect(results).toContain('rejected')
  const balances = await Promise.all([a.id, b.id, toThird].map((id) => balanceOf(db, id)))
  expect(balances.reduce((total, cents) => total + cents)).toBe(2000)
  expect(Math.min(...balances)).toBeGreaterThanOrEqual(0)
  expect(await Promise.all([a.id, b.id, toThird].map(records))).toEqual(balances)
})

test('money on its way arrives once, less what was taken back', async () => {
  const [seller, orderId] = [newId(), newId()]
  await wallet.holdMoney(db, { userId: seller, cents: 5000, orderId })
  await takeBackMoney(db, orderId, { userId: seller, cents: 1200 })
  const tooMuch = transaction(db, (tx) =>
    takeBackMoney(tx, orderId, { userId: seller, cents: 3801 }),
  )
  await expect(tooMuch).rejects.toThrow('超出')
  expect(await moneyOnItsWay(db, seller)).toBe(3800)
  const release = () => transaction(db, (tx) => wallet.releaseMoney(tx, orderId))
  await Promise.all([release(), release(), release()])
  expect(await takeBackMoney(db, orderId)).toBe(0)
  expect([await balanceOf(db, seller), await moneyOnItsWay(db, seller)]).toEqual([3800, 0])
})

test('a payment told several times counts once, and no more than it is given back', async () => {
  const payerId = newId()
  const booked: string[] = []
  let broken = true
  wallet.onPaid('test', async (tx, payment) => {
    await moveMoney(tx, { userId: payerId, cents: payment.cents, category: 29, title: '充值' })
    if (broken) throw new Error('broken')
    booked.push(payment.id)
  })
  const asked = { provider: 'wechat', purpose: 'test', refId: newId(), cents: 990 } as const
  const order = await wallet.startPayment(db, { ...asked, userId: payerId })
  const book = () => transaction(db, (tx) => bookPayment(tx, order))
  await expect(book()).rejects.toThrow('broken')
  broken = false
  await Promise.all([book(), book(), book()])
  expect(await balanceOf(db, payerId)).toBe(990)
  expect(booked).toHaveLength(1)

  const refunds = [500, 500, 500].map((cents) => refundPayment(db, booked[0]!, cents))
  expect((await outcomes(refunds)).sort()).toEqual(['fulfilled', 'rejected', 'rejected'])
  expect((await refundPayment(db, booked[0]!)).refunded).toBe(990)
})

describe('the pay password', () => {
  const guess = (userId: string) => (password: string) =>
    transaction(db, (tx) => wallet.checkPayPassword(tx, { userId } as Caller, password)).then(
      () => 'right',
      (error: Error) => error.message,
    )

  test('is six digits', async () => {
    for (const password of ['', '12345', '1234567', '12345a'])
      await expect(wallet.setPayPassword(db, newId(), password)).rejects.toThrow('6位')
  })

  test('may be guessed five times, also when all guesses come at once', async () => {
    const { a, b } = await people({ a: {}, b: {} })
    for (const { id } of [a, b]) await wallet.setPayPassword(db, id, '135790')
    const tryA = guess(a.id)
    expect(await tryA('000000')).toBe('支付密码错误')
    expect(await tryA('135790')).toBe('right')
    for (let n = 0; n < 5; n++) await tryA('000000')
    expect(await tryA('135790')).toContain('次数过多')

    const tryB = guess(b.id)
    const answers = await Promise.all(Array.from({ length: 12 }, () => tryB('000000')))
    expect(answers.filter((answer) => answer === '支付密码错误')).toHaveLength(5)
    expect(await tryB('135790')).toContain('次数过多')
  })
})
