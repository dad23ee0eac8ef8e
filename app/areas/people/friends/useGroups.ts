import { computed } from 'vue'
import { relationKinds, type RelationKind } from '@contract/rules/relation'
import { toast, whileBusy } from '@/shell/feedback'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'

/** Asked before a group goes: its fans stand among the new ones then, and see what those do. */
export const deletionOf = (kind: RelationKind) =>
  kind === 'fans'
    ? '删除后，该分组的粉丝将归入“新粉丝”，可看到对“新粉丝”开放的价格和动态，确定删除吗？'
    : undefined

/** The user's groups of a kind; that of `friendId` is `select`ed. */
export function useGroups(kind: RelationKind, friendId = '') {
  const { data, failed, load } = useReading(() =>
    request.get('/api/friendsApi/doGetMyGroupList', { type: relationKinds[kind], friendId }),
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
