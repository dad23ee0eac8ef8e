import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { store } from '@/session/store'
import type { RefundCase } from './cases/reads'

const shareCard = (kind: 'order' | 'afterSale', id: string, title: string, picture: string) =>
  miniProgramCard({
    title,
    image: smallPicture(picture),
    path: cardPath(shareQuery(kind, { id, bindId: store.userInfo.userId })),
  })

/** Forwards an order into a chat, as a card that leads back to it. */
export const shareOrder = (orderId: string, title: string, picture = '') =>
  shareCard('order', orderId, title, picture)

/** The same for a case after the sale. */
export const shareCase = ({ afterSaleId, skuImage }: RefundCase, title = '分享给你我的订单') =>
  shareCard('afterSale', afterSaleId, title, skuImage)
