import { useScreen } from '@/shell/screen'

/** Shows pictures that nobody may keep. */
export function useLookingOnly() {
  const { openScreen } = useScreen()
  return (pictures: string[], index: number) =>
    openScreen('pages/home/gallery', { index, imgList: pictures.join(), openShare: '0' })
}
