import { levelSides, type LevelSide } from '@contract/rules/price'
import { request, type RequestOptions } from '@/server/request'

/** The levels in use of one side; `all` has the empty places between them, too. */
export const readLevels = (side: LevelSide, all = false, options?: RequestOptions) => {
  const wish = { type: levelSides[side], delNull: all ? '0' : '' }
  return request.get('/api/companyApi/doGetCompanyConfig', wish, options)
}
