import { announceMessages } from '@/areas/chat/newMessages'
import { device, turnTo } from '@/platform/device'
// The log is written when the connection is gone, and its code wouldn't come then.
import '@/platform/files'
import { tellOfPayment } from '@/platform/payment'
import {
  isPushOn,
  localNotice,
  onPushReceived,
  onPushTap,
  onPushTurned,
  pushArrived,
  type PushMessage,
} from '@/platform/push'
import { onNoticeTap, startWorker } from '@/platform/serviceWorker'
import { storage } from '@/platform/storage'
import { config } from '@/shell/config'
import '@/platform/logBook'
import { followPush } from '@/server/closedPhone'
import { request, succeeded } from '@/server/request'
import { onFrame, openSocket } from '@/server/socket'
import { noteAccount } from '@/session/account'
import { screenOfAddress } from '@/shell/address'
import { ask, tell, toast, whileBusy } from '@/shell/feedback'
import { isServerThere } from '@/shell/missingCode'
import { screenWhere } from '@/shell/rest'
import type { PlainPath } from '@/shell/routes'
import { openInShop, openScreen } from '@/shell/stack'
import { updateOf } from './updates'

/** Payloads come as a record or as the JSON text of one. */
function recordOf(payload: unknown): Record<string, unknown> {
  if (typeof payload !== 'string') return (payload as Record<string, unknown> | null) ?? {}
  try {
    return Object(JSON.parse(payload))
  } catch {
    return {}
  }
}

async function noticeTapped(payload: unknown) {
  const { open, jumpType } = recordOf(payload)
  if (open) return openAddress(String(open))
  const kind = Number(jumpType)
  const screen = await screenWhere((row) => row.notice === kind)
  if (screen) openScreen(screen.path)
}

function openAddress(address: string) {
  const { path, query, shop } = screenOfAddress(new URL(address, location.origin))
  // The screen's row turns the texts of an address into what it is opened with.
  openInShop(shop, path as PlainPath, query as never)
}

/** A message becomes a notice of the app's own, once: that one comes back marked. */
function messageArrived({ title = '', payload }: PushMessage) {
  const record = recordOf(payload)
  if (!payload || record.type === 'LocalMSG') return
  const marked = JSON.stringify({ ...record, type: 'LocalMSG' })
  localNotice(title, String(record.content ?? ''), marked)
}

/** A newer app is the one that the server hands out: installing it is loading it again. */
async function checkForUpdate() {
  const type = device.system === 'iOS' ? '2' : '1'
  const reply = await request.get('/api/loginApi/doGetVersion', { type }, { quiet: true })
  if (!succeeded(reply) || !reply.data?.versionCode) return
  const { versionCode, isForce } = reply.data
  const kind = updateOf(config.version, versionCode)
  // Should the newer files not have arrived yet, asking again and again wouldn't bring them.
  if (!kind || storage.get('updatedTo') === versionCode) return

  if (kind === 'resource') await tell('版本内容修改，立即更新', { button: '重启' })
  else if (device.system === 'iOS') {
    if (!(await ask('检测到有版本更新，是否更新'))) return
  } else if (!isForce) {
    const question = `当前版本${config.version}最新版本${versionCode}，是否更新`
    if (!(await ask(question))) return
  }
  if (!(await whileBusy(() => isServerThere('reload'), '更新中……')))
    return toast('更新失败，请重试')
  storage.set('updatedTo', versionCode)
  location.reload()
}

export function launch() {
  void turnTo('portrait')
  if (matchMedia('(any-pointer: fine)').matches)
    void import('@/platform/mouse').then(({ letMouseSwipe }) => letMouseSwipe())
  onPushTap(noticeTapped)
  onPushReceived(messageArrived)
  announceMessages()
  void tellOfPayment()
  // Messages come over the app's own connection, as frames of the kind "push".
  onFrame((frame) => frame.jsonType === 'push' && pushArrived(frame as PushMessage))
  onFrame(({ jsonType, ...codes }) => jsonType === 'account' && noteAccount(codes))
  onNoticeTap(openAddress)
  onPushTurned(followPush)
  // Where a browser has none, everything but a start without connection works all the same.
  startWorker()
    .then(() => followPush(isPushOn()))
    .catch(() => {})
  // The mall home opens it too, but a reload may have begun on any screen.
  openSocket()
  return checkForUpdate()
}
