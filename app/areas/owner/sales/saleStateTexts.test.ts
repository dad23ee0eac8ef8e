/*
 * Checks the texts for staff in full, and those for distributed and own sales by the one state
 * where they differ.
 */
import { expect, test } from 'vitest'
import { saleStateTexts } from './saleStateTexts'

test('no money is announced to staff, whom the company pays by itself', () => {
  const { givenBack, ...paid } = saleStateTexts({ isStaff: true })
  expect(givenBack).toBe('已取消')
  expect(new Set(Object.values(paid))).toEqual(new Set(['由公司结算']))
  expect(saleStateTexts({ distributed: true }).settled).toBe('已预收货款')
  expect(saleStateTexts({}).settled).toBe('已线下收款')
})
