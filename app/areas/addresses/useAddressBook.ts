import { reactive, ref } from 'vue'
import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { addressKinds, type AddressKind } from '@contract/rules/address'
import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { onShow } from '@/shell/screen'
import { store } from '@/session/store'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'

/** The address that orders get by themselves. */
export const isDefault = ({ isDefault: code }: ReceivingAddress) => code === '1'

/** One kind of the own addresses, read anew each time the screen shows. */
export function useAddressBook(kind: AddressKind, endText: string) {
  const search = ref('')
  const list = usePagedList(
    (asked) =>
      request.get('/api/userInfoApi/doGetReceivingList', {
        userId: store.userInfo.userId,
        type: addressKinds[kind],
        ...asked,
      }),
    {
      key: 'id',
      wish: () => ({ queryKey: search.value.trim() || undefined }),
      later: true,
      endText,
    },
  )
  onShow(list.refresh)

  async function remove({ id, name }: ReceivingAddress, said = '') {
    if (!(await askDeletion(`是否确认删除${name}`, '提示'))) return
    const deleted = await whileBusy(() => request.post('/api/userInfoApi/deleteReceiving', { id }))
    if (succeeded(deleted) && said) toast(said)
    // After a refusal the address is gone already.
    if (deleted.code) await list.refresh()
  }

  async function toggleDefault(row: ReceivingAddress) {
    const fields = { id: row.id, type: addressKinds.receiving, isDefault: !isDefault(row) }
    const changed = await whileBusy(() =>
      request.post('/api/userInfoApi/updateReceivingDefault', fields),
    )
    if (!succeeded(changed)) return
    await list.refresh()
    toast('设置成功', { icon: 'success' })
  }

  return reactive({ search, list, remove, toggleDefault })
}
