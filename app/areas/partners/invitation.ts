import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { partnerPicture } from '@/areas/sharing/drawnByServer'
import { account, mayI } from '@/session/account'
import { store } from '@/session/store'

/** What an invitation to become a partner says: of the own shop, or of the one that it sells for. */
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
