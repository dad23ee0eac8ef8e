import type { SpaceDetail } from '@contract/families/spaceAlbumApi'
import { cardPage } from '@contract/rules/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'

/** Sends a space to somebody at WeChat, who meets its question there. */
export async function shareSpace(space: SpaceDetail, owned: boolean) {
  if (space.jurisdiction === '1') return toast('私密相册不允许分享')
  if (space.jurisdiction === '2' && !owned) return toast('加密相册不允许分享')
  const page = { queryType: 2, limit: 10, offset: 1 } as const
  const path = '/api/productAlbumApi/doGetUseProductAlbumList'
  const reply = await whileBusy(() => request.get(path, page))
  if (!succeeded(reply)) return
  if (!reply.data.list.length) return toast('暂无商品可分享')
  await miniProgramCard({
    title: `${space.name}的空间相册`,
    image: smallPicture(space.cover),
    path: cardPage('pagest/home/spaces', {
      id: space.spaceAlbumId,
      share: '1',
      bindId: space.createUserId,
    }),
  })
}
