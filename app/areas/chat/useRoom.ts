import {
  computed,
  getCurrentScope,
  markRaw,
  onScopeDispose,
  reactive,
  ref,
  shallowRef,
  triggerRef,
  watchEffect,
} from 'vue'
import type { ChatMessage } from '@contract/families/chatApi'
import { chatTypes, type MessageType } from '@contract/rules/chat'
import { frameTypes } from '@contract/rules/frames'
import { settleArrived, sendMessage, unsent } from './outbox'
import { messageOf, type Message } from './reads'
import type { RoomKind } from './rooms'
import { failureOf } from '@/server/reading'
import { request, succeeded, type Reply, type RequestOptions } from '@/server/request'
import { isOpen, onConnected, onFrame, openSocket, sendFrame } from '@/server/socket'
import { countUnread, lookedAt } from '@/server/unread'
import { store } from '@/session/store'
import { tell } from '@/shell/feedback'
import { onHide, onShow, useScreen } from '@/shell/screen'

/** A conversation as it was read, with the name under which the user speaks there. */
interface Opened {
  chatObjectId: string
  userId: string
  name: string
  head: string
  partnerId?: string
  list: ChatMessage[]
}

export interface ShownMessage extends Message {
  /** On its way, or not arrived. */
  state?: 'waiting' | 'failed'
}

const page = 30
const retryAfter = 3000
const placeOf = ({ id }: Pick<Message, 'id'>) => Number(id)
const byPlace = (one: Message, other: Message) => placeOf(one) - placeOf(other)

function unsentMessage({ frame, failed }: (typeof unsent)[number]): ShownMessage {
  const { sendUserName: name, sendUserHead: head, demandGoodsOrderId = '', ...rest } = frame
  const message = messageOf({ ...rest, id: '', name, head, demandGoodsOrderId, createTime: '' })
  return { ...message, state: failed ? 'failed' : 'waiting' }
}

/**
 * The messages of one conversation, in the order in which the server stored them, and those that this
 * phone has written since. `open` reads the conversation and hands it to `take`, or the reply to `refuse`: it
 * is asked again until the server has been reached. `changed` hears that the group's members or settings are
 * others now.
 */
