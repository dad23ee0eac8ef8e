/*
 * Runs the points game for the caller: signing in, drawing for prizes and listing the records.
 */
import { taskRewardApi } from '@contract/families/taskRewardApi'
import { pointRecords as records } from '@contract/rules/points'
import { answer } from '../answer'
import {
  drawForPoints,
  pointPrizes,
  pointRecords,
  signInForPoints,
  signInState,
} from '../domain/marketing/points'

export default answer(taskRewardApi, {
  doGetSignIn: (_, { caller, db }) => signInState(db, caller.userId),
  async doGetPrizeList(_, { db }) {
    // Only id and name are copied, so other fields of a prize don't reach the client.
    return { list: (await pointPrizes(db)).map(({ id, name }) => ({ id, name })) }
  },
  async startRaffle({ type }, { caller, db }) {
    // One request does two jobs: a truthy type draws and returns the outcome, otherwise the caller
    // signs in and gets an empty object.
    if (type) return drawForPoints(db, caller.userId)
    await signInForPoints(db, caller.userId)
    return {}
  },
  // Points can be drawn with, and exchanged for nothing.
  async doGetLuckyDrawOrExchangeRecords({ queryType, ...page }, { caller, db }) {
    return {
      list: queryType === records.exchanged ? [] : await pointRecords(db, caller.userId, page),
    }
  },
})
