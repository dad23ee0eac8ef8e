import type { AfterSaleCase } from '@contract/families/afterSaleApi'
import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { store } from '@/session/store'

const shareCard = (code: number, id: string, title: string, picture: string) =>
  miniProgramCard({
    title,
    image: smallPicture(picture),
    path: cardPath(shareQuery(code, { id, bindId: store.userInfo.userId })),
  })

/** Forwards an order into a chat, as a card that leads back to it. */
export const shareOrder = (orderId: string, title: string, picture = '') =>
  shareCard(7, orderId, title, picture)

/** The same for a case after the sale. */
export const shareCase = ({ afterSaleId, skuImage }: AfterSaleCase, title = '分享给你我的订单') =>
  shareCard(8, afterSaleId, title, skuImage)
