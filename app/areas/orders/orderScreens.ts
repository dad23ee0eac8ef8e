import {
  mallStates,
  mallSteps,
  type MallOrderStatus,
  type MallState,
  type MallStep,
  type OrderRole,
} from '@contract/rules/mallOrder'
import { statesIn } from '@contract/rules/orderStages'
import { stepIsOpen, wordOf } from '@contract/rules/steps'

/** An order as screens know it. */
export interface StepOrder {
  status: string
  /** "5": buyer and seller settle it themselves. */
  paymentMethod?: string
  /** "2": goods of suppliers, sold by a partner. */
  kind?: string
}

/** Their goods come from several places, so that no one seller can answer for a new address. */
const notWhenDistributed: readonly MallStep[] = ['askAddress', 'answerAddress']

export function mayStep(name: MallStep, by: OrderRole, order: StepOrder): boolean {
  const state = wordOf(mallStates, order.status) ?? ''
  return (
    stepIsOpen(mallSteps[name], by, state, order.paymentMethod === '5') &&
    !(order.kind === '2' && notWhenDistributed.includes(name))
  )
}

export type OrderScreen =
  | 'buyerList'
  | 'buyerDetail'
  | 'sellerList'
  | 'sellerDetail'
  | 'distributorList'
  | 'distributorDetail'

export type OrderAction =
  | 'pay'
  | 'view'
  | 'cancel'
  | 'changeAddress'
  | 'track'
  | 'share'
  | 'delete'
  | 'contact'
  | 'receive'
  | 'collect'
  | 'collected'
  | 'changePrice'
  | 'close'
  | 'ship'

interface ButtonRow {
  action: OrderAction
  text: string
  /** The step that it asks for: without the step no button. */
  step?: MallStep
  /** Where the screen offers it; missing: wherever its step is legal, or always. */
  states?: readonly MallState[]
  offline?: boolean
  main?: boolean
}

const unpaid = statesIn(mallStates, 'unpaid')
const unsent = statesIn(mallStates, 'unsent')
const travelling = statesIn(mallStates, 'travelling')
const received = statesIn(mallStates, 'received')
const calledOff = statesIn(mallStates, 'calledOff')

/** The buttons of each screen in the order in which they stand, from the left. */
export const orderButtons: Record<OrderScreen, readonly ButtonRow[]> = {
  buyerList: [
    { action: 'delete', text: '删除订单', step: 'hide' },
    { action: 'share', text: '整单转发' },
    // Offered for distribution orders too: the tap tells why it can't be done.
    { action: 'changeAddress', text: '修改地址', states: unsent },
    { action: 'track', text: '查看物流', states: travelling },
    { action: 'cancel', text: '取消订单', step: 'cancel' },
    { action: 'view', text: '查看订单', states: [...unsent, ...travelling] },
    // An offline order is paid at the checkout's contact notice.
    { action: 'pay', text: '去支付', states: unpaid, main: true },
  ],
  buyerDetail: [
    { action: 'delete', text: '删除订单', step: 'hide', states: calledOff },
    { action: 'contact', text: '联系卖家' },
    { action: 'share', text: '整单转发' },
    { action: 'changeAddress', text: '修改地址', step: 'askAddress' },
    { action: 'pay', text: '去支付', states: unpaid, main: true },
    { action: 'receive', text: '确认收货', step: 'receive', main: true },
  ],
  sellerList: [
    { action: 'share', text: '整单转发' },
    { action: 'delete', text: '删除订单', step: 'hide' },
    { action: 'close', text: '关闭订单', step: 'close' },
    // There it is shipped.
    { action: 'view', text: '查看订单', states: unsent, main: true },
    { action: 'view', text: '查看订单', states: [...travelling, ...received, ...calledOff] },
    { action: 'changePrice', text: '整单改价', step: 'changePrice' },
    { action: 'collected', text: '已线下收款', states: received, offline: true },
    { action: 'collect', text: '已线下收款', step: 'collect', main: true },
  ],
  sellerDetail: [
    { action: 'contact', text: '联系买家', states: unpaid },
    { action: 'changePrice', text: '整单改价', step: 'changePrice' },
    { action: 'close', text: '关闭订单', step: 'close', states: unsent },
    { action: 'delete', text: '删除订单', step: 'hide', states: ['done', 'closed'] },
    { action: 'share', text: '整单转发' },
    { action: 'track', text: '查看物流', states: [...travelling, ...received] },
    { action: 'ship', text: '确认发货', step: 'ship', main: true },
  ],
  distributorList: [
    { action: 'share', text: '整单转发' },
    { action: 'view', text: '查看订单' },
  ],
  distributorDetail: [
    { action: 'contact', text: '联系买家' },
    { action: 'share', text: '整单转发' },
  ],
}

/** The buttons that a screen shows for an order, from the left. */
export function buttonsOf(screen: OrderScreen, order: StepOrder) {
  const role = screen.startsWith('buyer') ? 'buyer' : 'seller'
  const state = wordOf(mallStates, order.status)
  return orderButtons[screen].filter(
    ({ step, states, offline }) =>
      (!step || mayStep(step, role, order)) &&
      (!states || (!!state && states.includes(state))) &&
      (offline === undefined || offline === (order.paymentMethod === '5')),
  )
}

const common = { 2: '待发货', 5: '已完成', 7: '已关闭' } as const

/** How each screen names an order's state. */
export const orderStateTexts: Record<OrderScreen, Record<MallOrderStatus, string>> = {
  buyerList: { ...common, 1: '待付款', 3: '待收货', 6: '已取消' },
  buyerDetail: { ...common, 1: '待付款', 3: '待收货', 6: '' },
  sellerList: { ...common, 1: '待收款', 3: '已发货', 6: '已取消' },
  sellerDetail: { ...common, 1: '待收款', 3: '待收货', 6: '已取消' },
  distributorList: { ...common, 1: '待收款', 3: '已发货', 6: '已关闭' },
  distributorDetail: { ...common, 1: '待收款', 3: '已发货', 6: '' },
}

/** What the parties settled themselves ("5") has no name of its own. */
export const paymentMethodTexts: Record<string, string> = {
  1: '支付宝',
  2: '微信app',
  3: '小程序',
  4: '余额',
  8: '货款',
  9: '储值',
}

/** The tabs of a list; the place of a tab names it in a route, its code to the server. */
export interface OrderTabs {
  labels: readonly string[]
  codes: readonly number[]
}
const codes = [0, 1, 2, 3, 5, 6]
export const orderTabs = {
  buyer: { labels: ['全部', '待付款', '待发货', '待收货', '已完成', '已关闭'], codes },
  seller: { labels: ['全部', '待收款', '待发货', '已发货', '已完成', '已关闭'], codes },
} satisfies Record<string, OrderTabs>

export const refundTexts: Record<string, string> = {
  2: '已申请退款',
  3: '退款成功',
  4: '已撤销售后',
}
