import { whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'

/** Shows somebody's categories, and the posts of those that are chosen; false where there are none. */
export function useCategoryWindow() {
  const { askWindow, openScreen } = useScreen()
  return async (userId: string) => {
    const reply = await whileBusy(() => request.get('/api/labelApi/doGetLabelList', { userId }))
    if (!succeeded(reply)) return true
    const { labelList: groups } = reply.data
    if (!groups.length) return false
    const chosen = await askWindow('pages/home/subnvue/classify', { groups })
    if (chosen) openScreen('pages/home/classify', { id: userId, type: 'category', ...chosen })
    return true
  }
}
