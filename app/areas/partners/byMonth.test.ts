import { expect, test } from 'vitest'
import { byMonth } from './byMonth'

const row = (day: string, orderId: string, price: string) => ({
  mon: Number(day.slice(5, 7)),
  createTime: `${day} 08:00:00`,
  title: '货款',
  orderId,
  price,
})

test('what was paid in stands under its month, a payment in one piece, and no two years together', () => {
  const rows = [
    row('2027-05-03', 'a', '500'),
    row('2027-04-09', 'b', '0.1'),
    row('2027-05-03', 'a', '200.5'),
    row('2026-05-01', 'c', '7'),
  ]
  const months = byMonth(rows).map(({ name, total, orders }) => [name, total, orders.length])
  expect(months).toEqual([
    ['5月', '700.5', 1],
    ['4月', '0.1', 1],
    ['5月', '7', 1],
  ])
})
