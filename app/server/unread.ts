import { ref, shallowRef } from 'vue'
import { chatTypes } from '@contract/rules/chat'
import { setBadge } from '@/platform/push'
import { account } from '@/session/account'
import { request, succeeded } from './request'
import { onFrame, type Frame } from './socket'

/** Messages and notices that wait: as the server has counted them, and what has come since. */
export const unread = ref(0)
/** The conversation on the screen: what is said there is read at once. */
export const lookedAt = shallowRef<{ chatObjectId: string }>()

const isLookedAt = ({ chatObjectId }: Frame) =>
  chatObjectId === lookedAt.value?.chatObjectId && !document.hidden

/** Somebody else's words in a conversation that isn't on the screen. Those of a team stand in no list. */
export const isNews = (frame: Frame) =>
  frame.jsonType === 'message' &&
  Boolean(frame.sendUserId) &&
  frame.chatType !== chatTypes.team &&
  ![account().userId, account().shopId].includes(String(frame.sendUserId)) &&
  !isLookedAt(frame)

export function noteUnread(count: number) {
  unread.value = count
  setBadge(count)
}
let question = 0
let news = 0
export async function countUnread(): Promise<void> {
  const asked = ++question
  const before = news
  const path = '/api/userInfoApi/doGetMyNumberOfNotifications'
  const reply = await request.get(path, {}, { quiet: true })
  if (asked !== question || !succeeded(reply)) return
  // What came while the reply was on its way may be missing in it.
  if (news !== before) return countUnread()
  noteUnread(reply.data.messageNum)
}

/** The phones of a large group hear of its end in one moment, and don't all ask in it. */
let soon: ReturnType<typeof setTimeout> | undefined
function countSoon() {
  soon ??= setTimeout(() => {
    soon = undefined
    void countUnread()
  }, Math.random() * 1000)
}

onFrame((frame) => {
  if (isNews(frame) || frame.jsonType === 'push') {
    news++
    noteUnread(unread.value + 1)
  }
  // What waited in a group goes with it. To whom a notice is news only the server knows, and whether a company
  // has answered a customer or written to its staff.
  const { userId, shopId } = account()
  const isNotice =
    frame.jsonType === 'message' &&
    (!frame.sendUserId || (frame.sendUserId === shopId && shopId !== userId))
  if (frame.jsonType === 'sentOut' || (isNotice && !isLookedAt(frame))) countSoon()
})
