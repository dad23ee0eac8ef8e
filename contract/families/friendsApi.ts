import { id, me, needed, oneOf, optional } from '../fields'
import { post } from '../operation'

export const friendsApi = {
  /** A visit to somebody's album ("1") or mall shop ("2"). */
  addPopularity: post({ visitor: me, interviewee: id, type: optional(oneOf('1', '2')) }),
  /** `type`: "2" about a seller, who is the respondent, "3" an opinion for who runs the service. */
  complaintAlbum: post({
    userId: me,
    content: needed(1000, '请先填写意见'),
    type: oneOf('1', '2', '3'),
    respondentUserId: optional(id),
  }),
  followUser: post({ userId: me, friendUserId: id }),
}
