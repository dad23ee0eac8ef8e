import { onScopeDispose, watch } from 'vue'
import { frameTypes } from '@contract/rules/frames'
import { signedIn, store } from '@/session/store'
import { hearVisitors } from '@/session/visitors'
import { atRest } from '@/shell/atRest'
import { config } from '@/shell/config'
import { useScreen } from '@/shell/screen'
import { request } from './request'
import { inWords } from './words'

/** Something that the server tells without being asked. */
export interface Frame {
  /** A word of `frameTypes`, or one that travels as it is. */
  jsonType: string
  [field: string]: unknown
}

const heartbeat = 20_000
/** How long a line may take to open, or to answer a ping. */
const patience = 10_000
/** How long to wait before the next attempt; the last one repeats. */
const waits = [5_000, 10_000, 30_000, 60_000]

const hearers = new Set<(frame: Frame) => void>()
const connected = new Set<() => void>()
let connection: WebSocket | undefined
let attempts = 0
let next: ReturnType<typeof setTimeout> | undefined
let silence: ReturnType<typeof setTimeout> | undefined

export const isOpen = () => connection?.readyState === WebSocket.OPEN

/**
 * Opens the app's one connection to the server, or finds it open. It is kept while somebody is
 * signed in and the app is looked at, and opened again after it broke.
 */
export function openSocket() {
  clearTimeout(next)
  if (!signedIn() || document.hidden || connection) return
  const { userId, token } = store.userInfo
  const address = `${config.baseUrl.replace(/^http/, 'ws')}/websocket/sk${userId}`
  const socket = new WebSocket(address, ['velvora', token])
  connection = socket
  silence = setTimeout(tryLater, patience)
  socket.onopen = () => {
    attempts = 0
    for (const begin of Array.from(connected)) begin()
  }
  socket.onmessage = ({ data }) => {
    // A line that was given up may still wake.
    if (connection !== socket) return
    clearTimeout(silence)
    const frame = frameOf(data)
    if (frame?.jsonType === 'sessionEnded') return sessionEnded(token)
    // Told when the connection opens too: no screen may be there yet to hear it.
    if (frame?.jsonType === 'visitors') hearVisitors(Number(frame!.visitorNum))
    if (frame) for (const hear of Array.from(hearers)) hear(frame)
  }
  socket.onclose = () => connection === socket && tryLater()
}

/** A dead line answers no farewell: whoever waited for that would be without one for a minute. */
export function closeSocket() {
  clearTimeout(next)
  clearTimeout(silence)
  const socket = connection
  connection = undefined
  socket?.close()
}
function tryLater() {
  closeSocket()
  next = setTimeout(openSocket, waits[Math.min(attempts++, waits.length - 1)])
}

/** Something was sent that the server answers, and no answer came: another line may be a living one. */
export function renewSocket() {
  closeSocket()
  openSocket()
}

/**
 * The reply to any request says why, and the request service acts on it. This phone itself may have
 * signed in anew, in another tab: then the new token is on its way.
 */
function sessionEnded(token: string) {
  closeSocket()
  setTimeout(() => {
    if (store.userInfo.token !== token) return openSocket()
    void request.get('/api/userInfoApi/doGetMyInfo', {}, { quiet: true })
  }, 2000)
}

/** False: it didn't leave. */
export function sendFrame(frame: object | string) {
  if (!isOpen()) return false
  connection!.send(typeof frame === 'string' ? frame : JSON.stringify(frame))
  return true
}

/** Hears every frame, until the screen or component that calls this is gone. */
export function onFrame(hear: (frame: Frame) => void) {
  hearers.add(hear)
  onScopeDispose(() => hearers.delete(hear), true)
}

/** The frames that move what a screen shows of trade, or of talks. */
const moving = {
  trade: ['push', 'orderMade'],
  talks: ['message', 'missed', 'sentOut', 'push'],
}

/**
 * Runs after a notice, or when one may have been missed, as soon as this screen is looked at and
 * nobody is busy with it: what somebody else has done may be what stands there.
 */
export function onNotice(
  read: (options: { quiet: true }) => unknown,
  of: keyof typeof moving = 'trade',
) {
  const { isTop } = useScreen()
  let due = false
  let waiting: ReturnType<typeof setTimeout> | undefined
  function readAtRest() {
    waiting = undefined
    if (!due || !isTop.value) return
    if (!atRest()) return readSoon()
    due = false
    void read({ quiet: true })
  }
  const readSoon = () => void (waiting ??= setTimeout(readAtRest, 300))
  function told() {
    due = true
    readSoon()
  }
  onFrame(({ jsonType }) => void (moving[of].includes(jsonType) && told()))
  onConnected(told)
  watch(isTop, readSoon)
  onScopeDispose(() => clearTimeout(waiting))
}

/** Runs each time the connection stands anew: something may have been missed. */
export function onConnected(begin: () => void) {
  connected.add(begin)
  onScopeDispose(() => connected.delete(begin), true)
}

function frameOf(text: unknown): Frame | undefined {
  try {
    const frame = JSON.parse(String(text))
    if (frame?.jsonType === undefined) return undefined
    return {
      ...frame,
      jsonType: inWords(frame, { jsonType: frameTypes }).jsonType ?? frame.jsonType,
    }
  } catch {
    return undefined
  }
}

/** A phone that changed its network keeps a dead connection open; only silence tells. */
function ping() {
  if (document.hidden || !sendFrame('ping')) return
  clearTimeout(silence)
  silence = setTimeout(renewSocket, patience)
}
setInterval(ping, heartbeat)

const again = () => {
  attempts = 0
  openSocket()
  ping()
}
document.addEventListener('visibilitychange', () => document.hidden || again())
addEventListener('online', again)
// Nothing tells a connection that its network has gone.
addEventListener('offline', () => connection && tryLater())
