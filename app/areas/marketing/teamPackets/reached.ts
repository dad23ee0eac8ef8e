import { toCents } from '@contract/rules/money'

/** The part of a reward for 0, 1, 2 and 3 friends: half of it, then a sixth more each, in whole yuan. */
export const reachedAmounts = (reward: string) => [
  ...[3, 4, 5].map((sixths) => String(Math.floor((toCents(reward, 0) * sixths) / 600))),
  reward,
]
