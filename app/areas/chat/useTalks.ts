import type { ChatConversation } from '@contract/families/chatApi'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'
import { onConnected, onFrame } from '@/server/socket'
import { whileBusy } from '@/shell/feedback'
import { onShow, useScreen } from '@/shell/screen'

/**
 * The user's talks, or those that began with a message to many. They are read when the screen shows
 * and when something was said.
 */
export function useTalks(type?: '2') {
  const talks = usePagedList(
    (page, options) => request.get('/api/chatApi/doGetMessageList', { type, ...page }, options),
    { size: 50, key: 'chatObjectId' },
  )
  const { isTop } = useScreen()
  let soon: ReturnType<typeof setTimeout> | undefined
  function readSoon() {
    if (!isTop.value) return
    clearTimeout(soon)
    soon = setTimeout(talks.refresh, 300)
  }
  onFrame(({ jsonType }) => (Number(jsonType) === 1 || jsonType === 'missed') && readSoon())
  onConnected(readSoon)
  onShow(() => void (talks.waiting || talks.refresh()))

  async function takeOff({ chatObjectId }: ChatConversation) {
    const reply = await whileBusy(() =>
      request.post('/api/chatApi/deletedMessage', { chatObjectId, type }),
    )
    if (succeeded(reply)) talks.rows = talks.rows.filter((one) => one.chatObjectId !== chatObjectId)
  }
  return { talks, takeOff }
}
