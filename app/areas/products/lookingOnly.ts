import { useScreen } from '@/shell/screen'

/** Shows pictures and films that nobody may keep. */
export function useLookingOnly() {
  const { openScreen } = useScreen()
  const openShare = '0'
  return {
    showPictures: (pictures: string[], index: number) =>
      openScreen('pages/home/gallery', { index, imgList: pictures.join(), openShare }),
    showFilm: (src: string) => openScreen('pages/video/video', { src, openShare }),
  }
}
