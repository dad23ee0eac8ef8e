/*
 * Handles applications to become a shop's agent, from handing in to decision. Whoever calls is the
 * one acting, as applicant or as the one applied to.
 */
import { agencies } from '@contract/families/userInfoApi/agencies'
import { answerTo, applicationStates } from '@contract/rules/application'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../../answer'
import {
  agencyApplication,
  agencyRecords,
  answerAgent,
  applicationsTo,
  applyAsAgent,
} from '../../domain/stores/agents'

export default answer(agencies, {
  // The applicantUserId sent by the client is dropped and the caller's id used, so nobody can
  // apply in another's name.
  agencyApplication: ({ applicantUserId: _, parentId, ...form }, { caller, db }) =>
    applyAsAgent(db, caller.userId, parentId, form),
  // The state code is turned into its word; `!` relies on applicationStates covering the codes the
  // contract admits.
  doGetAgencyApplicationList: ({ state, ...page }, { caller, db }) =>
    applicationsTo(db, caller.userId, wordOf(applicationStates, state)!, page),
  async doGetAgencyApplicationListTwo(page, { caller, db }) {
    return { list: await agencyRecords(db, caller.userId, page) }
  },
  doGetAgencyApplicationDetail: ({ id }, { caller, db }) =>
    agencyApplication(db, caller.userId, id),
  // answerTo translates the state before the domain records the answer.
  examineAgencyApplication: ({ id, state }, { caller, db }) =>
    answerAgent(db, caller.userId, id, answerTo(state)),
})
