import { lineOfMessage } from '@contract/rules/chat'
import { pushArrived } from '@/platform/push'
import { onConnected, onFrame } from '@/server/socket'
import { countUnread, isNews } from '@/server/unread'
import { signedIn } from '@/session/store'
import { screenPaths } from '@/shell/stack'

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
    const place = {
      1: { list: 'pages/chat/chatList', room: `/pages/chat/groupchat?id=${sendUserId}` },
      2: { list: 'pages/chat/grouplist', room: `/pages/chat/safegroupchat?id=${chatObjectId}` },
    }[Number(chatType)]
    // The list itself shows it.
    if (!place || (screenPaths().at(-1) === place.list && !document.hidden)) return
    told.set(chatObjectId, Date.now())
    const content = lineOfMessage(Number(messageType), String(message)) || '[货品]'
    pushArrived({ title: String(sendUserName), payload: { content, open: place.room } })
  })
}
