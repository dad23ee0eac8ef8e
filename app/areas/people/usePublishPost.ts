import { chooseAction } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/** Asks whether pictures or a film are to be published in the album, and opens the editor. */
export function usePublishPost() {
  const { openScreen } = useScreen()
  return async () => {
    const type = await chooseAction([
      { text: '发布图文', value: 'pictures' },
      { text: '发布视频', value: 'film' },
    ])
    if (type) openScreen('pages/essay/essayRelease', { type })
  }
}
