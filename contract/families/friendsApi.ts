import { id, me, oneOf, optional } from '../fields'
import { post } from '../operation'

export const friendsApi = {
  /** A visit to somebody's album ("1") or mall shop ("2"). */
  addPopularity: post({ visitor: me, interviewee: id, type: optional(oneOf('1', '2')) }),
  followUser: post({ userId: me, friendUserId: id }),
}
