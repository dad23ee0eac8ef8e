/**
 * 1 unpaid, 2 paid, 3 shipped, 5 received, 6 taken back by the buyer, 7 closed by the seller or
 * because nobody paid in time.
 */
export type MallOrderStatus = '1' | '2' | '3' | '5' | '6' | '7'
/** 1 a shop's own goods, 2 goods that a partner sold for their suppliers. */
export type OrderKind = '1' | '2'
export type OrderRole = 'buyer' | 'seller' | 'distributor'

export interface Step {
  by: readonly (OrderRole | 'server')[]
  from: readonly MallOrderStatus[]
  /** Missing: the order stays in its state. */
  to?: MallOrderStatus
  /** Only orders that buyer and seller settle themselves, or only the others. */
  offline?: boolean
  /** Missing: orders of every kind. */
  kind?: OrderKind
}

/** Every legal step of an order. Server and screens read this one table. */
export const orderSteps = {
  pay: { by: ['buyer'], from: ['1'], to: '2', offline: false },
  collect: { by: ['seller'], from: ['1'], to: '2', offline: true },
  cancel: { by: ['buyer'], from: ['1'], to: '6' },
  expire: { by: ['server'], from: ['1'], to: '7', offline: false },
  close: { by: ['seller'], from: ['1', '2'], to: '7' },
  ship: { by: ['seller'], from: ['2'], to: '3' },
  receive: { by: ['buyer'], from: ['3'], to: '5' },
  prepare: { by: ['buyer'], from: ['1'] },
  changePrice: { by: ['seller'], from: ['1'] },
  askAddress: { by: ['buyer'], from: ['2'], kind: '1' },
  answerAddress: { by: ['seller'], from: ['2'], kind: '1' },
  correctParcel: { by: ['seller'], from: ['3', '5'] },
  hide: { by: ['buyer', 'seller', 'distributor'], from: ['5', '6', '7'] },
} as const satisfies Record<string, Step>

export type OrderStep = keyof typeof orderSteps

export interface StepOrder {
  status: string
  /** "5": buyer and seller settle it themselves. */
  paymentMethod?: string
  kind?: string
}

/** Whether a step may be made on an order. Missing facts of the order don't forbid it. */
export function mayStep(name: OrderStep, by: OrderRole | 'server', order: StepOrder): boolean {
  const step: Step = orderSteps[name]
  return (
    step.by.includes(by) &&
    step.from.includes(order.status as MallOrderStatus) &&
    (step.offline === undefined || step.offline === (order.paymentMethod === '5')) &&
    (!step.kind || !order.kind || step.kind === order.kind)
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
  step?: OrderStep
  /** Where the screen offers it; missing: wherever its step is legal, or always. */
  states?: readonly MallOrderStatus[]
  offline?: boolean
  main?: boolean
}

/** The buttons of each screen in the order in which they stand, from the left. */
export const orderButtons: Record<OrderScreen, readonly ButtonRow[]> = {
  buyerList: [
    { action: 'delete', text: '删除订单', step: 'hide' },
    { action: 'share', text: '整单转发' },
    // Offered for distribution orders too: the tap tells why it can't be done.
    { action: 'changeAddress', text: '修改地址', states: ['2'] },
    { action: 'track', text: '查看物流', states: ['3'] },
    { action: 'cancel', text: '取消订单', step: 'cancel' },
    { action: 'view', text: '查看订单', states: ['2', '3'] },
    // An offline order is paid at the checkout's contact notice.
    { action: 'pay', text: '去支付', states: ['1'], main: true },
  ],
  buyerDetail: [
    { action: 'delete', text: '删除订单', step: 'hide', states: ['6', '7'] },
    { action: 'contact', text: '联系卖家' },
    { action: 'share', text: '整单转发' },
    { action: 'changeAddress', text: '修改地址', step: 'askAddress' },
    { action: 'pay', text: '去支付', states: ['1'], main: true },
    { action: 'receive', text: '确认收货', step: 'receive', main: true },
  ],
  sellerList: [
    { action: 'share', text: '整单转发' },
    { action: 'delete', text: '删除订单', step: 'hide' },
    { action: 'close', text: '关闭订单', step: 'close' },
    { action: 'view', text: '查看订单', states: ['2', '3', '5', '6', '7'] },
    { action: 'changePrice', text: '整单改价', step: 'changePrice' },
    { action: 'collected', text: '已线下收款', states: ['5'], offline: true },
    { action: 'collect', text: '已线下收款', step: 'collect', main: true },
  ],
  sellerDetail: [
    { action: 'contact', text: '联系买家', states: ['1'] },
    { action: 'changePrice', text: '整单改价', step: 'changePrice' },
    { action: 'close', text: '关闭订单', step: 'close', states: ['2'] },
    { action: 'delete', text: '删除订单', step: 'hide', states: ['5', '7'] },
    { action: 'share', text: '整单转发' },
    { action: 'track', text: '查看物流', states: ['3', '5'] },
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
      (!states || states.includes(order.status as MallOrderStatus)) &&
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

/** Offline payments ("5") have no name of their own. */
export const paymentMethodTexts: Record<string, string> = {
  1: '支付宝',
  2: '微信app',
  3: '小程序',
  4: '余额',
  8: '货款',
}

/** The tabs of the order lists; the place of a tab names it in a route, `queryStatus` to the server. */
export const orderTabs = {
  buyer: ['全部', '待付款', '待发货', '待收货', '已完成', '已关闭'],
  seller: ['全部', '待收款', '待发货', '已发货', '已完成', '已关闭'],
  queryStatus: [0, 1, 2, 3, 5, 6],
} as const

/** Which states a list holds; the closed ones share a tab, whoever closed them. */
export const statesOfQuery = (queryStatus: number): MallOrderStatus[] =>
  queryStatus === 0
    ? ['1', '2', '3', '5', '6', '7']
    : queryStatus === 6
      ? ['6', '7']
      : [String(queryStatus) as MallOrderStatus]

/** An unpaid order closes an hour after it was made. */
export const secondsToPay = 3600

export const secondsLeftToPay = (createdAt: number, now: number) =>
  Math.floor(createdAt / 1000) + secondsToPay - Math.floor(now / 1000)

export const refundTexts: Record<string, string> = {
  2: '已申请退款',
  3: '退款成功',
  4: '已撤销售后',
}
