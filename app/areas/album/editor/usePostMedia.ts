import { storeFilm } from '@/areas/products/storeFilm'
import { usePictureUploads } from '@/server/pictureUploads'
import { useDraft, useScreen } from '@/shell/screen'

export interface PostMedia {
  images: string[]
  video: string
  taskId: string
}

/** The pictures of a post, or its film. */
export function usePostMedia(stored: string[] = []) {
  const { openScreen } = useScreen()
  const grid = usePictureUploads({ keptAs: 'images', stored, still: true })
  const film = useDraft('film', { video: '', taskId: '' })

  return {
    grid,
    film,
    /** Another one takes the place of the old one once it has arrived. */
    async chooseFilm() {
      const chosen = await storeFilm()
      if (chosen) film.value = { video: chosen.video, taskId: chosen.taskId }
    },
    playFilm: () => openScreen('pages/video/video', { src: film.value.video }),
    load({ images, ...loaded }: PostMedia) {
      grid.pictures.value = []
      images.forEach(grid.add)
      film.value = loaded
    },
    /** Waits for what is on its way and sends again what failed; nothing if it can't be sent. */
    async settled(): Promise<PostMedia | undefined> {
      for (const { id, state } of grid.pictures.value) if (state === 'failed') grid.retry(id)
      const images = await grid.settled()
      return images && { images, ...film.value }
    },
    /** The pictures as they stand there, stored or not. */
    shown: (): PostMedia => ({
      images: grid.pictures.value.map(({ src }) => src),
      ...film.value,
    }),
  }
}
