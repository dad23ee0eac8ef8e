import { ref } from 'vue'
import { setBadge } from '@/platform/push'
import { account } from '@/session/account'
import { request, succeeded } from './request'
import { onFrame, type Frame } from './socket'

/** Messages and notices that wait: as the server has counted them, and what has come since. */
export const unread = ref(0)
/** The conversation on the screen: what is said there is read at once. */
export const lookedAt = ref('')

/** Somebody else's words in a conversation that isn't on the screen. */
export const isNews = ({ jsonType, sendUserId, chatObjectId }: Frame) =>
  jsonType === 'message' &&
  Boolean(sendUserId) &&
  ![account().userId, account().shopId].includes(String(sendUserId)) &&
  (chatObjectId !== lookedAt.value || document.hidden)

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

onFrame((frame) => {
  if (!isNews(frame) && frame.jsonType !== 'push') return
  news++
  noteUnread(unread.value + 1)
})
