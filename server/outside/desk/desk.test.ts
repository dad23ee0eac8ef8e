import { expect, test } from 'vitest'
import { operatorAt } from '../../../tests/desk'
import { testServer } from '../../../tests/server'

const { origin, db, people } = await testServer()
const { deskPassword } = await import('./password')
const { newRecord, saveRecord, examineRecord, settleRecord } =
  await import('../../domain/billing/revenue')

test('payments that wait come first, and all others by search and pages', async () => {
  const { anna, ben } = await people({
    anna: { account: { name: '安娜 & Co' } },
    ben: { account: { name: '本' } },
  })
  const note = async (shopId: string, customer: string, day: string) => {
    const { id } = await newRecord(db, shopId, '', customer)
    const form = { billCode: '', customerId: '', ourAccount: '微信', remark: '' }
    await saveRecord(db, shopId, id, { ...form, statementDate: day, amount: 10_000 })
    return id
  }
  await note(ben.id, '久等的客户', '2026-01-01')
  for (let n = 10; n < 70; n++) {
    const id = await note(anna.id, `付清的客户${n}`, '2026-12-01')
    await examineRecord(db, id)
    await settleRecord(db, id, 10_000)
  }
  const desk = await operatorAt(origin, deskPassword())
  const customers = async (query = '') =>
    (await desk.show(`payments${query}`)).match(/(付清|久等)的客户\d*/g)

  const [first, second] = [await customers(), await customers('?page=2')]
  expect(first![0]).toBe('久等的客户')
  expect(new Set([...first!, ...second!]).size).toBe(61)
  expect(await customers(`?search=${ben.phone}`)).toEqual(['久等的客户'])
  const found = await customers(`?search=${encodeURIComponent('安娜 客户42')}`)
  expect(found).toEqual(['付清的客户42'])
  expect(await customers('?search=100%25')).toBeNull()
})
