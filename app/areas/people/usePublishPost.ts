import { chooseAction } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/** Asks what is to be published in the album, pictures or a film, and opens the editor for it. */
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
