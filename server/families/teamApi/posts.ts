/*
 * Answers requests about the products posted in a team: lists, detail, likes, comments and
 * arrangement. Apart from the list, which starts from a membership and builds its own label
 * condition, the handlers pass on the post's or comment's id and leave finding the team to the
 * domain.
 */
import { eq } from 'drizzle-orm'
import { teamPostLists } from '@contract/rules/group'
import { teamPosts } from '@contract/families/teamApi'
import { answer } from '../../answer'
import { teamPost } from '../../db/schema'
import { memberOf } from '../../domain/chat/who'
import {
  arrange,
  detailOf,
  likeTeamPost,
  postsOf,
  settingOf,
  takeOutOfTeam,
} from '../../domain/teams/posts'
import { addTeamComment, deleteTeamComment } from '../../domain/teams/talk'

export default answer(teamPosts, {
  async doGetTeamProductList({ teamId, queryType, teamLabelId = '', ...page }, { caller, db }) {
    // The membership is read first because postsOf takes it as an argument.
    const mine = await memberOf(db, caller, teamId)
    // Only the labelled list gets a condition on labelId. For other values of queryType `which` is
    // undefined, and a teamLabelId sent along is ignored.
    const which =
      queryType === teamPostLists.labelled ? eq(teamPost.labelId, teamLabelId) : undefined
    return { list: await postsOf(db, caller, mine, which, page) }
  },
  doGetTeamProductDetail: ({ teamProductRecordId }, { caller, db }) =>
    detailOf(db, caller, teamProductRecordId),
  doGetTeamProductSetting: ({ teamProductRecordId }, { caller, db }) =>
    settingOf(db, caller, teamProductRecordId),
  updateTeamProductLike: ({ teamProductRecordId, isLike }, { caller, db }) =>
    likeTeamPost(db, caller, teamProductRecordId, isLike),
  // Only type '2' makes the comment an answer to commentsInfoId; with another type that id is
  // dropped, even if it was sent.
  addCommentsInfo: ({ teamProductRecordId, type, content, commentsInfoId }, { caller, db }) =>
    addTeamComment(db, caller, teamProductRecordId, {
      content,
      answers: type === '2' ? commentsInfoId : undefined,
    }),
  deleteTeamProductCommentsInfo: ({ commentsInfoId }, { caller, db }) =>
    deleteTeamComment(db, caller, commentsInfoId),
  // Essence and topping are both changes for arrange, each passing its single field so that the
  // other isn't mentioned.
  updateTeamProductEssence: ({ teamProductRecordId, essence }, { caller, db }) =>
    arrange(db, caller, teamProductRecordId, { essence }),
  updateTeamProductTop: ({ teamProductRecordId, topping: pinned }, { caller, db }) =>
    arrange(db, caller, teamProductRecordId, { pinned }),
  deleteTeamProductRecord: ({ teamProductRecordId }, { caller, db }) =>
    takeOutOfTeam(db, caller, teamProductRecordId),
})
