/*
 * Ties the addresses of the wallet to their screens, titles and queries. Two of them share
 * `Movement.vue` and differ in `of`, whose values are the keys of `movementReads`. The progress of
 * a withdrawal receives a whole record, for which a reader of its own checks the state as well.
 */
import { withdrawalStates } from '@contract/rules/withdrawal'
import { maybe, record, shown, text, word, type Kind, type RouteRow } from '@/shell/rows'
import type { Withdrawal } from './reads'

const withdrawalState = word(withdrawalStates)
/** A screen that was open before its app was renewed has kept the code of the state. */
const withdrawal: Kind<Withdrawal> = (value) => {
  const known = record<Withdrawal>()(value)
  // `?.` lets a value that gave no record pass through to the check below instead of throwing.
  const state = withdrawalState(known?.state)
  // Both the record and its state must be understood, or the result is falsy. The state just read
  // is spread over the old one, so the screen gets the word.
  return known && state && { ...known, state }
}

export const walletRoutes = {
  'pages/shopMall/person/cash/index': {
    screen: () => import('./screens/Withdrawal.vue'),
    title: '账户提现',
    shape: 'form',
    buttons: [{ text: '提现记录' }],
  },
  'pages/shopMall/person/cash/haveprice': {
    screen: () => import('./screens/Balance.vue'),
    title: '余额',
  },
  'pages/shopMall/person/cash/list': {
    screen: () => import('./screens/Movements.vue'),
    title: '收支明细',
    shape: 'form',
  },
  'pages/shopMall/person/cash/hisinfo': {
    screen: () => shown(import('./Movement.vue'), { of: 'wallet' }),
    query: { id: text },
    title: '交易详情',
    shape: 'form',
  },
  'pages/shopMall/person/cash/history': {
    screen: () => import('./screens/Withdrawals.vue'),
    title: '提现记录',
    shape: 'form',
  },
  'pages/shopMall/person/cash/loading': {
    // `info` is not optional: the screen shows a record it is given and has no id to fetch one by.
    screen: () => import('./screens/WithdrawalProgress.vue'),
    query: { info: withdrawal },
    title: '余额提现',
  },
  'pages/shopMall/person/loan': {
    screen: () => import('./screens/GoodsMoney.vue'),
    title: '货款使用记录',
  },
  'pages/shopMall/person/loanDetail': {
    screen: () => shown(import('./Movement.vue'), { of: 'ahead' }),
    query: { id: text },
    title: '交易详情',
    shape: 'form',
  },
  'pages/shopMall/person/savings': {
    screen: () => import('./screens/Savings.vue'),
    title: '客户储蓄',
    shape: 'lines',
  },
  'pages/shopMall/person/investSetting': {
    screen: () => import('./screens/RechargeSetting.vue'),
    title: '充值设置',
    shape: 'form',
  },
  'pages/shopMall/person/investPrice': {
    screen: () => import('./screens/RechargeOffer.vue'),
    title: '充值',
  },
  'pages/my/fastenter': {
    screen: () => import('./screens/IncomingMoney.vue'),
    query: { price: maybe(text) },
    title: '即将到账',
    shape: 'people',
  },
  'pages/my/recharge': {
    // `id` holds a sum here, not the key of a record, and may be left out when no particular sum
    // is lacking.
    screen: () => import('./screens/TopUp.vue'),
    refusal: { of: 'toTopUp', button: '充值余额' },
    /** The sum that the wallet lacks, in yuan. */
    query: { id: maybe(text) },
    title: '账户充值',
  },
} satisfies Record<string, RouteRow>
