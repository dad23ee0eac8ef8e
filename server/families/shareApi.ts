import { shareApi } from '@contract/families/shareApi'
import { answer } from '../answer'
import { shareList } from '../domain/album/favourites'
import { joinInvited } from '../domain/chat/invitations'
import { sharedFor } from '../domain/storefront/shared'

export default answer(shareApi, {
  async shareMyCollection({ list }, { caller, db }) {
    return { shareId: await shareList(db, caller, list) }
  },
  doGetShared: (wish, { caller, db }) => sharedFor(db, caller, wish),
  joinGroup: ({ teamId, userId }, context) => joinInvited(context, teamId, userId),
})
