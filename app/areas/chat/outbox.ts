import { reactive, watch } from 'vue'
import { storage } from '@/platform/storage'
import { isOpen, onConnected, onFrame, openSocket, sendFrame } from '@/server/socket'
import { store } from '@/session/store'
import { toast } from '@/shell/feedback'

/** A message as it leaves the phone. */
export interface SentFrame {
  jsonType: 1
  chatType: number
  chatObjectId: string
  sendUserId: string
  messageType: number
  message: string
  sendUserName: string
  sendUserHead: string
  duration: string
  receiveUserId?: string
  /** Its name on this phone: however often it is sent, the server stores it once. */
  key: string
}

interface Unsent {
  owner: string
  frame: SentFrame
  failed: boolean
}

const patience = 10_000

/** What the server hasn't stored yet, for all rooms: it goes out after its room was left, and after a reload. */
export const unsent = reactive<Unsent[]>(storage.get('unsentMessages') ?? [])
watch(unsent, (all) => storage.set('unsentMessages', all))

const timers = new Map<string, ReturnType<typeof setTimeout>>()
const find = (key: unknown) => unsent.find(({ frame }) => frame.key === key)

/** Without a connection it waits for the next one; without an answer it has failed. */
function post(one: Unsent) {
  const { key } = one.frame
  one.failed = false
  clearTimeout(timers.get(key))
  if (!sendFrame(one.frame)) return openSocket()
  const late = () => {
    const still = find(key)
    if (still && isOpen()) still.failed = true
  }
  timers.set(key, setTimeout(late, patience))
}

function settled(key: unknown) {
  const one = find(key)
  if (!one) return
  clearTimeout(timers.get(one.frame.key))
  timers.delete(one.frame.key)
  unsent.splice(unsent.indexOf(one), 1)
}

export function sendMessage(frame: SentFrame) {
  unsent.push({ owner: store.userInfo.userId, frame, failed: false })
  post(unsent.at(-1)!)
}

export function sendAgain(key: string) {
  const one = find(key)
  if (one) post(one)
}

onConnected(() => {
  for (const one of unsent) if (one.owner === store.userInfo.userId && !one.failed) post(one)
})
onFrame(({ jsonType, key, message }) => {
  // One's own message comes back once it is stored.
  if (Number(jsonType) === 1) settled(key)
  if (jsonType !== 'messageRefused') return
  const one = find(key)
  if (!one) return
  clearTimeout(timers.get(one.frame.key))
  one.failed = true
  toast(String(message))
})
/** Messages that were read anew have arrived too. */
export const arrived = (keys: string[]) => keys.forEach(settled)
