import {
  mallStates,
  mallSteps,
  type CaseState,
  type MallState,
  type MallStep,
  type OrderKind,
  type OrderRole,
  type PaymentMethod,
} from '@contract/rules/mallOrder'
import { statesIn } from '@contract/rules/orderStages'
import type { AheadBack } from '@contract/rules/payment'
import { stepIsOpen } from '@contract/rules/steps'

/** The facts of an order on which its steps depend. */
export interface StepOrder {
  state: MallState
  paymentMethod?: PaymentMethod
  kind?: OrderKind
}

/** Buyer and seller settle the payment themselves, and give it back themselves. */
export const isOffline = ({ paymentMethod }: Pick<StepOrder, 'paymentMethod'>) =>
  paymentMethod === 'parties'

/** Distributed goods come from several places: no one seller can answer for a new address. */
const notWhenDistributed: readonly MallStep[] = ['askAddress', 'answerAddress']

export const mayStep = (name: MallStep, by: OrderRole, order: StepOrder) =>
  stepIsOpen(mallSteps[name], by, order.state, isOffline(order)) &&
  !(order.kind === 'distributed' && notWhenDistributed.includes(name))

/** Where money went that was paid ahead and couldn't go back there. */
export const aheadBackTexts: Record<AheadBack, string> = {
  inWallet: '已退回余额',
  withoutBonus: '储值金已退回余额，赠送金已失效',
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
  /** The states in which the screen offers it; missing: wherever its step is legal, or always. */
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
    { action: 'cancel', text: '取消订单', step: 'callOff' },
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
    // An order is shipped from its own screen.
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
  return orderButtons[screen].filter(
    ({ step, states, offline }) =>
      (!step || mayStep(step, role, order)) &&
      (!states || states.includes(order.state)) &&
      (offline === undefined || offline === isOffline(order)),
  )
}

const common = { paid: '待发货', done: '已完成', closed: '已关闭' } as const

/** How each screen names an order's state. */
export const orderStateTexts: Record<OrderScreen, Record<MallState, string>> = {
  buyerList: { ...common, unpaid: '待付款', shipped: '待收货', cancelled: '已取消' },
  buyerDetail: { ...common, unpaid: '待付款', shipped: '待收货', cancelled: '' },
  sellerList: { ...common, unpaid: '待收款', shipped: '已发货', cancelled: '已取消' },
  sellerDetail: { ...common, unpaid: '待收款', shipped: '待收货', cancelled: '已取消' },
  distributorList: { ...common, unpaid: '待收款', shipped: '已发货', cancelled: '已关闭' },
  distributorDetail: { ...common, unpaid: '', shipped: '已发货', cancelled: '' },
}

export const paymentMethodTexts: Record<PaymentMethod, string> = {
  alipay: '支付宝',
  wechat: '微信app',
  miniProgram: '小程序',
  wallet: '余额',
  parties: '线下支付',
  goodsMoney: '货款',
  storedValue: '储值',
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

/** What its sender has to do about a part of an order, the most urgent first. */
const duties: Record<CaseState, number> = { open: 1, none: 2, withdrawn: 2, refunded: 3 }
export const byDuty = (one: { state: CaseState }, other: { state: CaseState }) =>
  duties[one.state] - duties[other.state]

export const refundTexts: Record<CaseState, string> = {
  none: '',
  open: '已申请退款',
  refunded: '退款成功',
  withdrawn: '已撤销售后',
}

/**
 * What an unpaid order says whose time to pay is over, by the seconds that it had left when it came. The
 * server closes such orders within a minute; one that it keeps open was perhaps paid, and waits for the
 * provider's word.
 */
export const lateText = (left: number) => (left < -120 ? '支付结果确认中' : '订单已关闭')
