import { expect, test } from 'vitest'
import type { AlbumState } from '@contract/rules/albumOrder'
import { albumButtonsOf, stateAfter, type AlbumScreen } from './albumScreens'

const gone = '2026-03-01 10:00:00'
const inApp = { byBuyer: true, paymentMethod: 'wallet' } as const

test.each<[AlbumScreen, AlbumState, string, string?]>([
  ['salesList', 'unpaid', '关闭 转发 编辑 线下收款'],
  ['salesList', 'paid', '转发 退款 发货'],
  ['salesList', 'shipped', '转发 查销售单'],
  ['salesList', 'done', '转发 删除 再来一单 查销售单'],
  ['salesList', 'closed', '转发 删除'],
  ['salesList', 'refunded', '关闭 转发'],
  ['salesDetail', 'unpaid', '转发 关闭 挂起 线下收款'],
  ['salesDetail', 'shipped', '转发 查物流'],
  ['salesDetail', 'suspended', '转发 恢复'],
  ['salesDetail', 'refunded', '转发 关闭 再来一单'],
  ['purchaseList', 'unpaid', '付款 转发 关闭'],
  ['purchaseList', 'paid', '转发'],
  ['purchaseList', 'shipped', '转发 查看物流 确认收货'],
  ['purchaseList', 'done', '转发 关闭 再来一单'],
  ['purchaseList', 'closed', '转发 再来一单'],
  ['purchaseDetail', 'unpaid', '投诉 转发 付款'],
  ['purchaseDetail', 'suspended', '投诉 转发 关闭'],
  ['purchaseDetail', 'closed', '投诉 联系卖家 转发 关闭 再来一单'],
  ['purchaseList', 'unpaid', '付款 转发', gone],
  ['purchaseList', 'suspended', '转发', gone],
  ['purchaseDetail', 'suspended', '投诉 转发', gone],
  ['purchaseList', 'done', '转发 关闭 再来一单', gone],
  ['salesList', 'unpaid', '关闭 转发 编辑 线下收款', gone],
])('%s in state %s offers %s', (screen, state, expected, deliveryTime = '') => {
  const buttons = albumButtonsOf(screen, { ...inApp, state, deliveryTime })
  expect(buttons.map(({ text }) => text).join(' ')).toBe(expected)
})

test('a buyer closes what was paid outside and never sent, and no bill of the seller’s', () => {
  const paid = { state: 'paid', deliveryTime: '', paymentMethod: 'parties' } as const
  const texts = [true, false].map((byBuyer) =>
    albumButtonsOf('purchaseList', { ...paid, byBuyer }).map(({ text }) => text),
  )
  expect(texts).toEqual([['转发', '关闭'], ['转发']])
})

test('what was handed over before it was paid isn’t offered to be sent again', () => {
  const offered = (deliveryTime: string) =>
    albumButtonsOf('salesList', {
      ...inApp,
      state: stateAfter({ deliveryTime }, 'paid'),
      deliveryTime,
    })
  const sends = ['', gone].map((time) => offered(time).some(({ action }) => action === 'ship'))
  expect(sends).toEqual([true, false])
})
