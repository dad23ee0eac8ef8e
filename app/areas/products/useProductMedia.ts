import { watch } from 'vue'
import { isVideoCover } from '@/platform/pictureAddress'
import { chooseVideo } from '@/platform/video'
import { toast, whileBusy } from '@/shell/feedback'
import { useDraft, useScreen } from '@/shell/screen'
import { usePictureUploads } from '@/server/pictureUploads'
import { uploadVideo } from '@/server/upload'
import { plainCover } from './plainCover'

export interface ProductMedia {
  images: string[]
  moreImages: string[]
  video: string
  taskId: string
}

/** Pictures, video and further pictures of goods. */
export function useProductMedia() {
  const { openScreen } = useScreen()
  const grid = usePictureUploads({ keptAs: 'images' })
  const more = usePictureUploads({ keptAs: 'moreImages' })
  const video = useDraft('video', { video: '', taskId: '' })

  const coverOf = () => grid.pictures.value.find(({ src }) => isVideoCover(src))

  /** Answers true when there is a new one. */
  async function addVideo() {
    const old = coverOf()
    if (!old && grid.room.value <= 0) return void toast('上传的图片和视频总数只能是9个')
    const film = await chooseVideo({ maxMegabytes: Infinity })
    if (!film) return
    if (film.seconds > 30.5) return void toast('选择的视频不可以超过30s哦')
    if (film.size > 50_000_000) return void toast('选择的视频不可以超过50Mb哦')
    const stored = await whileBusy((say) => {
      const onProgress = (part: number) => say(`上传视频中 ${Math.floor(part * 100)}%`)
      return uploadVideo(film, { onProgress })
    }, '上传视频中')
    // Nothing changed yet: a video that didn't arrive leaves the old one and its cover.
    if (!stored) return
    video.value = { video: stored.localAddress, taskId: stored.taskId }
    const cover = grid.add(film.cover || plainCover())
    if (old) {
      const others = grid.pictures.value.filter((one) => one.id !== cover.id)
      grid.pictures.value = others.map((one) => (one.id === old.id ? cover : one))
    }
    return true
  }

  // A video goes with its cover.
  watch(coverOf, (cover) => {
    if (!cover) video.value = { video: '', taskId: '' }
  })

  const playVideo = () => {
    if (video.value.video) openScreen('pages/video/video', { src: video.value.video })
  }

  /** Waits for what is on its way and sends again what failed; nothing if it can't be sent. */
  async function settled(): Promise<ProductMedia | undefined> {
    for (const { pictures, retry } of [grid, more])
      for (const { id, state } of pictures.value) if (state === 'failed') retry(id)
    const [images, moreImages] = [await grid.settled(), await more.settled()]
    return images && moreImages && { images, moreImages, ...video.value }
  }

  /** Shows what was loaded with a product. */
  function load(loaded: ProductMedia) {
    grid.pictures.value = []
    more.pictures.value = []
    loaded.images.forEach(grid.add)
    loaded.moreImages.forEach(more.add)
    video.value = { video: loaded.video, taskId: loaded.taskId }
  }

  const sources = ({ pictures }: typeof grid) => pictures.value.map(({ src }) => src)

  return {
    grid,
    more,
    addVideo,
    playVideo,
    settled,
    load,
    /** All as it stands there, stored or not. */
    shown: (): ProductMedia => ({
      images: sources(grid),
      moreImages: sources(more),
      ...video.value,
    }),
  }
}
