import { onMounted, ref } from 'vue'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'

/** The phone that the account signs in with: as the opener knows it, else as the server does. */
export function useOwnPhone(known?: string) {
  const phone = ref(known || store.storeInfo.phone || store.phone || '')
  onMounted(async () => {
    if (phone.value) return
    const { userId } = store.userInfo
    const reply = await request.get('/api/userInfoApi/doGetMyInfo', { userId })
    if (succeeded(reply)) phone.value = reply.data.phone
  })
  return phone
}
