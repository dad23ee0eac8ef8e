import { computed } from 'vue'
import { toast, whileBusy } from '@/shell/feedback'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'

/** The own groups, 1 of those whom one follows, 2 of fans; that of a friend is `select`ed. */
export function useGroups(type: 1 | 2, friendId = '') {
  const { data, failed, load } = useReading(() =>
    request.get('/api/friendsApi/doGetMyGroupList', { type: `${type}`, friendId }),
  )
  return {
    list: computed(() => data.value?.list),
    failed,
    load: () => load(),
    async remove(groupId: string) {
      const path = '/api/friendsApi/deleteGroupName'
      if (!succeeded(await whileBusy(() => request.post(path, { groupId })))) return
      void load()
      toast('删除成功')
    },
  }
}
