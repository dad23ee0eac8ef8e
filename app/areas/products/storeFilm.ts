import { chooseVideo } from '@/platform/video'
import { toast, whileBusy } from '@/shell/feedback'
import { uploadVideo } from '@/server/upload'
import { plainCover } from './plainCover'

/**
 * Lets the seller choose a film for goods and stores it. Nothing: there is no new one, and the
 * seller has been told why.
 */
export async function storeFilm() {
  const film = await chooseVideo({ maxMegabytes: Infinity })
  if (!film) return
  if (film.seconds > 30.5) return void toast('选择的视频不可以超过30s哦')
  if (film.size > 50_000_000) return void toast('选择的视频不可以超过50Mb哦')
  const stored = await whileBusy((say) => {
    const onProgress = (part: number) => say(`上传视频中 ${Math.floor(part * 100)}%`)
    return uploadVideo(film, { onProgress })
  }, '上传视频中')
  if (!stored) return
  const { localAddress: video, taskId } = stored
  return { video, taskId, cover: film.cover || plainCover() }
}
