import { expect, test } from 'vitest'
import { albumStates, type AlbumOrderStatus } from '@contract/rules/albumOrder'
import { albumButtonsOf, stateAfter, type AlbumScreen } from './albumScreens'

const gone = '2026-03-01 10:00:00'

test.each<[AlbumScreen, AlbumOrderStatus, string, string?]>([
  ['salesList', '1', '关闭 转发 编辑 线下收款'],
  ['salesList', '2', '转发 退款 发货'],
  ['salesList', '3', '转发 查销售单'],
  ['salesList', '5', '转发 删除 再来一单 查销售单'],
  ['salesList', '6', '转发 删除'],
  ['salesList', '7', '关闭 转发'],
  ['salesDetail', '1', '转发 关闭 挂起 线下收款'],
  ['salesDetail', '3', '转发 查物流'],
  ['salesDetail', '4', '转发 恢复'],
  ['salesDetail', '7', '转发 关闭 再来一单'],
  ['purchaseList', '1', '付款 转发 关闭'],
  ['purchaseList', '2', '转发'],
  ['purchaseList', '3', '转发 查看物流 确认收货'],
  ['purchaseList', '5', '转发 关闭 再来一单'],
  ['purchaseList', '6', '转发 再来一单'],
  ['purchaseDetail', '1', '投诉 转发 付款'],
  ['purchaseDetail', '4', '投诉 转发 关闭'],
  ['purchaseDetail', '6', '投诉 联系卖家 转发 关闭 再来一单'],
  ['purchaseList', '1', '付款 转发', gone],
  ['purchaseList', '4', '转发', gone],
  ['purchaseDetail', '4', '投诉 转发', gone],
  ['purchaseList', '5', '转发 关闭 再来一单', gone],
  ['salesList', '1', '关闭 转发 编辑 线下收款', gone],
])('%s in state %s offers %s', (screen, orderStatus, expected, deliveryTime = '') => {
  const buttons = albumButtonsOf(screen, { orderStatus, deliveryTime })
  expect(buttons.map(({ text }) => text).join(' ')).toBe(expected)
})

test('what was handed over before it was paid isn’t offered to be sent again', () => {
  const offered = (deliveryTime: string) =>
    albumButtonsOf('salesList', {
      orderStatus: albumStates[stateAfter({ deliveryTime }, 'paid')],
      deliveryTime,
    })
  const sends = ['', gone].map((time) => offered(time).some(({ action }) => action === 'ship'))
  expect(sends).toEqual([true, false])
})
