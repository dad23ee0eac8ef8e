import { computed } from 'vue'
import type { CategoryLabel } from '@contract/families/labelApi'
import { store } from '@/session/store'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** The signed-in user's own category tree; `first` stands there until it is read. */
export function useOwnCategories(first?: CategoryLabel[]) {
  const { userId } = store.userInfo
  const { data, failed, load } = useReading(() =>
    request.get('/api/labelApi/doGetLabelList', { userId }),
  )
  return { tree: computed(() => data.value?.labelList ?? first), failed, load }
}
