import { ref } from 'vue'
import type { CategoryLabel } from '@contract/families/labelApi'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'

/** The signed-in user's own category tree. What is shown stays while it is read again. */
export function useOwnCategories(first?: CategoryLabel[]) {
  const tree = ref<CategoryLabel[] | undefined>(first)
  const failed = ref(false)
  async function load() {
    failed.value = false
    const { userId } = store.userInfo
    const reply = await request.get('/api/labelApi/doGetLabelList', { userId })
    if (succeeded(reply)) tree.value = reply.data.labelList
    else failed.value = true
  }
  return { tree, failed, load }
}

export const parsed = <T>(text: unknown, otherwise: T): T => {
  if (typeof text !== 'string') return (text as T) ?? otherwise
  try {
    return JSON.parse(text) as T
  } catch {
    return otherwise
  }
}
