/*
 * Loads conversations in pages of fifty, hands the list's refresh to followChats, and deletes a
 * talk once the user has confirmed it.
 */
import type { ChatConversation } from '@contract/families/chatApi'
import { followChats } from './followChats'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'
import { askDeletion, whileBusy } from '@/shell/feedback'

/** The user's talks, or those that began with a message to many. */
export function useTalks(of: 'all' | 'mass' = 'all') {
  const type = of === 'mass' ? '2' : undefined
  const talks = usePagedList(
    (page, options) => request.get('/api/chatApi/doGetMessageList', { type, ...page }, options),
    { size: 50, key: 'chatObjectId', later: true },
  )
  followChats(talks.refresh)

  async function takeOff({ chatObjectId }: ChatConversation) {
    if (!(await askDeletion())) return
    const reply = await whileBusy(() =>
      request.post('/api/chatApi/deletedMessage', { chatObjectId, type }),
    )
    // Filters the rows as they stand after the reply, not as they were before the request. A
    // failed deletion leaves the list alone.
    if (succeeded(reply)) talks.rows = talks.rows.filter((one) => one.chatObjectId !== chatObjectId)
  }
  return { talks, takeOff }
}
