import { expect, test } from 'vitest'
import { missing } from './needs'

const filled = { name: '林夕', phone: '13900000001', isMobile: true, address: '杭州' }

test.each([
  [{}, ''],
  [{ address: ' ', phone: '' }, '请添加手机号'],
  [{ address: '', isMobile: false }, '电话格式有误'],
  [{ address: ' \n' }, '请添加地区'],
])('%o lacks "%s"', (changed, words) => {
  expect(missing('priceApplication', { ...filled, ...changed })).toBe(words)
})
