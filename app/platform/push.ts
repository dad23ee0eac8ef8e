import { tell } from '@/shell/feedback'
import { device } from './device'
import { openOverlay } from './overlay'
import { storage } from './storage'

/** The record that comes with a notice, or its JSON text. */
type PushPayload = Record<string, unknown> | string
export interface PushMessage {
  title?: string
  content?: string
  payload?: PushPayload
}

const tapped = new Set<(payload: PushPayload) => unknown>()
const received = new Set<(message: PushMessage) => unknown>()

/** Hears taps on notices until the returned function is called. */
export function onPushTap(hear: (payload: PushPayload) => unknown) {
  tapped.add(hear)
  return () => tapped.delete(hear)
}
/** Hears messages as they arrive; whether they become a notice is the hearer's decision. */
export function onPushReceived(hear: (message: PushMessage) => unknown) {
  received.add(hear)
  return () => received.delete(hear)
}

/** A message has come to this phone, by whatever way. */
export function pushArrived(message: PushMessage) {
  if (isPushOn() && message.payload !== undefined) received.forEach((hear) => hear(message))
}

/** Notices come by the signed-in connection, so the alias is kept and not sent. */
export const bindPushAlias = (userId: string) => storage.set('pushAlias', userId)

const turned = new Set<(on: boolean) => unknown>()
/** Hears when notices are turned on or off, or allowed. */
export const onPushTurned = (hear: (on: boolean) => unknown) => turned.add(hear)
export const isPushOn = () => !storage.get('pushOff')

export function turnPush(on: boolean) {
  if (on) storage.remove('pushOff')
  else storage.set('pushOff', true)
  turned.forEach((hear) => hear(on))
}

/** The count on the app's icon, where the app has one. */
export function setBadge(count: number) {
  const nav = navigator as { setAppBadge?: (n: number) => Promise<void> }
  nav.setAppBadge?.(count).catch(() => undefined)
}

/** Lets the browser show notices while the app is covered or closed. Must be called in a tap. */
export async function allowNotices() {
  if (!('Notification' in globalThis)) {
    if (device.system === 'iOS' && !device.installed && !device.inWechat)
      await tell(
        '点浏览器的"分享"，选择"添加到主屏幕"，再从主屏幕打开：应用关闭时也能收到通知（需 iOS 16.4 以上）',
        { title: '接收通知' },
      )
    return false
  }
  const allowed = (await Notification.requestPermission()) === 'granted'
  if (allowed) turned.forEach((hear) => hear(true))
  return allowed
}

/** Posts a notice of the app's own; each new one is added to the others. */
export function localNotice(title: string, text: string, payload: PushPayload) {
  const tap = () => tapped.forEach((hear) => hear(payload))
  // Where the server reaches the closed app, the phone has shown this one already.
  const mayShow = 'Notification' in globalThis && Notification.permission === 'granted'
  if (document.hidden && mayShow && !storage.get('reachedAs')) {
    try {
      const notice = new Notification(title, { body: text })
      notice.onclick = () => {
        focus()
        notice.close()
        tap()
      }
      return
    } catch {
      // Android shows notices only through a service worker; the app's own banner waits instead.
    }
  }
  void openOverlay<boolean>('notice', { title, text }, { heedsBack: false }).then(
    (wasTapped) => wasTapped && tap(),
  )
}