export function useRoom(
  kind: RoomKind,
  {
    open,
    changed = () => {},
  }: { open: (options?: RequestOptions) => unknown; changed?: () => unknown },
) {
  const room = ref<Omit<Opened, 'list'>>({ chatObjectId: '', userId: '', name: '', head: '' })
  const opened = ref(false)
  const failed = ref<boolean | string>(false)
  const stored = shallowRef<Message[]>([])
  const { isTop, restartAt } = useScreen()

  const messages = computed((): ShownMessage[] => {
    // Another account of this phone may have written there too.
    const waiting = unsent.filter(
      ({ owner, frame }) =>
        frame.chatObjectId === room.value.chatObjectId && owner === store.userInfo.userId,
    )
    const shown = [...stored.value, ...waiting.filter((one) => !one.failed).map(unsentMessage)]
    // What didn't arrive stays where it was written: answers come below it.
    for (const one of waiting.filter((message) => message.failed).reverse()) {
      const { after = Infinity } = one
      const before = shown.findLastIndex((message) => message.id && placeOf(message) <= after)
      shown.splice(before + 1, 0, unsentMessage(one))
    }
    // Ten thousand of them aren't followed one by one.
    return markRaw(shown)
  })
  const lastPlace = () => (stored.value.length ? placeOf(stored.value.at(-1)!) : 0)
  const firstPlace = () => (stored.value.length ? placeOf(stored.value[0]!) : 1)

  /** Puts messages in their places; one that is there already stays. */
  function put(list: Message[]) {
    const known = new Set(stored.value.map(({ id }) => id))
    const fresh = list.filter(({ id }) => !known.has(id))
    if (fresh.length) {
      fresh.sort(byPlace)
      const older = placeOf(fresh.at(-1)!) < firstPlace()
      const newer = placeOf(fresh[0]!) > lastPlace()
      if (older) stored.value.unshift(...fresh)
      else stored.value.push(...fresh)
      if (!older && !newer) stored.value.sort(byPlace)
      triggerRef(stored)
    }
    settleArrived(list.map(({ key }) => key))
  }

  /** Says how far the user has read, when the newest message is looked at. */
  let told = 0
  function tellRead() {
    if (!isTop.value || document.hidden || lastPlace() <= told) return
    const { chatObjectId, userId: receiveUserId } = room.value
    const frame = {
      jsonType: String(frameTypes.read),
      chatType: String(chatTypes[kind.chatType]),
      chatObjectId,
      receiveUserId,
      id: lastPlace(),
    }
    if (sendFrame(frame)) told = lastPlace()
  }

  // The same conversation may be open twice, and only one of them is on the screen.
  const lookAway = () => lookedAt.value === room.value && (lookedAt.value = undefined)
  watchEffect(() => {
    if (isTop.value) lookedAt.value = room.value
    else lookAway()
  })
  onScopeDispose(lookAway)
  // The server needs a moment to write down what was read.
  onHide(() => void setTimeout(countUnread, 300))

  function take({ list, ...about }: Opened) {
    room.value = about
    // After a gap of more than one page the rest is read when somebody scrolls there.
    if (list.length && placeOf(list[0]!) > lastPlace() + 1) stored.value = []
    put(list.map(messageOf))
    opened.value = true
    failed.value = false
    tellRead()
  }
  /** Without a connection the messages stay; a refusal takes the room away. */
  function refuse(reply: Reply<unknown>, ask: () => unknown = () => open({ quiet: true })) {
    const why = failureOf(reply)
    if (!opened.value || why !== true) failed.value = why
    // The connection that carries messages may stand all the same, and then nothing else asks.
    if (!reply.code && isOpen()) askIn(retryAfter, ask)
  }
  function retry() {
    failed.value = false
    void open()
  }
  openSocket()

  const scope = getCurrentScope()!
  let next: ReturnType<typeof setTimeout> | undefined
  function askIn(milliseconds: number, ask: () => unknown = catchUp) {
    clearTimeout(next)
    next = setTimeout(() => scope.active && ask(), milliseconds)
  }
  /** Asks for all messages after the last one without a gap. */
  let asking = false
  async function catchUp() {
    if (!opened.value || asking) return
    asking = true
    try {
      for (;;) {
        let after = firstPlace() - 1
        for (const one of stored.value) {
          if (placeOf(one) !== after + 1) break
          after++
        }
        const { chatObjectId } = room.value
        const asked = { chatObjectId, after, limit: 200 }
        const reply = await request.get('/api/chatApi/doGetChatMessages', asked, { quiet: true })
        if (!succeeded(reply)) return refuse(reply, catchUp)
        put(reply.data.list.map(messageOf))
        tellRead()
        if (reply.data.list.length < 200) return
      }
    } finally {
      asking = false
    }
  }

  const loadingOlder = ref(false)
  const hasOlder = computed(() => Boolean(stored.value.length) && placeOf(stored.value[0]!) > 1)
  async function loadOlder() {
    if (loadingOlder.value || !hasOlder.value) return
    loadingOlder.value = true
    const asked = { chatObjectId: room.value.chatObjectId, before: firstPlace(), limit: page }
    const reply = await request.get('/api/chatApi/doGetChatMessages', asked, { quiet: true })
    if (succeeded(reply)) put(reply.data.list.map(messageOf))
    loadingOlder.value = false
  }

  onFrame((frame) => {
    if (frame.jsonType === 'missed') void catchUp()
    if (!opened.value || frame.chatObjectId !== room.value.chatObjectId) return
    if (frame.jsonType === 'groupChanged') void changed()
    if (frame.jsonType === 'sentOut') void leave(String(frame.message))
    if (frame.jsonType !== 'message') return
    const { sendUserName: name, sendUserHead: head } = frame
    const message = messageOf({ ...frame, name, head } as unknown as ChatMessage)
    const missing = placeOf(message) > lastPlace() + 1
    put([message])
    tellRead()
    if (missing) askIn(300)
  })
  onConnected(() => (failed.value === true ? retry() : catchUp()))
  onShow(tellRead)
  document.addEventListener('visibilitychange', tellRead)
  onScopeDispose(() => document.removeEventListener('visibilitychange', tellRead))

  async function leave(reason: string) {
    // Behind another screen it waits for the user to come back.
    if (!isTop.value) {
      failed.value = reason
      return
    }
    await tell(reason)
    restartAt(kind.chatType === 'team' ? 'pages/team/team' : 'pages/chat/grouplist')
  }

  function send(messageType: MessageType, message: string, duration = '') {
    const sent = {
      chatType: kind.chatType,
      chatObjectId: room.value.chatObjectId,
      sendUserId: room.value.userId,
      messageType,
      message,
      sendUserName: room.value.name,
      sendUserHead: room.value.head,
      duration,
      ...(room.value.partnerId && { receiveUserId: room.value.partnerId }),
    }
    void sendMessage(sent, lastPlace())
  }

  const older = { hasOlder, loadingOlder, loadOlder }
  return reactive({ room, opened, failed, messages, take, refuse, retry, send, ...older })
}
export type Room = ReturnType<typeof useRoom>
