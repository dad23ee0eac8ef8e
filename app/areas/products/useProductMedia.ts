import { ref, watch } from 'vue'
import { isVideoCover } from '@/platform/pictureAddress'
import { toast } from '@/shell/feedback'
import { useDraft, useScreen } from '@/shell/screen'
import { usePictureUploads } from '@/server/pictureUploads'
import { storeFilm } from './storeFilm'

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

  /** One that came with the product may still be replaced. */
  const hasNewVideo = ref(false)

  const coverOf = () => grid.pictures.value.find(({ src }) => isVideoCover(src))

  async function addVideo() {
    const old = coverOf()
    if (!old && grid.room.value <= 0) return toast('上传的图片和视频总数只能是9个')
    const film = await storeFilm()
    if (!film) return
    const { cover: frame, ...stored } = film
    video.value = stored
    const cover = grid.add(frame)
    if (old) {
      const others = grid.pictures.value.filter((one) => one.id !== cover.id)
      grid.pictures.value = others.map((one) => (one.id === old.id ? cover : one))
    }
    hasNewVideo.value = true
  }

  // A video goes with its cover.
  watch(coverOf, (cover) => {
    if (cover) return
    video.value = { video: '', taskId: '' }
    hasNewVideo.value = false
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
    hasNewVideo,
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
