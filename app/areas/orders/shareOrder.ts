import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { store } from '@/session/store'

/** Forwards an order into a chat, as a card that leads back to it. */
export const shareOrder = (orderId: string, title: string, picture = '') =>
  miniProgramCard({
    title,
    image: smallPicture(picture),
    path: cardPath(shareQuery(7, { id: orderId, bindId: store.userInfo.userId })),
  })
