import { teamFigures } from '@contract/families/teamApi'
import { answer } from '../../answer'
import * as figures from '../../domain/teams/figures'

const deeds = { 0: 'published', 1: 'taken', 2: 'liked' } as const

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
    return { list: await figures.rankingOf(db, caller, teamId, deeds[queryType]) }
  },
  doGetTeamData: ({ teamId, queryType }, { caller, db }) =>
    figures.weekOf(db, caller, teamId, deeds[queryType]),
  async doGetTeamUserData({ teamId }, { caller, db }) {
    return { list: await figures.memberTotals(db, caller, teamId) }
  },
  doGetTeamMaterialList: ({ teamId, queryType, ...page }, { caller, db }) =>
    figures.materialsOf(db, caller, teamId, queryType === '0' ? 'member' : 'day', page),
})
