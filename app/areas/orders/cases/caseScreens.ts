import {
  caseStepIsOpen,
  lacksAddress,
  type AfterSaleKind,
  type AfterSaleState,
  type AfterSaleStep,
  type CaseFacts,
} from '@contract/rules/afterSale'
import { aheadBackTexts, isOffline } from '../orderScreens'
import type { RefundCase } from './reads'

export type CaseRole = 'buyer' | 'supplier' | 'distributor'
export type CaseAction =
  | 'view'
  | 'share'
  | 'withdraw'
  | 'post'
  | 'settle'
  | 'help'
  | 'approve'
  | 'reject'
  | 'receive'
  | 'delete'

export const casePaths = {
  buyer: 'pages/shopMall/order/aftersaleInfo_buy',
  supplier: 'pages/shopMall/order/aftersaleInfo_supplier',
  distributor: 'pages/shopMall/order/aftersaleInfo',
} as const

/** The lists of the orders from which goods can come back. */
export const orderPaths = {
  buyer: 'pages/shopMall/order/orderListMarket',
  supplier: 'pages/shopMall/order/ordersell',
  distributor: 'pages/shopMall/order/orderListPurchase',
} as const

interface CaseButton {
  action: CaseAction
  text: string
  /** The step that it asks for: without the step no button. */
  step?: AfterSaleStep
  /** The states in which the screen offers it, where that isn't wherever its step is legal. */
  states?: readonly AfterSaleState[]
  kind?: AfterSaleKind
  main?: boolean
}

const share: CaseButton = { action: 'share', text: '整单转发' }
const view: CaseButton = { action: 'view', text: '查看详情' }
const help: CaseButton = { action: 'help', text: '申请客服介入', step: 'receive' }
const receive: CaseButton = {
  action: 'receive',
  text: '确认收货并退款',
  step: 'receive',
  main: true,
}

/** The buttons of each screen in the order in which they stand, from the left. */
const caseButtons: Record<'list' | 'detail', Record<CaseRole, readonly CaseButton[]>> = {
  list: {
    buyer: [share, view],
    supplier: [
      share,
      { action: 'delete', text: '删除订单', step: 'hide' },
      { action: 'reject', text: '驳回', step: 'reject' },
      help,
      receive,
      { action: 'approve', text: '审核通过', kind: 'refund', step: 'approve', main: true },
      // Goods that come back need an address, which is chosen on the detail.
      { action: 'view', text: '同意退货', kind: 'return', step: 'approve', main: true },
      { action: 'view', text: '提供退货地址', step: 'nameAddress', main: true },
    ],
    distributor: [share, view],
  },
  detail: {
    buyer: [
      { action: 'withdraw', text: '撤销售后申请', step: 'withdraw' },
      share,
      { ...help, step: undefined, states: ['rejected'] },
      { action: 'post', text: '确认提交', step: 'post', main: true },
      { action: 'settle', text: '已收到退款', step: 'settle', main: true },
    ],
    supplier: [
      { action: 'reject', text: '驳回申请', step: 'reject' },
      // The server tells that there is nothing left to decide about a withdrawn case.
      { action: 'reject', text: '驳回申请', states: ['withdrawn'] },
      { action: 'delete', text: '删除', kind: 'refund', states: ['refunded', 'rejected'] },
      { action: 'delete', text: '删除', kind: 'return', states: ['refunded'] },
      help,
      share,
      { action: 'approve', text: '同意退款', kind: 'refund', step: 'approve', main: true },
      { action: 'approve', text: '审核通过', kind: 'return', step: 'approve', main: true },
      { action: 'approve', text: '审核通过', kind: 'return', states: ['withdrawn'] },
      { action: 'approve', text: '确认退货地址', step: 'nameAddress', main: true },
      receive,
    ],
    distributor: [share],
  },
}

/** Whose steps each role takes; who only passes on an order takes none. */
const sides: Record<CaseRole, string> = { buyer: 'buyer', supplier: 'seller', distributor: '' }

export const buttonsOfCase = (
  place: 'list' | 'detail',
  role: CaseRole,
  one: CaseFacts & Pick<RefundCase, 'kind'>,
) =>
  caseButtons[place][role].filter(
    ({ step, states, kind }) =>
      (!step || caseStepIsOpen(step, sides[role], one)) &&
      (!states || states.includes(one.state)) &&
      (!kind || kind === one.kind),
  )

/** A provider of payments gives money back when it can; a seller who collected it, themselves. */
export function wayBack(one: Pick<RefundCase, 'wayBack' | 'aheadBack' | 'paymentMethod'>) {
  if (isOffline(one)) return '由商家线下退还'
  if (one.aheadBack) return aheadBackTexts[one.aheadBack]
  return { comes: '金额将原路退回', back: '金额已原路退回', byHand: '金额已退还' }[one.wayBack]
}

export const kindTexts: Record<AfterSaleKind, string> = { refund: '退款', return: '退货退款' }

