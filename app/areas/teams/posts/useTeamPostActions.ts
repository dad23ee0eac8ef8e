import type { TeamPost } from '@contract/families/teamApi'
import '../events'
import { useTeamPostLike } from './useTeamPostLike'
import { savaImg, savaVideo } from '@/session/album'
import { request, succeeded } from '@/server/request'
import { emitEvent, onPopupEvent } from '@/shell/events'
import { whileBusy } from '@/shell/feedback'
import { showPopup } from '@/shell/popup'
import { useScreen } from '@/shell/screen'

/** Pictures or film onto the phone. */
export const saveMedia = (post: Pick<TeamPost, 'albumType' | 'imageList' | 'video'>) =>
  whileBusy(
    () => (post.albumType === 0 ? savaImg(post.imageList) : savaVideo(post.video)),
    '保存中',
  )

interface Screen {
  /** Runs when the window has changed something of a post, or `deleted` one. */
  changed: (what: { deleted?: string }) => unknown
  /** Without one the screen leaves forwarding to that of the post. */
  forward?: () => unknown
}

/** The taps on a post of a team; `popup` is the id of the screen's window with the rarer ones. */
export function useTeamPostActions(popup: string, { changed, forward }: Screen) {
  const { openScreen } = useScreen()
  const open = (id: string, share = false) =>
    openScreen('pages/team/teamEssayDetail', { id, ...(share && { share: 1 as const }) })
  onPopupEvent('refresh', changed)
  onPopupEvent('teamEssayDetailsShare', (id) => (forward ? forward() : open(id, true)))
  return {
    like: useTeamPostLike(),
    save: saveMedia,
    open: ({ teamProductRecordId: id }: TeamPost, share = false) => open(id, share),
    async more({ teamProductRecordId }: TeamPost) {
      const path = '/api/teamApi/doGetTeamProductSetting'
      const reply = await whileBusy(() => request.get(path, { teamProductRecordId }), '加载中')
      if (!succeeded(reply)) return
      // A plain member has one row of deeds, the captain three.
      void showPopup(popup, { height: 'auto' })
      emitEvent('teamPopupData', reply.data)
    },
  }
}
