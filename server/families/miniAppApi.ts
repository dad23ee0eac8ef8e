/*
 * Answers the cover of one picture: coversSeen takes a list and gives a map, so a single id goes
 * in and a missing entry is refused.
 */
import { miniAppApi } from '@contract/families/miniAppApi'
import { answer } from '../answer'
import { coversSeen } from '../domain/album/favourites'
import { found } from '../refusal'

export default answer(miniAppApi, {
  async doGetImageUrl({ id }, { caller, db }) {
    return { imageUrl: found((await coversSeen(db, caller, [id])).get(id), '图片不存在').cover }
  },
})
