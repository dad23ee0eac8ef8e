import type { AlbumOrder } from '@contract/families/orderApi'
import { cardPage } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { store } from '@/session/store'

/** Forwards an order of posts into a chat, with the name of the other side. */
export const shareAlbumOrder = (
  orderId: string,
  name: string,
  image: string,
  /** Who sent it is told with it. */
  signed = true,
) =>
  miniProgramCard({
    title: `Hi!【${name}】,这是您的订单`,
    image,
    path: cardPage('pagest/order/orderDetail', {
      id: orderId,
      ...(signed && { bindId: store.userInfo.userId }),
    }),
  })

/** The picture of a forwarded order. */
export const orderPicture = ({ list }: AlbumOrder) => smallPicture(list[0]?.mainImage ?? '')
