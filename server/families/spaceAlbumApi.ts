import { spaceAlbumApi } from '@contract/families/spaceAlbumApi'
import { answer } from '../answer'

export default answer(spaceAlbumApi, {})
