import type { RouteRow } from '@/shell/routeTypes'

export const walletRoutes = {
  'pages/shopMall/person/cash/index': {
    screen: () => import('./screens/Withdrawal.vue'),
    title: '账户提现',
    buttons: [{ text: '提现记录' }],
  },
  'pages/shopMall/person/cash/haveprice': {
    screen: () => import('./screens/Balance.vue'),
    title: '余额',
  },
  'pages/shopMall/person/cash/list': {
    screen: () => import('./screens/Movements.vue'),
    title: '收支明细',
  },
  'pages/shopMall/person/cash/hisinfo': {
    screen: () => import('./screens/Movement.vue'),
    title: '交易详情',
  },
  'pages/shopMall/person/cash/history': {
    screen: () => import('./screens/Withdrawals.vue'),
    title: '提现记录',
  },
  'pages/shopMall/person/cash/loading': {
    screen: () => import('./screens/WithdrawalProgress.vue'),
    title: '余额提现',
  },
  'pages/my/fastenter': { title: '即将到账' },
  'pages/my/recharge': { title: '账户充值' },
} satisfies Record<string, RouteRow>
