import { computed } from 'vue'
import { onShow } from '@/shell/screen'
import { signedIn } from '@/session/store'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** The number of pieces in the viewer's album cart, which is another one than the mall's. */
export function useAlbumCartCount() {
  const { data, failed, load } = useReading(() =>
    request.get('/api/userInfoApi/doGetMyNumberOfNotifications', {}, { quiet: true }),
  )
  const count = () => signedIn() && load()
  onShow(count)
  return { pieces: computed(() => data.value?.shopCarNum ?? 0), failed, count }
}
