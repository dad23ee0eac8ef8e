import { id, me } from '../fields'
import { answers, get } from '../operation'

export const demandGoodsOrderApi = {
  /** Of a group: others' open posts, the user's own, and those that the user took. */
  doGetDemandGoodsOrderNum: get(
    { userId: me, teamId: id },
    answers<{ newOrder: number; publishNum: number; grabOrderNum: number }>(),
  ),
  /** The latest post of a member, whatever became of it. */
  doGetUserDemandGoodsOrder: get(
    { userId: id, teamId: id },
    answers<{ obj: { id: string; state: string } | null }>(),
  ),
}
