import { reactive } from 'vue'
import { chatTypes, messageTypes, type ChatType, type MessageType } from '@contract/rules/chat'
import { frameTypes } from '@contract/rules/frames'
import { storage } from '@/platform/storage'
import { isOpen, onConnected, onFrame, openSocket, renewSocket, sendFrame } from '@/server/socket'
import { store } from '@/session/store'
import { toast } from '@/shell/feedback'

/** A message as it leaves the phone, and as the phone keeps it until then. */
interface SentFrame {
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
  /** The post that a tap on a goods card opens. */
  demandGoodsOrderId?: string
  /** The message's name on this phone: however often it is sent, the server stores it once. */
  key: string
}

type NewMessage = Omit<SentFrame, 'jsonType' | 'key' | 'chatType' | 'messageType'> & {
  key?: string
  chatType: ChatType
  messageType: MessageType
}

interface Unsent {
  owner: string
  frame: SentFrame
  failed: boolean
  /** The last message that stood there when it was written. */
  after?: number
}

const patience = 10_000

const name = 'unsentMessages'
const kept = () => Object.values(storage.get<Record<string, Unsent>>(name) ?? {})
const keep = (one: Unsent) => storage.setIn(name, one.frame.key, one)

/**
 * Messages of all rooms that the server hasn't stored yet: they go out after their room was left, and after
 * the app was closed. Two tabs may both send one.
 */
export const unsent = reactive(kept())

/** A message waits where there is no connection. */
type Outcome = 'sent' | 'failed' | 'waiting'
const hearers = new Map<string, (outcome: Outcome) => void>()
function tellOutcome(key: string, outcome: Outcome) {
  hearers.get(key)?.(outcome)
  hearers.delete(key)
}

const timers = new Map<string, ReturnType<typeof setTimeout>>()
const find = (key: unknown) => unsent.find(({ frame }) => frame.key === key)

/** Without a connection it waits for the next one, and so it does where the line doesn't answer. */
function post(one: Unsent) {
  const { key } = one.frame
  one.failed = false
  keep(one)
  clearTimeout(timers.get(key))
  if (!sendFrame(one.frame)) {
    tellOutcome(key, 'waiting')
    return openSocket()
  }
  const late = () => {
    tellOutcome(key, 'waiting')
    if (isOpen()) renewSocket()
  }
  timers.set(key, setTimeout(late, patience))
}

function settled(key: unknown) {
  const one = find(key)
  if (!one) return
  clearTimeout(timers.get(one.frame.key))
  timers.delete(one.frame.key)
  unsent.splice(unsent.indexOf(one), 1)
  storage.setIn(name, one.frame.key, undefined)
  tellOutcome(one.frame.key, 'sent')
}

export const newKey = () => `${Date.now().toString(36)}${Math.random().toString(36).slice(2, 12)}`

/** Sends a message, and answers what became of it. */
export function sendMessage(
  { key = newKey(), chatType, messageType, ...message }: NewMessage,
  after?: number,
) {
  const frame: SentFrame = {
    jsonType: frameTypes.message,
    chatType: chatTypes[chatType],
    messageType: messageTypes[messageType],
    ...message,
    key,
  }
  const outcome = new Promise<Outcome>((hear) => hearers.set(key, hear))
  unsent.push({ owner: store.userInfo.userId, frame, failed: false, after })
  post(unsent.at(-1)!)
  return outcome
}

export function sendAgain(key: string) {
  const one = find(key)
  if (one) post(one)
}

/** Takes away a message that didn't arrive. */
export const forget = (key: string) => settled(key)

function postAll() {
  // Another tab may have been closed over them.
  for (const one of kept()) if (!find(one.frame.key)) unsent.push(one)
  for (const one of unsent) if (one.owner === store.userInfo.userId && !one.failed) post(one)
}
onConnected(postAll)
if (isOpen()) postAll()
onFrame(({ jsonType, key, message }) => {
  // One's own message comes back once it is stored.
  if (jsonType === 'message') settled(key)
  if (jsonType !== 'messageRefused') return
  const one = find(key)
  if (!one) return
  clearTimeout(timers.get(one.frame.key))
  one.failed = true
  keep(one)
  tellOutcome(one.frame.key, 'failed')
  toast(String(message))
})
/** A room was read again: its messages with these keys have been stored, and wait no more. */
export const settleArrived = (keys: string[]) => keys.forEach(settled)
