import { cardPage } from '@contract/rules/shareLinks'
import { readSpaceGoods, type SpaceDetail } from './reads'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { toast, whileBusy } from '@/shell/feedback'
import { succeeded } from '@/server/request'

const spaceCard = (space: SpaceDetail) => ({
  title: `${space.name}的空间相册`,
  image: smallPicture(space.cover),
  path: cardPage('pagest/home/spaces', {
    id: space.spaceAlbumId,
    share: '1',
    bindId: space.createUserId,
  }),
})
const refusal = ({ jurisdiction }: SpaceDetail, owned: boolean) => {
  if (jurisdiction === 'private') return '私密相册不允许分享'
  return jurisdiction === 'guarded' && !owned ? '加密相册不允许分享' : ''
}

/** What WeChat's menu sends while a space stands open that may be shared. */
export const openSpaceCard = (space: SpaceDetail | undefined, owned: boolean) =>
  space && !refusal(space, owned) ? spaceCard(space) : undefined

/** Sends a space to somebody at WeChat, who meets its question there. */
export async function shareSpace(space: SpaceDetail, owned: boolean) {
  const refused = refusal(space, owned)
  if (refused) return toast(refused)
  const { spaceAlbumId } = space
  const reply = await whileBusy(() => readSpaceGoods({ spaceAlbumId, limit: 1, offset: 1 }))
  if (!succeeded(reply)) return
  if (!reply.data.list.length) return toast('暂无商品可分享')
  await miniProgramCard(spaceCard(space))
}
