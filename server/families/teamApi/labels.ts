/*
 * Manages a team's labels and attaches them to posts, leaving the work to the labels and posts
 * domains.
 */
import { teamLabels } from '@contract/families/teamApi'
import { labelStates } from '@contract/rules/group'
import { answer } from '../../answer'
import { deleteLabel, labelsOf, nameLabel, pauseLabel } from '../../domain/teams/labels'
import { arrange } from '../../domain/teams/posts'

export default answer(teamLabels, {
  doGetTeamLabelList: ({ teamId }, { caller, db }) => labelsOf(db, caller, teamId),
  addTeamLabel: (wish, { caller, db }) => nameLabel(db, caller, wish),
  // The state code becomes a boolean: labelStates.paused gives paused true, another state gives
  // false and so resumes the label.
  updateTeamLabelState: ({ state, ...label }, { caller, db }) =>
    pauseLabel(db, caller, { ...label, paused: state === labelStates.paused }),
  deleteTeamLabel: ({ teamId, teamLabelId }, { caller, db }) =>
    deleteLabel(db, caller, teamId, teamLabelId),
  // Labelling is a change to the post, so it uses arrange with labelId as the only field.
  updateTeamProductLabelId: ({ teamProductRecordId, teamLabelId: labelId }, { caller, db }) =>
    arrange(db, caller, teamProductRecordId, { labelId }),
})
