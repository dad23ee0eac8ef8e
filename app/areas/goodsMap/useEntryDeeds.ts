import type { RegionUser } from '@contract/families/regionUserApi'
import { entryKinds, entryStates } from '@contract/rules/goodsMap'
import { request, succeeded } from '@/server/request'
import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { mayHere } from './rights'

/** Somebody who edits may let people in; only the one who rules may stop them. */
function maySettle({ type }: RegionUser) {
  const may = type === entryKinds.store || mayHere('rule')
  if (!may) toast('暂无此权限')
  return may
}

/** Stops an entry of the roster, lets it go on, or deletes it. */
export function useEntryDeeds(changed: () => unknown) {
  return {
    async updateState(entry: RegionUser) {
      if (!maySettle(entry)) return
      const { id, state } = entry
      const next = state === entryStates.open ? entryStates.stopped : entryStates.open
      const reply = await whileBusy(() =>
        request.post('/api/regionUserApi/updateState', { id, state: next }),
      )
      if (!succeeded(reply)) return
      toast('修改成功')
      changed()
    },
    async deleteItem(entry: RegionUser) {
      if (!maySettle(entry)) return
      const { id } = entry
      if (!(await askDeletion('删除后将无法回复,请谨慎操作!'))) return
      const reply = await whileBusy(() => request.post('/api/regionUserApi/deletedById', { id }))
      if (!succeeded(reply)) return
      toast('删除成功')
      changed()
    },
  }
}
