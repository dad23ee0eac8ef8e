/*
 * Checks `isCommon` on passwords to refuse and to take, all against one phone number.
 */
import { expect, test } from 'vitest'
import { isCommon } from './commonPasswords'

test.each([
  '123456',
  '987654321',
  'a123456',
  'Aa123456!',
  '111111',
  'abababab',
  'qq123123',
  '5201314',
  'Woaini1314',
  'PASSWORD',
  '13812345678',
  '345678',
  '12341234',
])('%s is refused', (password) => expect(isCommon(password, '13812345678')).toBe(true))

// 'neu12345x9' passes because three letters precede its row of digits and a digit follows the x,
// which the pattern doesn't allow.
test.each(['geheim77', 'neu12345x9', '蓝天白云1988', '731946', 'maomao的店'])(
  '%s is taken',
  (password) => expect(isCommon(password, '13812345678')).toBe(false),
)
