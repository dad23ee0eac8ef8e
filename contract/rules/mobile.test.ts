import { expect, test } from 'vitest'
import { mobileIn } from './mobile'

test.each([
  ['+86 137-1234-5678', '13712345678'],
  ['0086 137 1234 5678', '13712345678'],
  ['(137) 1234 5678 转 9', '13712345678'],
  ['8613712345678', '13712345678'],
])('of "%s" a phone keeps %s', (typed, phone) => expect(mobileIn(typed)).toBe(phone))
