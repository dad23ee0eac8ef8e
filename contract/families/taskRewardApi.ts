import { me, oneOf, optional, paging } from '../fields'
import { answers, get, post } from '../operation'

export interface SignInState {
  /** Days of this month on which the user has signed in. */
  cumulative: number
  /** Today is one of them. */
  signIn: boolean
  /** The user's points. */
  integral: number
}

export interface LotteryPrize {
  id: string
  name: string
}

export interface PointsRecord {
  time: string
  prizeName: string
  integral: number
  /** The points came in; false: they were spent. */
  gained: boolean
}

/** Points for signing in every day, and what they are drawn for. */
export const taskRewardApi = {
  doGetSignIn: get({ userId: me }, answers<SignInState>()),
  doGetPrizeList: get({}, answers<{ list: LotteryPrize[] }>()),
  /** Signs in for today; with `type` "1" it draws, and answers the prize. */
  startRaffle: post({ userId: me, type: optional(oneOf('1')) }, answers<Partial<LotteryPrize>>(), {
    once: true,
  }),
  /** `queryType` "1": what points were exchanged for; else what came and went. */
  doGetLuckyDrawOrExchangeRecords: get(
    { userId: me, queryType: oneOf('1', '2'), ...paging },
    answers<{ list: PointsRecord[] }>(),
  ),
}
