import { lineOfMessage } from '@contract/rules/chat'
import { pushArrived } from '@/platform/push'
import { onConnected, onFrame } from '@/server/socket'
import { countUnread, isNews } from '@/server/unread'
import { signedIn } from '@/session/store'

/** So long one conversation stays quiet after a banner; its count goes on. */
const pause = 30_000
const told = new Map<unknown, number>()

/** What comes in while another screen is open stands on a banner that leads into its room. */
export function announceMessages() {
  // What came before the app could hear, and later without a connection.
  if (signedIn()) void countUnread()
  onConnected(countUnread)
  onFrame((frame) => {
    const { chatType, chatObjectId, sendUserId, sendUserName, messageType, message } = frame
    if (!isNews(frame) || Date.now() - (told.get(chatObjectId) ?? 0) < pause) return
    told.set(chatObjectId, Date.now())
    const room = {
      1: `/pages/chat/groupchat?id=${sendUserId}`,
      2: `/pages/chat/safegroupchat?id=${chatObjectId}`,
    }[Number(chatType)]
    if (!room) return
    const content = lineOfMessage(Number(messageType), String(message)) || '[货品]'
    pushArrived({ title: String(sendUserName), payload: { content, open: room } })
  })
}
