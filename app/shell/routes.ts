import type { RouteRow } from './routeTypes'

export const routes = {
  'pages/home/home': {},
  'pages/shopMall/index': {
    bar: 'custom',
    pullDown: true,
    popups: [
      { id: 'homeShare', screen: 'popups/share', at: 'bottom', width: '100%', height: 'auto' },
    ],
  },
  'pages/login/login': { bar: 'custom' },
  'pages/order/orderSend': { title: '发货' },
  'pages/chat/chatList': { title: '消息' },
} satisfies Record<string, RouteRow>

export type ScreenPath = keyof typeof routes
