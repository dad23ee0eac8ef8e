import { cardPage } from '@/areas/sharing/shareLinks'
import { miniProgramCard } from '@/platform/share'
import { queryOf } from '@/server/request'
import { config } from '@/shell/config'
import { store } from '@/session/store'
import type { PostOrder } from './reads'

/**
 * Forwards an order of posts into a chat, with the name of the other side. A customer without an
 * account gets in by the key.
 */
export const shareAlbumOrder = (
  { orderId, shareKey: key }: Pick<PostOrder, 'orderId' | 'shareKey'>,
  name: string,
  image: string,
  /** The card names its sender. */
  signed = true,
) =>
  miniProgramCard({
    title: `Hi!【${name}】,这是您的订单`,
    image,
    path: cardPage('pagest/order/orderDetail', {
      id: orderId,
      ...(key && { key }),
      ...(signed && { bindId: store.userInfo.userId }),
    }),
  })

/** The address of a picture that tells what is ordered; the server draws it when somebody looks. */
const getImage = (image: string, goods: string, total: string, freight: string, code: string) =>
  `${config.baseUrl}/api/shareApi/orderCard?${queryOf({ image, goods, total, freight, code })}`

/** The picture of an order that is forwarded from a list. */
export const orderCardPicture = ({
  list,
  goodsTotalAmount,
  orderTotalAmount,
  freight,
}: PostOrder) =>
  getImage(
    list[0]?.mainImage ?? '',
    goodsTotalAmount,
    orderTotalAmount,
    freight,
    list[0]?.productCode ?? '',
  )
