import { shareApi } from '@contract/families/shareApi'
import { answer } from '../answer'
import { shareList } from '../domain/album/favourites'
import { invitationTo, joinInvited } from '../domain/chat/invitations'
import { sharedFor } from '../domain/storefront/shared'

export default answer(shareApi, {
  async shareMyCollection({ list }, { caller, db }) {
    return { shareId: await shareList(db, caller, list) }
  },
  doGetShared: (wish, { caller, db }) => sharedFor(db, caller, wish),
  async doGetInvitation({ teamId }, { caller, db }) {
    return { key: await invitationTo(db, caller, teamId) }
  },
  joinGroup: ({ teamId, key }, context) => joinInvited(context, teamId, key),
})
