import {
  albumStates,
  albumSteps,
  isOwed,
  type AlbumPayment,
  type AlbumState,
} from '@contract/rules/albumOrder'
import { isIn, statesIn } from '@contract/rules/orderStages'
import { stepIsOpen } from '@contract/rules/steps'
import type { OrderTabs } from '../orderScreens'
import type { PostOrder } from './reads'

export type AlbumSide = 'buyer' | 'seller'
export type AlbumScreen = 'salesList' | 'salesDetail' | 'purchaseList' | 'purchaseDetail' | 'shared'

export const sideOf = (screen: AlbumScreen): AlbumSide =>
  screen.startsWith('sales') ? 'seller' : 'buyer'

/** The other side, as a screen names it. */
export const partyOf = (screen: AlbumScreen, order: PostOrder) =>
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
  /** The states in which the screen offers it; missing: wherever its step is legal, or always. */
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
    { action: 'close', text: '关闭', step: 'closeByBuyer' },
    { action: 'close', text: '关闭', step: 'callOff' },
    { action: 'close', text: '关闭', step: 'putAway', states: ['done', 'refunded'] },
    { action: 'reorder', text: '再来一单', states: over },
  ],
  purchaseDetail: [
    { action: 'complain', text: '投诉' },
    { action: 'contact', text: '联系卖家', states: over },
    share,
    { action: 'track', text: '查看物流', states: travelling },
    { action: 'receive', text: '确认收货', step: 'receive', main: true },
    { action: 'close', text: '关闭', step: 'closeByBuyer', states: ['suspended'] },
    { action: 'close', text: '关闭', step: 'callOff' },
    { action: 'close', text: '关闭', step: 'putAway' },
    { action: 'reorder', text: '再来一单', states: over },
    { action: 'pay', text: '付款', step: 'pay', main: true },
  ],
  // Whoever was sent a link can only pay, by buttons of its own.
  shared: [],
}

type Standing = Pick<PostOrder, 'state' | 'deliveryTime'>
type Settled = Pick<PostOrder, 'paymentMethod' | 'byBuyer'>

/** The goods have left, the money hasn't come. */
export const isOwedFor = ({ state, deliveryTime }: Standing) => isOwed(state, deliveryTime)

/** A bill may come without one: its seller doesn't know where the buyer lives. */
export const lacksAddress = ({
  receivingAddress,
  deliveryTime,
  state,
}: Standing & Pick<PostOrder, 'receivingAddress'>) =>
  !receivingAddress && !deliveryTime && isIn(state, 'unpaid', 'unsent')

/** The buyer has ordered and paid outside the app; what a seller writes on a bill is the seller's. */
const isSettledByBuyer = ({ paymentMethod, byBuyer }: Settled) =>
  paymentMethod === 'parties' && byBuyer

/** The buttons that a screen shows for an order as it stands, from the left. */
export const albumButtonsOf = (screen: AlbumScreen, order: Standing & Settled) =>
  albumButtons[screen].filter(
    ({ step, states }) =>
      !(step === 'closeByBuyer' && isOwedFor(order)) &&
      (!step ||
        stepIsOpen(albumSteps[step], sideOf(screen), order.state, isSettledByBuyer(order))) &&
      (!states || states.includes(order.state)),
  )

/** Goods that were handed over before they were paid need no more sending. */
export const stateAfter = ({ deliveryTime }: { deliveryTime: string }, to: AlbumState) =>
  to === 'paid' && deliveryTime ? 'shipped' : to

const common = {
  shipped: '已发货',
  suspended: '挂起',
  done: '已完成',
  closed: '已关闭',
  refunded: '已退款',
}

const bought = {
  ...common,
  unpaid: '待付款',
  paid: '配货中',
  shipped: '待收货',
  closed: '已取消',
}

/** How each screen names an order's state. */
export const albumStateTexts: Record<AlbumScreen, Record<AlbumState, string>> = {
  salesList: { ...common, unpaid: '待收款', paid: '待配货' },
  salesDetail: { ...common, unpaid: '待收款', paid: '待配货', closed: '已取消' },
  purchaseList: { ...common, unpaid: '待付款', paid: '待发货' },
  purchaseDetail: bought,
  shared: bought,
}

export const albumOrderTabs: Record<AlbumSide, OrderTabs> = {
  seller: {
    labels: ['全部', '待收款', '待配货', '已发货', '挂起/退款', '已完成', '已关闭'],
    codes: [0, 1, 2, 3, 4, 5, 6],
  },
  buyer: {
    labels: ['全部', '待付款', '待发货', '已发货', '挂起/退款', '已完成'],
    codes: [0, 1, 2, 3, 4, 5],
  },
}

export const albumPaymentTexts: Record<AlbumPayment, string> = {
  parties: '线下支付',
  alipay: '支付宝',
  wechat: '微信',
  miniProgram: '小程序',
  wallet: '余额',
}
