/*
 * Lets group administrators see applications, decide on them and mute members, through the chat
 * domain.
 */
import { groupAdministration } from '@contract/families/teamChatApi'
import { answerTo } from '@contract/rules/application'
import { answer } from '../../answer'
import { applicationsFor, decideAdmission } from '../../domain/chat/applications'
import { muteAll, muteMembers } from '../../domain/chat/settings'

export default answer(groupAdministration, {
  async doGetMyApplyJoinGroupList(page, { caller, db }) {
    return { list: await applicationsFor(db, caller, page) }
  },
  // answerTo translates the state code, and its result stands after the spread, so it wins over an
  // `answer` in the decision.
  examineApplyJoinGroup: ({ id, state, ...decision }, context) =>
    decideAdmission(context, id, { ...decision, answer: answerTo(state) }),
  updateTeamChatNoTalking: ({ teamId, gag }, context) => muteAll(context, teamId, gag),
  updateTeamChat: ({ teamId, list }, context) => muteMembers(context, teamId, list),
})
