/*
 * Checks how sums are written: thousands grouped, two decimals, the minus before the ￥, and text
 * that is no number left as it stands.
 */
import { expect, it } from 'vitest'
import { changeText, sumText } from './sumText'

it.each([
  ['12345.6', '￥12,345.60'],
  ['1234567', '￥1,234,567.00'],
  [999.9, '￥999.90'],
  ['0', '￥0.00'],
  ['-1234.05', '-￥1,234.05'],
  ['--', '￥--'],
  [undefined, '￥'],
])('%s is counted as %s', (amount, text) => expect(sumText(amount)).toBe(text))

it.each([
  ['+1234.50', '+￥1,234.50'],
  ['-50.00', '-￥50.00'],
  ['0.00', '￥0.00'],
])('%s is told as %s', (amount, text) => expect(changeText(amount)).toBe(text))
