import { computed, onMounted, ref } from 'vue'
import { store } from '@/session/store'
import { succeeded } from '@/server/request'
import { readMyInfo } from './reads'

/** The phone that the account signs in with, also after a change; `known` by the opener. */
export function useOwnPhone(known = '') {
  const asked = ref('')
  const phone = computed<string>(() => store.storeInfo.phone || known || asked.value)
  onMounted(async () => {
    if (phone.value) return
    const reply = await readMyInfo()
    if (succeeded(reply)) asked.value = reply.data.phone
  })
  return phone
}
