import { lineOfMessage } from '@contract/rules/chat'
import { pushArrived } from '@/platform/push'
import { onFrame } from '@/server/socket'
import { isNews } from '@/server/unread'

/** So long one conversation stays quiet after a banner; its count goes on. */
const pause = 30_000
const told = new Map<unknown, number>()

/** What comes in while another screen is open stands on a banner that leads into its room. */
export function announceMessages() {
  onFrame((frame) => {
    const { chatType, chatObjectId, sendUserId, sendUserName, messageType, message } = frame
    if (!isNews(frame) || Date.now() - (told.get(chatObjectId) ?? 0) < pause) return
    told.set(chatObjectId, Date.now())
    const room = {
      1: `/pages/chat/groupchat?id=${sendUserId}`,
      2: `/pages/chat/safegroupchat?id=${chatObjectId}`,
    }[Number(chatType)]
    if (!room) return
    const content = lineOfMessage(Number(messageType), String(message))
    pushArrived({ title: String(sendUserName), payload: { content, open: room } })
  })
}
