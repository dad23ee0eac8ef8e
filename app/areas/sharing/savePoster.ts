import { toast, whileBusy } from '@/shell/feedback'
import { saveToAlbum, tellAlbumFailure } from '@/utils/album'

export async function savePoster(address: string) {
  const kept = await whileBusy(() => saveToAlbum([address]), '保存中...')
  if (kept === 'saved') toast('已经保存到相册，可以分享了')
  if (kept === 'failed') void tellAlbumFailure()
}
