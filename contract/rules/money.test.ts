import { describe, expect, test } from 'vitest'
import { percentOf, toCents, yuan, yuanFixed } from './money'

describe('money', () => {
  test.each([
    ['12.5', 1250],
    ['0.29', 29],
    ['1.005', 101],
    ['.5', 50],
    ['12.', 1200],
    ['-3.10', -310],
    [19.99, 1999],
    ['12345.60', 1234560],
    ['0', 0],
    ['', undefined],
    [' ', undefined],
    ['.', undefined],
    ['1e3', undefined],
    ['12a', undefined],
    [null, undefined],
    [NaN, undefined],
  ])('toCents(%j) is %j', (value, cents) => expect(toCents(value)).toBe(cents))

  test.each([
    [1250, '12.5', '12.50'],
    [1200, '12', '12.00'],
    [100000, '1000', '1000.00'],
    [5, '0.05', '0.05'],
    [-5, '-0.05', '-0.05'],
    [0, '0', '0.00'],
    [undefined, '', ''],
  ])('%j cents are %j, fixed %j', (cents, short, fixed) => {
    expect(yuan(cents)).toBe(short)
    expect(yuanFixed(cents)).toBe(fixed)
  })

  test('a missing amount is what the caller says', () => expect(toCents('', 0)).toBe(0))

  test.each([
    [19900, '80', 15920],
    [1000, '8.5', 85],
    [999, '33.33', 333],
    [5, '50', 3],
  ])('of %j cents %s %% are %j', (cents, percent, part) =>
    expect(percentOf(cents, percent)).toBe(part),
  )
})
