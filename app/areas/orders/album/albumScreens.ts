import type { AlbumOrder } from '@contract/families/orderApi'
import {
  albumStates,
  albumSteps,
  isOwed,
  type AlbumOrderStatus,
  type AlbumState,
} from '@contract/rules/albumOrder'
import { statesIn } from '@contract/rules/orderStages'
import { stepIsOpen, wordOf } from '@contract/rules/steps'
import type { OrderTabs } from '../orderScreens'

export type AlbumSide = 'buyer' | 'seller'
export type AlbumScreen = 'salesList' | 'salesDetail' | 'purchaseList' | 'purchaseDetail'

export const sideOf = (screen: AlbumScreen): AlbumSide =>
  screen.startsWith('sales') ? 'seller' : 'buyer'

/** The other side, as a screen names it. */
export const partyOf = (screen: AlbumScreen, order: AlbumOrder) =>
  sideOf(screen) === 'seller'
    ? { name: order.buyName, head: order.buyHead }
    : { name: order.sellerName, head: order.sellerHead }

export type AlbumAction =
  | 'share'
  | 'close'
  | 'delete'
  | 'edit'
  | 'collect'
  | 'suspend'
  | 'recover'
  | 'refund'
  | 'ship'
  | 'track'
  | 'view'
  | 'pay'
  | 'receive'
  | 'reorder'
  | 'contact'
  | 'complain'

interface ButtonRow {
  action: AlbumAction
  text: string
  /** The step that it asks for: without the step no button. */
  step?: keyof typeof albumSteps
  /** Where the screen offers it; missing: wherever its step is legal, or always. */
  states?: readonly AlbumState[]
  main?: boolean
}

const share = { action: 'share', text: '转发' } as const
const travelling = statesIn(albumStates, 'travelling')
const received = statesIn(albumStates, 'received')
const over = statesIn(albumStates, 'received', 'calledOff')

/** The buttons of each screen in the order in which they stand, from the left. */
const albumButtons: Record<AlbumScreen, readonly ButtonRow[]> = {
  salesList: [
    { action: 'close', text: '关闭', step: 'closeBySeller' },
    share,
    { action: 'delete', text: '删除', step: 'hide' },
    { action: 'edit', text: '编辑', step: 'changePrice' },
    { action: 'collect', text: '线下收款', step: 'collect', main: true },
    { action: 'refund', text: '退款', step: 'refund' },
    { action: 'ship', text: '发货', step: 'ship', main: true },
    { action: 'reorder', text: '再来一单', states: received },
    { action: 'view', text: '查销售单', states: [...travelling, ...received] },
  ],
  salesDetail: [
    share,
    { action: 'close', text: '关闭', step: 'closeBySeller' },
    { action: 'suspend', text: '挂起', step: 'suspend' },
    { action: 'collect', text: '线下收款', step: 'collect', main: true },
    { action: 'refund', text: '退款', step: 'refund' },
    { action: 'ship', text: '发货', step: 'ship', main: true },
    { action: 'track', text: '查物流', states: travelling },
    { action: 'recover', text: '恢复', step: 'recover', main: true },
    { action: 'reorder', text: '再来一单', states: over },
  ],
  purchaseList: [
    { action: 'pay', text: '付款', step: 'pay', main: true },
    share,
    { action: 'track', text: '查看物流', states: travelling },
    { action: 'receive', text: '确认收货', step: 'receive', main: true },
    {
      action: 'close',
      text: '关闭',
      step: 'closeByBuyer',
      states: ['unpaid', 'suspended', 'done', 'refunded'],
    },
    { action: 'reorder', text: '再来一单', states: over },
  ],
  purchaseDetail: [
    { action: 'complain', text: '投诉' },
    { action: 'contact', text: '联系卖家', states: over },
    share,
    { action: 'track', text: '查看物流', states: travelling },
    { action: 'receive', text: '确认收货', step: 'receive', main: true },
    { action: 'close', text: '关闭', step: 'closeByBuyer', states: ['suspended', ...over] },
    { action: 'reorder', text: '再来一单', states: over },
    { action: 'pay', text: '付款', step: 'pay', main: true },
  ],
}

type Standing = Pick<AlbumOrder, 'orderStatus' | 'deliveryTime'>

/** Its goods have left, its money hasn't come. */
export const isOwedFor = ({ orderStatus, deliveryTime }: Standing) =>
  isOwed(wordOf(albumStates, orderStatus), deliveryTime)

/** The buttons that a screen shows for an order as it stands, from the left. */
export function albumButtonsOf(screen: AlbumScreen, order: Standing) {
  const state = wordOf(albumStates, order.orderStatus)
  if (!state) return []
  return albumButtons[screen].filter(
    ({ step, states }) =>
      !(step === 'closeByBuyer' && isOwedFor(order)) &&
      (!step || stepIsOpen(albumSteps[step], sideOf(screen), state)) &&
      (!states || states.includes(state)),
  )
}

/** What was handed over before it was paid needs no more sending. */
export const stateAfter = ({ deliveryTime }: { deliveryTime: string }, to: AlbumState) =>
  to === 'paid' && deliveryTime ? 'shipped' : to

const common = { 3: '已发货', 4: '挂起', 5: '已完成', 6: '已关闭', 7: '已退款' }

/** How each screen names an order's state. */
export const albumStateTexts: Record<AlbumScreen, Record<AlbumOrderStatus, string>> = {
  salesList: { ...common, 1: '待收款', 2: '待配货' },
  salesDetail: { ...common, 1: '待收款', 2: '待配货', 6: '已取消' },
  purchaseList: { ...common, 1: '待付款', 2: '待发货' },
  purchaseDetail: { ...common, 1: '待付款', 2: '配货中', 3: '待收货', 6: '已取消' },
}

export const albumTabs: Record<AlbumSide, OrderTabs> = {
  seller: {
    labels: ['全部', '待收款', '待配货', '已发货', '挂起/退款', '已完成', '已关闭'],
    codes: [0, 1, 2, 3, 4, 5, 6],
  },
  buyer: {
    labels: ['全部', '待付款', '待发货', '已发货', '挂起/退款', '已完成'],
    codes: [0, 1, 2, 3, 4, 5],
  },
}

export const albumPaymentTexts: Record<string, string> = {
  0: '线下支付',
  1: '支付宝',
  2: '微信',
  3: '小程序',
  4: '余额',
}