/** How each list and each detail names a state. */
const caseTexts: Record<'list' | 'detail', Record<CaseRole, Record<AfterSaleState, string>>> = {
  list: {
    buyer: {
      applied: '待商家处理',
      rejected: '被驳回',
      approved: '待寄回商品',
      posted: '待商家退款',
      owed: '待商家退款',
      refunded: '退款成功',
      withdrawn: '取消售后',
    },
    supplier: {
      applied: '提交申请',
      rejected: '驳回',
      approved: '待买家寄回',
      posted: '单号已填写',
      owed: '待退款',
      refunded: '完成退款',
      withdrawn: '取消售后',
    },
    distributor: {
      applied: '申请中',
      rejected: '审核未通过',
      approved: '待寄回',
      posted: '待收货',
      owed: '收到商品或等待退款',
      refunded: '完成退款 ',
      withdrawn: '取消售后',
    },
  },
  detail: (() => {
    const sellers = {
      applied: '待处理',
      rejected: '已驳回',
      approved: '待买家寄回',
      posted: '确认收货并退款',
      owed: '待退款',
      refunded: '退款成功',
      withdrawn: '取消售后',
    }
    const buyer = {
      applied: '待商家处理',
      rejected: '被驳回',
      approved: '待寄回',
      posted: '待商家确认收货并退款',
      owed: '待商家退款',
      refunded: '退款成功',
      withdrawn: '取消售后',
    }
    // A partner waits for the supplier, as the buyer does.
    return { buyer, supplier: sellers, distributor: { ...sellers, posted: buyer.posted } }
  })(),
}

export const caseText = (place: 'list' | 'detail', role: CaseRole, one: CaseFacts) =>
  lacksAddress(one) ? '待商家提供退货地址' : caseTexts[place][role][one.state]

type Deadline = [before: string, after: string]
const merchant: Deadline = ['商家将在', '内处理']
const buyer: Deadline = ['买家需在', '内处理']
const you: Deadline = ['请在', '内处理']
/** Of a wish that came late or after a no: silence refuses it. */
const closes: Deadline = ['商家未处理将在', '后自动驳回']

/** The words around the time that is left; the sellers' lists tell none. */
const deadlineTexts: Record<
  'list' | 'detail',
  Partial<Record<CaseRole, Partial<Record<AfterSaleState, Deadline>>>>
> = {
  list: { buyer: { applied: merchant, approved: buyer, posted: merchant } },
  detail: {
    buyer: { applied: ['剩余', ''], approved: buyer, posted: merchant },
    supplier: { applied: you, approved: buyer, posted: you },
    distributor: { applied: merchant, approved: buyer, posted: merchant },
  },
}

/**
 * A seller without an address has the next step, as when goods are to be received. Money that comes back
 * outside the app comes by no deadline.
 */
export function deadlineWords(place: 'list' | 'detail', role: CaseRole, one: CaseFacts) {
  const state = lacksAddress(one) ? 'posted' : one.state
  if (one.offline && state !== 'approved') return undefined
  const isRefused = state === 'applied' && one.silence === 'refuses' && role !== 'supplier'
  return isRefused ? closes : deadlineTexts[place][role]?.[state]
}

/** The tabs of the sellers' lists; the place of a tab is its `queryState`. */
export const caseTabs: Partial<Record<CaseRole, readonly string[]>> = {
  supplier: ['全部', '待处理', '待买家寄回', '待退款', '退款成功', '驳回'],
  distributor: ['全部', '待处理', '待买家寄回', '待商家退款', '退款成功', '驳回'],
}

const steps = {
  buyer: {
    refund: ['提交申请', '商家处理', '退款成功'],
    return: ['提交申请', '商家处理', '买家寄回', '商家退款', '退款成功'],
    rejected: ['提交申请', '商家处理', '被驳回'],
  },
  seller: {
    refund: ['待处理', '退款成功'],
    return: ['待供货商处理', '买家寄回', '供货商退款', '退款成功'],
    rejected: ['待处理', '驳回'],
  },
}

/** The way of a case and how far it has come; no `state` while the buyer still writes it. */
export function caseSteps(role: CaseRole, kind: AfterSaleKind, state?: AfterSaleState) {
  const titles = steps[role === 'buyer' ? 'buyer' : 'seller'][state === 'rejected' ? state : kind]
  const last = titles.length - 1
  // The sellers' way begins where the buyer has applied.
  const begun = role === 'buyer' ? 1 : 0
  const reached: Record<AfterSaleState, number> = {
    applied: begun,
    approved: begun + 1,
    posted: begun + 2,
    refunded: last,
    rejected: last,
    owed: -1,
    withdrawn: -1,
  }
  return { titles, reached: state ? reached[state] : 0 }
}

export const refundReasons = [
  '拍错/不收藏',
  '协商一致退款',
  '缺货',
  '部分货品选错',
  '卖家未按约定时间发货',
  '其他原因',
]
