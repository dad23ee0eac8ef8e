import type { PhoneWindows } from '@/platform/overlay'
import { pushArrived, type PushMessage } from '@/platform/push'
import { onFrame } from '@/server/socket'
import { config } from '@/shell/config'

/**
 * Others that the app works with and that can't be here are played by stand-ins of ours. The
 * server's settings turn each off.
 */
const plays = (name: 'wechat' | 'payment' | 'push') => config.standIns[name] !== false

export const standInWindows: PhoneWindows = {
  place: () => import('./PlaceWindow.vue'),
  scanner: () => import('./ScanWindow.vue'),
  ...(plays('payment') && { cashier: () => import('./CashierWindow.vue') }),
  ...(plays('wechat') && {
    wechatShare: () => import('./WechatShareWindow.vue'),
    wechatSignIn: () => import('./WechatSignInWindow.vue'),
  }),
}

/** Messages come over the app's own connection, as frames of the kind "push". */
export function bringNotices() {
  if (plays('push'))
    onFrame((frame) => frame.jsonType === 'push' && pushArrived(frame as PushMessage))
}
