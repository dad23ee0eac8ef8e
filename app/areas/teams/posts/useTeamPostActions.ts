import type { TeamPost } from '@contract/families/teamApi'
import { useTeamPostLike } from './useTeamPostLike'
import { savaImg, savaVideo } from '@/session/album'
import { request, succeeded } from '@/server/request'
import { whileBusy } from '@/shell/feedback'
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

/** The taps on a post of a team; a window has the rarer ones. */
export function useTeamPostActions({ changed, forward }: Screen) {
  const { askWindow, openScreen } = useScreen()
  const open = (id: string, share = false) =>
    openScreen('pages/team/teamEssayDetail', { id, ...(share && { share: 1 as const }) })
  return {
    like: useTeamPostLike(),
    save: saveMedia,
    open: ({ teamProductRecordId: id }: TeamPost, share = false) => open(id, share),
    async more({ teamProductRecordId }: TeamPost) {
      const path = '/api/teamApi/doGetTeamProductSetting'
      const reply = await whileBusy(() => request.get(path, { teamProductRecordId }), '加载中')
      if (!succeeded(reply)) return
      const wish = await askWindow('pages/team/subnvue/popup', { setting: reply.data, changed })
      if (wish !== 'forward') return
      if (forward) forward()
      else open(teamProductRecordId, true)
    },
  }
}
