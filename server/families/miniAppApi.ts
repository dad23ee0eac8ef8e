import { miniAppApi } from '@contract/families/miniAppApi'
import { answer } from '../answer'
import { picturesSeen } from '../domain/album/favourites'
import { found } from '../refusal'

export default answer(miniAppApi, {
  async doGetImageUrl({ id }, { caller, db }) {
    return { imageUrl: found((await picturesSeen(db, caller, [id])).get(id), '图片不存在') }
  },
})
