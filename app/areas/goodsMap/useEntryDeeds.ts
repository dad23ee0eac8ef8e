import type { RegionUser } from '@contract/families/regionUserApi'
import { request, succeeded } from '@/server/request'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { mayHere } from './rights'

/** People are let in by whoever edits, but stopped only by who rules. */
function maySettle({ type }: RegionUser) {
  const may = type === '1' || mayHere('rule')
  if (!may) toast('暂无此权限')
  return may
}

/** Stops and goes on with what stands in the roster, or deletes it. */
export function useEntryDeeds(changed: () => unknown) {
  return {
    async updateState(entry: RegionUser) {
      if (!maySettle(entry)) return
      const { id, state } = entry
      const next = state === '1' ? '2' : '1'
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
      if (!(await ask('删除后将无法回复,请谨慎操作!'))) return
      const reply = await whileBusy(() => request.post('/api/regionUserApi/deletedById', { id }))
      if (!succeeded(reply)) return
      toast('删除成功')
      changed()
    },
  }
}
