import { shareApi } from '@contract/families/shareApi'
import { answer } from '../answer'
import { shareList } from '../domain/album/favourites'
import { joinInvited } from '../domain/chat/invitations'
import { sharedFor } from '../domain/storefront/shared'

export default answer(shareApi, {
  async shareMyCollection({ list }, { caller, db }) {
    return { shareId: await shareList(db, caller, list) }
  },
  doGetShared: ({ kind, id }, { caller, db }) => sharedFor(db, caller, kind, id),
  joinGroup: ({ teamId, userId }, context) => joinInvited(context, teamId, userId),
})
