import { ref } from 'vue'
import { onShow } from '@/shell/screen'
import { signedIn } from '@/session/store'
import { request, succeeded } from '@/server/request'

/** The number of pieces in the viewer's album cart, which is another one than the mall's. */
export function useAlbumCartCount() {
  const pieces = ref(0)
  async function count() {
    if (!signedIn()) return
    const path = '/api/userInfoApi/doGetMyNumberOfNotifications'
    const reply = await request.get(path, {}, { quiet: true })
    if (succeeded(reply)) pieces.value = reply.data.shopCarNum
  }
  onShow(count)
  return { pieces, count }
}
