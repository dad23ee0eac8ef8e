import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { partnerPicture } from '@/areas/sharing/drawnByServer'
import { account, mayI } from '@/session/account'
import { store } from '@/session/store'

/** An invitation to become a partner: of the own shop, or of the one that it sells for. */
export function invitation() {
  const { companyId, upperId } = account()
  const { userId } = store.userInfo
  if (!companyId && mayI('publish')) return shareQuery('partner', { id: userId, bindId: userId })
  const id = mayI('publish') ? userId : upperId
  return shareQuery('companyPartner', { id, inviteUserId: userId })
}

export const invitationCard = (title: string) => ({
  title,
  image: partnerPicture('card', invitation()),
  path: cardPath(invitation()),
})

/** The card that invites somebody to become an expert of a shop. */
export const expertCard = (shopId: string) => {
  const link = shareQuery('expert', { id: shopId, inviteUserId: store.userInfo.userId })
  return {
    title: '邀请您成为达人',
    image: partnerPicture('expert', link),
    path: cardPath(link),
    poster: partnerPicture('expertPoster', link),
  }
}
