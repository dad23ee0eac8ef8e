/*
 * Lets the viewer open the settings for an album's owner, or follow and leave them. The server is
 * asked first; once it has agreed, the shared `owner` ref is changed, the album's lists are told
 * by `albumChanged`, and a toast confirms it.
 */
import type { Ref } from 'vue'
import type { AlbumTopInfo } from '@contract/families/productAlbumApi'
import '../events'
import { emitEvent } from '@/shell/events'
import { ask, chooseAction, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'

/** Follows the owner of an album, or leaves them; `asFan`: they stand among the own fans. */
export function useFollowing(
  friendUserId: string,
  owner: Ref<AlbumTopInfo | undefined>,
  { asFan }: { asFan: boolean },
) {
  const { openScreen } = useScreen()

  async function turn(on: boolean) {
    const path = on ? '/api/friendsApi/followUser' : '/api/friendsApi/cancelFollowUser'
    if (!succeeded(await whileBusy(() => request.post(path, { friendUserId })))) return
    // The owner may not be loaded yet; the event and the toast follow all the same.
    if (owner.value) owner.value.isFollow = on
    emitEvent('albumChanged', { what: 'posts' })
    toast(on ? '关注成功' : '已取消关注')
  }
  const settings = () =>
    openScreen('pages/my/fans/fansSet', {
      id: friendUserId,
      type: asFan ? 'fans' : 'follows',
      isFans: asFan,
    })

  return {
    async follow() {
      const follows = owner.value?.isFollow
      const chosen = await chooseAction([
        { text: '设置', value: 'settings' },
        { text: follows ? '取消关注' : '关注', value: 'turn' },
      ])
      if (chosen === 'settings') return settings()
      // Closing the menu ends it here. Only leaving needs a confirmation; following goes ahead at
      // once.
      if (!chosen || (follows && !(await ask('取消关注后,用户将不在列表中')))) return
      await turn(!follows)
    },
  }
}
