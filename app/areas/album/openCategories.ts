import type { CategoryLabel } from '@contract/families/labelApi'
import { emitEvent } from '@/shell/events'
import { whileBusy } from '@/shell/feedback'
import { showPopup } from '@/shell/popup'
import { request, succeeded } from '@/server/request'

declare module '@/shell/events' {
  interface AppEvents {
    /** Feeds the window with the categories of an album. */
    toSubPage: { labelData: CategoryLabel[]; userId: string }
  }
}

/**
 * Shows somebody's categories in the window that the screen has under this id. Answers false where
 * there are none to show.
 */
export async function openCategories(userId: string, popup: string) {
  const reply = await whileBusy(() => request.get('/api/labelApi/doGetLabelList', { userId }))
  if (!succeeded(reply)) return true
  const { labelList: labelData } = reply.data
  if (!labelData.length) return false
  await showPopup(popup)
  emitEvent('toSubPage', { labelData, userId })
  return true
}
