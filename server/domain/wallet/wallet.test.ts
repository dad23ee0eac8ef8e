/*
 * Runs the wallet code against a test server's database: transfers, shared payments, refunds,
 * provider payments and the pay password. The tests share one database but make new ids or people
 * for themselves, so their exact balances don't disturb each other. Many start the same work
 * several times at once, since the locks and one-time steps only show their worth then. After each
 * test the ledger as a whole is checked too.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { sum } from '@contract/rules/sum'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import type { Caller } from '../../context'

const { db, people } = await testServer()
// Only now, because the settings are read with the first import.
const { transaction } = await import('../../db/transaction')
const { newId } = await import('../../ids')
const { transfer } = await import('./ledger')
const { bookPayment, onPaid, refundPayment, startPayment } = await import('./payments')
const { checkPayPassword, setPayPassword } = await import('./payPassword')
const { giveBack, moneyOnItsWay, payIn, release } = await import('./shares')
const { balanceOf, topUpWallet } = await import('./wallet')

/**
 * Waits for all of the work even when some of it fails, so that a test can count failures instead
 * of stopping at the first.
 */
const outcomes = async (work: Promise<unknown>[]) =>
  (await Promise.allSettled(work)).map((result) => result.status)
const inWallets = (...ids: string[]) => Promise.all(ids.map((id) => balanceOf(db, id)))
// A test can meet its own balances and still leave the ledger uneven; this check fails it then.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

test('many transfers at once never spend more than there is', async () => {
  const [a, b, c] = [newId(), newId(), newId()]
  for (const id of [a, b]) await topUpWallet(db, id, 1000)
  // Both directions at once, so that transactions also wait for each other's wallets.
  const pay = (from: string, to: string) =>
    transaction(db, (tx) =>
      transfer(tx, '', [
        { kind: 'wallet', owner: from, cents: -300 },
        { kind: 'wallet', owner: to, cents: 300 },
      ]),
    )
  // The payments out of a ask for 23 × 300 = 6900, but it can have 1900 at most, its own 1000 and
  // 900 from b. Some must therefore fail, whatever the order.
  const results = await outcomes([
    ...Array.from({ length: 3 }, () => pay(a, b)),
    ...Array.from({ length: 3 }, () => pay(b, a)),
    ...Array.from({ length: 20 }, () => pay(a, c)),
  ])
  expect(results).toContain('rejected')
  const balances = await inWallets(a, b, c)
  // Money only moved among the three, so the two top-ups of 1000 are still there in sum.
  expect(sum(balances)).toBe(2000)
  // A single leg of 1 cent has no counterpart, and the legs of a transfer must come to 0.
  const made = transfer(db, '', [{ kind: 'wallet', owner: a, cents: 1 }])
  await expect(made).rejects.toThrow("doesn't add up")
})

test('a fee is held until it is granted, and comes back whole when it is refused', async () => {
  const [owner, other] = [newId(), newId()]
  const applied = async (payerId: string) => {
    const ofId = newId()
    await topUpWallet(db, payerId, 70000)
    const parts = [{ userId: owner, role: 'supplier' as const, cents: 70000 }]
    const fee = { ofId, payerId, title: '合伙人门槛金' }
    await payIn(db, fee, [{ source: 'wallet', cents: 70000 }], [{ supplierId: owner, parts }])
    return ofId
  }
  const granted = await applied(newId())
  const refused = await applied(other)
  // Both fees of 70000 are held for the owner, but none of it is in a wallet yet.
  expect([await moneyOnItsWay(db, owner), ...(await inWallets(owner, other))]).toEqual([
    140000, 0, 0,
  ])
  // Release only takes shares that are still held, so the second of two grants finds none and pays
  // nothing.
  const grant = () => transaction(db, (tx) => release(tx, granted))
  await Promise.all([grant(), grant()])
  await giveBack(db, refused)
  // The repeated refund must find nothing left to return, or the payer would end with 140000.
  await giveBack(db, refused)
  expect([await moneyOnItsWay(db, owner), ...(await inWallets(owner, other))]).toEqual([
    0, 70000, 70000,
  ])
})

