import { chatTypes, lineOfMessage, type ChatType } from '@contract/rules/chat'
import { pushArrived } from '@/platform/push'
import { onConnected, onFrame } from '@/server/socket'
import { countUnread, isNews } from '@/server/unread'
import { inWords } from '@/server/words'
import { signedIn } from '@/session/store'
import { screenPaths } from '@/shell/stack'

/** The time for which a conversation stays quiet after a banner; its count goes on. */
const pause = 30_000
const told = new Map<unknown, number>()

/** Shows a message that comes in while another screen is open on a banner, which leads into its room. */
export function announceMessages() {
  // Messages may have come before the app could hear them, and later without a connection.
  if (signedIn()) void countUnread()
  onConnected(countUnread)
  onFrame((frame) => {
    const { chatObjectId, sendUserName, messageType, message } = frame
    if (!isNews(frame) || performance.now() - (told.get(chatObjectId) ?? -Infinity) < pause) return
    const { chatType } = inWords(frame as { chatType?: number }, { chatType: chatTypes })
    const places: Record<ChatType, { list: string; room: string } | undefined> = {
      private: { list: 'pages/chat/chatList', room: `/pages/chat/groupchat?talk=${chatObjectId}` },
      group: { list: 'pages/chat/grouplist', room: `/pages/chat/safegroupchat?id=${chatObjectId}` },
      team: undefined,
    }
    const place = chatType && places[chatType]
    // The list itself shows it.
    if (!place || (screenPaths().at(-1) === place.list && !document.hidden)) return
    told.set(chatObjectId, performance.now())
    const content = lineOfMessage(Number(messageType), String(message)) || '[货品]'
    pushArrived({ title: String(sendUserName), payload: { content, open: place.room } })
  })
}
