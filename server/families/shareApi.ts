import { shareApi } from '@contract/families/shareApi'
import { answer } from '../answer'
import { shareList } from '../domain/album/favourites'

export default answer(shareApi, {
  async shareMyCollection({ list }, { caller, db }) {
    return { shareId: await shareList(db, caller, list) }
  },
})