test('a commission that was spent is advanced by the supplier; the next one pays it', async () => {
  const [supplier, partner, buyer, outside] = [newId(), newId(), newId(), newId()]
  // Enough for exactly two sales of 15900.
  await topUpWallet(db, buyer, 31800)
  const sale = async () => {
    const ofId = newId()
    const parts = [
      { userId: partner, role: 'partner' as const, cents: 3900 },
      { userId: supplier, role: 'supplier' as const, cents: 12000 },
    ]
    const paid = { source: 'wallet' as const, cents: 15900 }
    await payIn(db, { ofId, payerId: buyer }, [paid], [{ supplierId: supplier, parts }])
    await release(db, ofId)
    return ofId
  }
  const spend = (owner: string, cents: number) =>
    transfer(db, '', [
      { kind: 'wallet', owner, cents: -cents },
      { kind: 'wallet', owner: outside, cents },
    ])
  const first = await sale()
  await spend(partner, 3900)
  // The partner has 0 left, so the supplier must bear 3900 + 12000 = 15900 out of 12000: 3900
  // cents are missing, the 39 yuan of the message. The refusal comes before any money moves, as
  // the next balances show.
  await expect(giveBack(db, first)).rejects.toThrow('请先充值39元')
  expect(await inWallets(supplier, buyer)).toEqual([12000, 15900])
  await topUpWallet(db, supplier, 5000)
  await giveBack(db, first)
  // 12000 + 5000 − 15900 leaves the supplier 1100, and the buyer has both prices back.
  expect(await inWallets(supplier, partner, buyer)).toEqual([1100, 0, 31800])
  await sale()
  // The partner's new commission of 3900 goes to the supplier, which settles the debt of the first
  // refund.
  expect(await inWallets(supplier, partner)).toEqual([1100 + 12000 + 3900, 0])
})

test('a payment told several times counts once, and no more than it is given back', async () => {
  const { payer } = await people({ payer: {} })
  const payerId = payer.id
  const booked: string[] = []
  let broken = true
  // Throws after the top-up on purpose: a failed handler must take its money back with it, and the
  // payment must stay open for another try.
  onPaid('test', async (tx, payment) => {
    await topUpWallet(tx, payerId, payment.cents)
    if (broken) throw new Error('broken')
    booked.push(payment.id)
  })
  const asked = { provider: 'wechat', purpose: 'test', refId: newId(), cents: 990 } as const
  const order = await startPayment(db, { ...asked, userId: payerId })
  const book = () => transaction(db, (tx) => bookPayment(tx, order))
  await expect(book()).rejects.toThrow('broken')
  broken = false
  await Promise.all([book(), book(), book()])
  // 990 and not 1980 shows that the failed first try left nothing behind.
  expect(await balanceOf(db, payerId)).toBe(990)
  expect(booked).toHaveLength(1)

  // Two refunds of 500 would exceed 990, so just one of the three fits.
  const refunds = [500, 500, 500].map((cents) => refundPayment(db, booked[0]!, cents))
  expect((await outcomes(refunds)).sort()).toEqual(['fulfilled', 'rejected', 'rejected'])
  // Without an amount the rest goes back, here 490, which brings the refunded total to 990.
  expect((await refundPayment(db, booked[0]!)).refunded).toBe(990)
})

describe('the pay password', () => {
  // Turns a refusal into its message, so that guesses made at once can be compared as plain
  // answers.
  const guess = (userId: string) => (password: string) =>
    transaction(db, (tx) => checkPayPassword(tx, { userId } as Caller, password)).then(
      () => 'right',
      (error: Error) => error.message,
    )

  test('is six digits', async () => {
    for (const password of ['', '12345', '1234567', '12345a'])
      await expect(setPayPassword(db, newId(), password)).rejects.toThrow('6位')
  })

  test('may be guessed five times, also when all guesses come at once', async () => {
    const { a, b } = await people({ a: {}, b: {} })
    for (const { id } of [a, b]) await setPayPassword(db, id, '135790')
    const tryA = guess(a.id)
    expect(await tryA('000000')).toBe('支付密码错误')
    expect(await tryA('135790')).toBe('right')
    for (let n = 0; n < 5; n++) await tryA('000000')
    expect(await tryA('135790')).toContain('次数过多')

    const tryB = guess(b.id)
    // Exactly five of the twelve may learn that they were wrong. Were the count read without a
    // lock, more guesses could slip through together.
    const answers = await Promise.all(Array.from({ length: 12 }, () => tryB('000000')))
    expect(answers.filter((answer) => answer === '支付密码错误')).toHaveLength(5)
    expect(await tryB('135790')).toContain('次数过多')
  })
})
