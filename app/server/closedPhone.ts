import { runningWorker } from '@/platform/serviceWorker'
import { storage } from '@/platform/storage'
import { signedIn, store } from '@/session/store'
import { request, succeeded } from './request'

/**
 * Lets the server reach this phone while the app is closed, or no longer. Nothing happens where the
 * browser can't, or the user hasn't allowed notices: they wait inside the app then.
 */
export async function followPush(on: boolean) {
  const worker = await runningWorker()
  const push = worker?.pushManager
  if (!push) return
  if (!on || !signedIn() || Notification.permission !== 'granted') {
    storage.remove('reachedAs')
    await (await push.getSubscription())?.unsubscribe()
    // These notices were for the account that was signed in.
    for (const notice of await worker.getNotifications()) notice.close()
    return
  }
  const { token } = store.userInfo
  if (storage.get('reachedAs') === token && (await push.getSubscription())) return
  const reply = await request.get('/api/pushApi/getKey', {}, { quiet: true })
  if (!succeeded(reply)) return
  const subscription = await subscribe(push, reply.data.key)
  const { endpoint, keys } = subscription?.toJSON() ?? {}
  if (!endpoint || !keys) return
  const fields = { endpoint, p256dh: keys.p256dh, auth: keys.auth }
  const kept = await request.postJson('/api/pushApi/keepSubscription', fields, { quiet: true })
  if (succeeded(kept) && kept.data.kept) storage.set('reachedAs', token)
}

async function subscribe(push: PushManager, applicationServerKey: string) {
  const options = { userVisibleOnly: true, applicationServerKey }
  try {
    return await push.subscribe(options)
  } catch {
    // One that was made for another server's key stands in the way.
    await (await push.getSubscription())?.unsubscribe()
    return push.subscribe(options).catch(() => undefined)
  }
}
