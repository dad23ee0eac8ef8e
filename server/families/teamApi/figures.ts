/*
 * Serves a team's statistics: member profiles, rankings, weekly data, totals and materials. Each
 * handler passes db, caller and teamId to the figures module, turning query codes into words where
 * needed.
 */
import { teamFigures } from '@contract/families/teamApi'
import { teamDeeds, teamMaterials } from '@contract/rules/group'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../../answer'
import * as figures from '../../domain/teams/figures'

export default answer(teamFigures, {
  doGetTeamUserDetailTop: ({ teamId, userId }, { caller, db }) =>
    figures.profileOf(db, caller, teamId, userId),
  async doGetTeamUserDetailProductList({ teamId, friendId, ...page }, { caller, db }) {
    return { list: await figures.daysOf(db, caller, teamId, friendId, page) }
  },
  async doGetTeamProductUserRecord({ teamId, productId }, { caller, db }) {
    return { list: await figures.syncersOf(db, caller, teamId, productId) }
  },
  async doGetTeamRanking({ teamId, queryType }, { caller, db }) {
    // The `!` holds only while the contract's queryType codes all appear in teamDeeds; a new code
    // has to be added there too.
    return { list: await figures.rankingOf(db, caller, teamId, wordOf(teamDeeds, queryType)!) }
  },
  // Unlike the ranking, this compares with one code, so anything but teamDeeds.taken counts as
  // 'published'.
  doGetTeamData: ({ teamId, queryType }, { caller, db }) =>
    figures.weekOf(db, caller, teamId, queryType === teamDeeds.taken ? 'taken' : 'published'),
  async doGetTeamUserData({ teamId }, { caller, db }) {
    return { list: await figures.memberTotals(db, caller, teamId) }
  },
  doGetTeamMaterialList: ({ teamId, queryType, ...page }, { caller, db }) =>
    figures.materialsOf(db, caller, teamId, wordOf(teamMaterials, queryType)!, page),
})
