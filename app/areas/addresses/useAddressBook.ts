import { reactive, ref } from 'vue'
import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { onShow } from '@/shell/screen'
import { store } from '@/session/store'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'

/** "1" receiving, "2" sending, "3" the customers of the own bills. */
export type AddressType = '1' | '2' | '3'

/** One kind of the own addresses, read anew each time the screen shows. */
export function useAddressBook(type: AddressType, endText: string) {
  const search = ref('')
  const list = usePagedList(
    (page) =>
      request.get('/api/userInfoApi/doGetReceivingList', {
        userId: store.userInfo.userId,
        type,
        queryKey: search.value.trim() || undefined,
        ...page,
      }),
    { key: 'id', later: true, endText },
  )
  onShow(list.refresh)

  async function remove({ id, name }: ReceivingAddress, { asking = false, said = '' } = {}) {
    if (asking && !(await ask(`是否确认删除${name}`, { title: '提示' }))) return
    const deleted = await whileBusy(() => request.post('/api/userInfoApi/deleteReceiving', { id }))
    if (succeeded(deleted) && said) toast(said)
    // A refusal says that it is gone already.
    if (deleted.code) await list.refresh()
  }

  async function toggleDefault({ id, isDefault }: ReceivingAddress) {
    const fields = { id, type: '1', isDefault: isDefault === '1' ? '0' : '1' } as const
    const changed = await whileBusy(() =>
      request.post('/api/userInfoApi/updateReceivingDefault', fields),
    )
    if (!succeeded(changed)) return
    await list.refresh()
    toast('设置成功', { icon: 'success' })
  }

  return reactive({ search, list, remove, toggleDefault })
}
