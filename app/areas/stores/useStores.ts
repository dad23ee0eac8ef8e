/*
 * Reads stores through the function it is given and remembers which one is being shared. `remove`
 * asks first, then posts, and trims the local list only once the server has agreed, so a refused
 * deletion leaves the list as it was.
 */
import { computed, ref } from 'vue'
import type { OfflineStore } from '@contract/families/userInfoApi'
import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { useReading } from '@/server/reading'
import { request, succeeded, type Reply } from '@/server/request'

/** The stores of one seller, to be shown, passed on and, by their owner, deleted. */
export function useStores(read: () => Promise<Reply<{ list: OfflineStore[] }>>) {
  const { data, failed, load } = useReading(read)
  const shared = ref<OfflineStore>()
  const sharing = ref(false)

  async function remove({ id, shopName }: OfflineStore) {
    if (!(await askDeletion(`是否删除${shopName}`))) return
    const reply = await whileBusy(() => request.post('/api/userInfoApi/deleteUserShop', { id }))
    if (!succeeded(reply)) return
    toast('删除成功')
    // Puts a new object in place of the old one, which saves a second reading.
    if (data.value) data.value = { list: data.value.list.filter((store) => store.id !== id) }
  }
  function share(store: OfflineStore) {
    shared.value = store
    sharing.value = true
  }
  const list = computed(() => data.value?.list)
  return { list, failed, load, remove, share, shared, sharing }
}
