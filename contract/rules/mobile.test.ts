import { expect, test } from 'vitest'
import { barePhone, mobileIn } from './mobile'

test.each([
  ['+86 137-1234-5678', '13712345678'],
  ['0086 137 1234 5678', '13712345678'],
  ['8613712345678', '13712345678'],
  ['137 1234', '1371234'],
])('of "%s" a field for phones keeps %s', (typed, phone) => expect(mobileIn(typed)).toBe(phone))

test.each([
  ['+86 137-1234-5678', '13712345678'],
  ['0571-8888 8888', '0571-8888 8888'],
  ['13712345678 转 9', '13712345678 转 9'],
  ['13712345678-9', '13712345678-9'],
])('"%s" is kept as %s', (written, phone) => expect(barePhone(written)).toBe(phone))
