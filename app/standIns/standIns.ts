import type { PhoneWindows } from '@/platform/overlay'
import { config } from '@/shell/config'

/**
 * Others that the app works with and that can't be here are played by stand-ins of ours. The
 * server's settings turn each off.
 */
const plays = (name: 'wechat' | 'payment') => config.standIns[name] !== false

export const standInWindows: PhoneWindows = {
  place: () => import('./PlaceWindow.vue'),
  scanner: () => import('./ScanWindow.vue'),
  ...(plays('payment') && { cashier: () => import('./CashierWindow.vue') }),
  ...(plays('wechat') && { live: () => import('./LiveWindow.vue') }),
  ...(plays('wechat') &&
    !config.wechat.account &&
    !config.wechat.site && { wechatSignIn: () => import('./WechatSignInWindow.vue') }),
}
